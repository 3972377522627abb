import { borderLineWidths } from "./borderLineWidths.ts";
import { snapWidthToPixels } from "./devicePixels.ts";

/** A straight line in a document: a border, an underline or a strikethrough. */
export interface Rule {
  /** The name of the border style in files. An unknown one is a single line. */
  readonly kind: string;
  readonly color: string;
  /** The width of the main line, if there are several. */
  readonly width: number;
}

/** One of the parallel lines of a rule. */
export interface Stripe {
  /** Distance from the top or left edge of the rule. */
  readonly offset: number;
  readonly width: number;
}

/** Alternating lengths of dashes and gaps, as multiples of the line width. */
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

/** Returns the lines of a rule on a device with pixels of this size. Lines and gaps are at least one pixel wide. */
export function stripesOf({ kind, width }: Rule, pixelSize: number): Stripe[] {
  const stripes: Stripe[] = [];
  let offset = 0;
  for (const [index, part] of borderLineWidths(kind, width).entries()) {
    const width = snapWidthToPixels(part, pixelSize);
    if (index % 2 === 0) stripes.push({ offset, width });
    offset += width;
  }
  return stripes;
}

/** Returns the total width of a rule's lines and gaps. */
export function totalWidthOf(stripes: readonly Stripe[]): number {
  const { offset, width } = stripes.at(-1)!;
  return offset + width;
}
