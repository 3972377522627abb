import { fontRegistry } from "@zorvy/graphics";
import type { ChartRenderOptions } from "../reading/buildChartRenderOptions.ts";
import type { RunFont } from "../reading/chartText.ts";

/** Waits for the fonts of a chart, which is drawn only once. */
export function loadChartFonts({ title, legend, layers }: ChartRenderOptions): Promise<void> {
  const axes = layers.flatMap(({ categoryAxis, valueAxis }) => [categoryAxis, valueAxis]);
  const fonts = [title?.font, legend?.font, ...axes.flatMap((axis) => [axis?.font, axis?.title?.font])];
  return fontRegistry.loadFonts(fonts.filter((font): font is RunFont => !!font).map(toTextFont));
}

function toTextFont({ family, isBold, isItalic }: RunFont) {
  return {
    fontFamily: family,
    fontWeight: isBold ? "bold" : "normal",
    fontStyle: isItalic ? "italic" : "normal",
  } as const;
}
