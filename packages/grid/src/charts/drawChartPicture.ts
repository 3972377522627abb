import type { SpreadsheetModel } from "@zorvy/workbook";
import { buildChartConfig } from "./buildChartConfig.ts";
import { buildChartRenderOptions } from "./buildChartRenderOptions.ts";
import { loadChartFonts } from "./loadChartFonts.ts";

/** So many pixels of a picture for one of the page: enough for a printer. */
const PRINT_RATIO = 3;

/** Draws a chart as a PNG for a printed page. Nothing for a chart that isn't drawn. */
export async function drawChartPicture(
  model: SpreadsheetModel,
  sheet: number,
  anchorIndex: number,
  width: number,
  height: number,
): Promise<Blob | undefined> {
  const reading = buildChartRenderOptions(model, sheet, anchorIndex);
  if (!reading) return undefined;
  const [{ createRenderer }] = await Promise.all([import("./chartRenderer.ts"), loadChartFonts(reading.options)]);
  const canvas = new OffscreenCanvas(Math.max(Math.round(width), 1), Math.max(Math.round(height), 1));
  const size = { width: canvas.width, height: canvas.height, pixelRatio: PRINT_RATIO };
  const chart = createRenderer(canvas, buildChartConfig(reading.options, size));
  const picture = await canvas.convertToBlob();
  chart.destroy();
  return picture;
}
