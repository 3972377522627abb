import { snapWidth } from "./devicePixels.ts";
import { lineProfile } from "./lineProfile.ts";

/** A straight line as documents know it: a border, an underline, a stroke through text. */
export interface Rule {
  /** As files name the kinds of borders. One that isn't known is a plain line. */
  readonly kind: string;
  readonly color: string;
  /** Of the main line, where there are several side by side. */
  readonly width: number;
}

/** One of the lines that a rule is made of. */
export interface Stripe {
  /** From the rule's top or left edge. */
  readonly offset: number;
  readonly width: number;
}

/** The lengths of dashes and of the gaps between them in turn, in widths of the line. */
export const dashPatterns: Record<string, readonly number[] | undefined> = {
  dotted: [1, 1],
  shortDashes: [2, 2],
  dashed: [4, 3],
  dashSmallGap: [4, 1],
  dashLong: [9, 4],
  dotDash: [6, 3, 1, 3],
  dotDotDash: [6, 2, 1, 2, 1, 2],
  dashDotStroked: [4, 1, 1, 1],
};

/** The lines of a rule on a device with pixels of this size, where none of them and no gap may vanish. */
export function stripesOf({ kind, width }: Rule, pixelSize: number): Stripe[] {
  const stripes: Stripe[] = [];
  let offset = 0;
  for (const [index, part] of lineProfile(kind, width).entries()) {
    const width = snapWidth(part, pixelSize);
    if (index % 2 === 0) stripes.push({ offset, width });
    offset += width;
  }
  return stripes;
}

/** From the outer edge of the first line to that of the last. */
export function breadthOf(stripes: readonly Stripe[]): number {
  const { offset, width } = stripes.at(-1)!;
  return offset + width;
}
