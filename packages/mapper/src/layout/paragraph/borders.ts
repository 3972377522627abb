import { pointsToPixels } from "@zorvy/graphics";
import type { BorderStyle } from "@zorvy/zizove";
import { thicknessOf } from "../document/thicknessOf.ts";
import type { ParagraphFormat } from "./ParagraphFormat.ts";

const sides = ["left", "top", "right", "bottom", "between"] as const;

/** The lines that a paragraph has around it. Those that are switched off are absent. */
export type ParagraphBorders = { readonly [Side in (typeof sides)[number]]?: BorderStyle };

export function readBorders(named: ParagraphBorders | undefined): ParagraphBorders | undefined {
  const shown = named ? sides.filter((side) => named[side] && !named[side].isEmpty) : [];
  return shown.length ? Object.fromEntries(shown.map((side) => [side, named![side]])) : undefined;
}

/** How far a border reaches out from the text: its distance and its line. */
export function reachOf(border: BorderStyle | undefined): number {
  return border ? pointsToPixels(border.space ?? 0) + thicknessOf(border) : 0;
}

/** Whether two paragraphs, one below the other, stand in one box: they have the same borders and indents. */
export function shareBox(a: ParagraphFormat, b: ParagraphFormat): boolean {
  return (
    boxStart(a) === boxStart(b) &&
    a.end === b.end &&
    (a.borders === b.borders || sides.every((side) => isSameBorder(a.borders?.[side], b.borders?.[side])))
  );
}

/** The box takes in a first line that hangs out to the left. */
export function boxStart({ start, firstLine }: ParagraphFormat): number {
  return start + Math.min(0, firstLine);
}

function isSameBorder(a: BorderStyle | undefined, b: BorderStyle | undefined): boolean {
  return a?.val === b?.val && a?.sz === b?.sz && a?.space === b?.space && a?.value === b?.value;
}
