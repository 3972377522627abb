import { type Picture, placeholderPicture } from "@zorvy/graphics";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { limitPixelRatio } from "../../scene/limitPixelRatio.ts";
import { buildChartRenderOptions } from "../reading/buildChartRenderOptions.ts";
import { buildChartConfig } from "./buildChartConfig.ts";
import { encodeOpaquePng } from "./encodeOpaquePng.ts";
import { loadChartFonts } from "./loadChartFonts.ts";

/** Resolution of printed charts, in pixels of the picture per pixel of the page. */
const PRINT_RATIO = 3;

/** Draws a chart for a printed page or its preview, in its size on the sheet. An unsupported chart is a grey box. */
export async function drawChartPicture(
  model: SpreadsheetModel,
  sheet: number,
  anchorIndex: number,
  size: { readonly width: number; readonly height: number },
): Promise<Picture> {
  const reading = buildChartRenderOptions(model, sheet, anchorIndex);
  if (!reading) return { content: placeholderPicture(), fetchSource: () => Promise.resolve(undefined) };
  const [{ createChartRenderer: createRenderer }] = await Promise.all([
    import("./chartRenderer.ts"),
    loadChartFonts(reading.options),
  ]);
  const [width, height] = [size.width, size.height].map((length) => Math.max(Math.round(length), 1)) as [
    number,
    number,
  ];
  const canvas = new OffscreenCanvas(width, height);
  const pixelRatio = limitPixelRatio(PRINT_RATIO, { width, height });
  const chart = createRenderer(canvas, buildChartConfig(reading.options, { width, height, pixelRatio }));
  const { backgroundColor = "" } = reading.options.chartArea;
  const isOpaque = backgroundColor.length <= "#RRGGBB".length;
  const encoding = isOpaque ? encodeOpaquePng(canvas) : canvas.convertToBlob();
  const [content, source] = await Promise.all([createImageBitmap(canvas), encoding]);
  chart.destroy();
  return { content, fetchSource: () => Promise.resolve(source) };
}
