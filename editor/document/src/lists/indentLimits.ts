import { readParagraphFormat } from "@zorvy/mapper";
import { unitRatios } from "@zorvy/utils";
import type { ParagraphNode } from "@zorvy/zizove";
import { availableWidth } from "../places/availableWidth.ts";

/** No indent leaves less of a line than this, in pixels. */
export const LEAST_LINE = unitRatios.pixelsPerCentimeter / 2;

/** How far one step of indenting goes: as far as a tab does. */
export function indentStepOf(paragraph: ParagraphNode): number {
  return readParagraphFormat(paragraph).tabDistance;
}

/** The largest left indent that a step may give a paragraph. */
export function largestStartOf(paragraph: ParagraphNode): number {
  return Math.max(0, availableWidth(paragraph) - paragraph.ind.end - LEAST_LINE);
}
