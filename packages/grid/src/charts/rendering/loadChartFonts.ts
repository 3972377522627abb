import { fontRegistry } from "@zorvy/graphics";
import type { ChartRenderOptions } from "../reading/buildChartRenderOptions.ts";
import type { RunFont } from "../reading/chartText.ts";

/** Loads the fonts of a chart. It is drawn only once, so they have to be ready before. */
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
