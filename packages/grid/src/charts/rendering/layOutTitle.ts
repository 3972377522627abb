import type { Box } from "@zorvy/graphics";
import type { ChartText } from "../reading/readTitle.ts";
import { lineHeightOf, toFontString } from "./fontStrings.ts";
import { wrapChartText } from "./wrapChartText.ts";

/** Margin around the contents of a chart. */
export const TITLE_MARGIN = 10;

/** The lines of a chart's title, and the space that it takes at the top. */
export interface TitleLayout {
  readonly lines: readonly string[];
  readonly lineHeight: number;
  /** Includes the gap below. */
  readonly height: number;
}

export function layOutTitle(title: ChartText | undefined, width: number): TitleLayout {
  if (!title) return { lines: [], lineHeight: 0, height: 0 };
  const lines = wrapChartText(title.text, toFontString(title.font), width - 2 * TITLE_MARGIN);
  const lineHeight = lineHeightOf(title.font);
  return { lines, lineHeight, height: lines.length * lineHeight + TITLE_MARGIN };
}

/** Returns the box in which the title can be edited, in pixels from the corner of the chart. */
export function titleBoxOf(title: ChartText, width: number): Box {
  return {
    x: TITLE_MARGIN,
    y: TITLE_MARGIN,
    width: width - 2 * TITLE_MARGIN,
    height: layOutTitle(title, width).height - TITLE_MARGIN,
  };
}

/** Returns the x coordinate that the lines of a title are aligned to. */
export function titleX(align: ChartText["align"], width: number): number {
  return align === "start" ? TITLE_MARGIN : align === "end" ? width - TITLE_MARGIN : width / 2;
}
