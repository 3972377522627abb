import type { Scale } from "chart.js";
import type { RunFont } from "../reading/chartText.ts";
import { lineHeightOf, toFontString } from "./fontStrings.ts";
import { trimText, wrapChartText } from "./wrapChartText.ts";

/** Distance between the labels of two categories. */
const GAP = 8;
const MAX_LINES = 3;
/** More labels than are ever visible. */
export const MAX_MEASURED_LABELS = 200;
/** Maximum share of the chart's size for labels on the left, or for rotated labels below. */
const MAX_SIZE_SHARE = 0.35;
/** Approximate share of the chart's width that the labels below can use, and of its height for labels on the left. */
const PLOT_WIDTH = 0.85;
const PLOT_HEIGHT = 0.7;

export interface Size {
  readonly width: number;
  readonly height: number;
}

/**
 * Wraps the labels of categories if all of them fit, and otherwise truncates long ones. The chart library rotates
 * labels that are still too wide.
 */
export function fitLabels(scale: Scale, font: RunFont | undefined, { width, height }: Size): void {
  const { ticks } = scale;
  if (!font || ticks.length > MAX_MEASURED_LABELS) return;
  const fontString = toFontString(font);
  const isBelow = scale.isHorizontal();
  const space = isBelow
    ? (width * PLOT_WIDTH) / ticks.length - GAP
    : Math.min(width * MAX_SIZE_SHARE, scale.maxWidth - GAP);
  const texts = ticks.map(({ label }) => `${label ?? ""}`);
  const fits = (line: string) => trimText(line, fontString, space) === line;
  // Labels with space for only a few characters aren't wrapped.
  const broken = space > 2 * GAP ? texts.map((text) => wrapChartText(text, fontString, space)) : [];
  const linesBeside = (height * PLOT_HEIGHT) / ticks.length / lineHeightOf(font);
  const mostLines = isBelow ? MAX_LINES : Math.min(MAX_LINES, linesBeside);
  const areBroken = broken.length > 0 && broken.every((lines) => lines.length <= mostLines && lines.every(fits));
  for (const [at, tick] of ticks.entries()) {
    tick.label = areBroken ? broken[at] : trimText(texts[at]!, fontString, isBelow ? height * MAX_SIZE_SHARE : space);
  }
}
