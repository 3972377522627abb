import type { Scale } from "chart.js";
import type { RunFont } from "../reading/chartText.ts";
import { lineHeightOf, toFontString } from "./fontStrings.ts";
import { trimText, wrapChartText } from "./wrapChartText.ts";

/** Between the labels of two categories. */
const GAP = 8;
const MOST_LINES = 3;
/** More labels than are ever shown. */
export const MOST_MEASURED = 200;
/** Of the chart, for labels beside it or turned ones below. */
const MOST_ROOM = 0.35;
/** Of the chart's width, for all labels below it, and of its height for those beside it. */
const PLOT_WIDTH = 0.85;
const PLOT_HEIGHT = 0.7;

export interface Size {
  readonly width: number;
  readonly height: number;
}

/**
 * Breaks the labels of categories into lines if all fit so, and else cuts long ones. The renderer turns those that are
 * too wide.
 */
export function fitLabels(scale: Scale, font: RunFont | undefined, { width, height }: Size): void {
  const { ticks } = scale;
  if (!font || ticks.length > MOST_MEASURED) return;
  const fontString = toFontString(font);
  const isBelow = scale.isHorizontal();
  const room = isBelow ? (width * PLOT_WIDTH) / ticks.length - GAP : Math.min(width * MOST_ROOM, scale.maxWidth - GAP);
  const texts = ticks.map(({ label }) => `${label ?? ""}`);
  const fits = (line: string) => trimText(line, fontString, room) === line;
  // Where there is no room for a few letters, there is none for lines.
  const broken = room > 2 * GAP ? texts.map((text) => wrapChartText(text, fontString, room)) : [];
  const linesBeside = (height * PLOT_HEIGHT) / ticks.length / lineHeightOf(font);
  const mostLines = isBelow ? MOST_LINES : Math.min(MOST_LINES, linesBeside);
  const areBroken = broken.length > 0 && broken.every((lines) => lines.length <= mostLines && lines.every(fits));
  for (const [at, tick] of ticks.entries()) {
    tick.label = areBroken ? broken[at] : trimText(texts[at]!, fontString, isBelow ? height * MOST_ROOM : room);
  }
}
