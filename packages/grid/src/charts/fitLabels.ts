import type { Scale } from "chart.js";
import type { RunFont } from "./chartText.ts";
import { toFontString } from "./fontStrings.ts";
import { trimText, wrapChartText } from "./wrapChartText.ts";

/** Between the labels of two categories. */
const GAP = 8;
const MOST_LINES = 3;
/** Of the chart, for labels beside it or turned ones below. */
const MOST_ROOM = 0.35;
/** Of the chart's width, for all labels below it. */
const PLOT_WIDTH = 0.85;

export interface Size {
  readonly width: number;
  readonly height: number;
}

/** Breaks the labels of categories into lines if all fit so, and else cuts long ones. The renderer turns those that are too wide. */
export function fitLabels(scale: Scale, font: RunFont | undefined, { width, height }: Size): void {
  if (!font) return;
  const { ticks } = scale;
  const fontString = toFontString(font);
  const isBelow = scale.isHorizontal();
  const room = isBelow ? (width * PLOT_WIDTH) / ticks.length - GAP : width * MOST_ROOM;
  const texts = ticks.map(({ label }) => `${label ?? ""}`);
  const fits = (line: string) => trimText(line, fontString, room) === line;
  // Where there is no room for a few letters, there is none for lines.
  const broken = room > 2 * GAP ? texts.map((text) => wrapChartText(text, fontString, room)) : [];
  const areBroken = broken.length > 0 && broken.every((lines) => lines.length <= MOST_LINES && lines.every(fits));
  for (const [at, tick] of ticks.entries()) {
    tick.label = areBroken ? broken[at] : trimText(texts[at]!, fontString, isBelow ? height * MOST_ROOM : room);
  }
}
