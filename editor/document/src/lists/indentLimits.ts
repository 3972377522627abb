import { readParagraphFormat } from "@zorvy/mapper";
import { unitRatios } from "@zorvy/utils";
import type { ParagraphNode } from "@zorvy/zizove";
import { availableWidth } from "../positions/availableWidth.ts";

/** Minimum width of a line after indenting, in pixels. */
export const MIN_LINE_WIDTH = unitRatios.pixelsPerCentimeter / 2;

/** The size of one indent step, which equals the default tab distance. */
export function indentStepOf(paragraph: ParagraphNode): number {
  return readParagraphFormat(paragraph).tabDistance;
}

/** Returns the largest left indent that an indent step can set. */
export function maxStartIndentOf(paragraph: ParagraphNode): number {
  return Math.max(0, availableWidth(paragraph) - paragraph.ind.end - MIN_LINE_WIDTH);
}
