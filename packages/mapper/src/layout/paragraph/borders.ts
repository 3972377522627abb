import { pointsToPixels } from "@zorvy/graphics";
import type { BorderStyle } from "@zorvy/zizove";
import { totalBorderWidth } from "../document/totalBorderWidth.ts";
import type { ParagraphFormat } from "./ParagraphFormat.ts";

const sides = ["left", "top", "right", "bottom", "between"] as const;

export type VisibleParagraphBorders = { readonly [Side in (typeof sides)[number]]?: BorderStyle };

export function readVisibleBorders(named: VisibleParagraphBorders | undefined): VisibleParagraphBorders | undefined {
  const displayed = named ? sides.filter((side) => named[side] && !named[side].isEmpty) : [];
  return displayed.length ? Object.fromEntries(displayed.map((side) => [side, named![side]])) : undefined;
}

/** Returns how far a border extends from the text: its distance and its width. */
export function borderExtentOf(border: BorderStyle | undefined): number {
  return border ? pointsToPixels(border.space ?? 0) + totalBorderWidth(border) : 0;
}

/** Whether two consecutive paragraphs share borders, because their borders and indents are the same. */
export function haveSharedBorders(a: ParagraphFormat, b: ParagraphFormat): boolean {
  return (
    leftEdgeOfBorders(a) === leftEdgeOfBorders(b) &&
    a.end === b.end &&
    (a.borders === b.borders || sides.every((side) => isSameBorder(a.borders?.[side], b.borders?.[side])))
  );
}

/** Returns the left edge of the borders, which include a hanging first line. */
export function leftEdgeOfBorders({ start, firstLine }: ParagraphFormat): number {
  return start + Math.min(0, firstLine);
}

function isSameBorder(a: BorderStyle | undefined, b: BorderStyle | undefined): boolean {
  return a?.val === b?.val && a?.sz === b?.sz && a?.space === b?.space && a?.value === b?.value;
}
