/*
 * Paints what surrounds the data of a chart: backgrounds before the chart library draws, then the
 * border and title on top. Both hooks read the options that travel with the chart's data, and
 * restore the canvas state so that their colours, fonts and dashes don't affect later drawing.
 */
import type { Plugin } from "chart.js";
import type { ChartElementStyle } from "../reading/elementStyles.ts";
import type { ChartText } from "../reading/readTitle.ts";
import type { ChartPluginData } from "./buildChartConfig.ts";
import { toFontString } from "./fontStrings.ts";
import { layOutTitle, TITLE_MARGIN, titleX } from "./layOutTitle.ts";

const DASHES = { solid: [], dashed: [5, 4], dotted: [1, 2] };
const UNDERLINE = 1 / 12;

/** Paints the backgrounds, the border and the title of a chart. */
export const framePlugin: Plugin = {
  id: "frame",
  beforeDraw({ ctx, width, height, chartArea, data }) {
    const { options } = data as ChartPluginData;
    ctx.save();
    ctx.fillStyle = options.chartArea.backgroundColor ?? "#FFFFFF";
    ctx.fillRect(0, 0, width, height);
    if (options.plotArea.backgroundColor) {
      ctx.fillStyle = options.plotArea.backgroundColor;
      ctx.fillRect(chartArea.left, chartArea.top, chartArea.width, chartArea.height);
    }
    ctx.restore();
  },
  afterDraw({ ctx, width, height, data }) {
    const { options, hidesTitle } = data as ChartPluginData;
    ctx.save();
    paintBorder(ctx, options.chartArea, width, height);
    if (options.title && !hidesTitle) paintTitle(ctx, options.title, width);
    ctx.restore();
  },
};

function paintTitle(ctx: CanvasRenderingContext2D, title: ChartText, width: number): void {
  const { lines, lineHeight } = layOutTitle(title, width);
  const x = titleX(title.align, width);
  ctx.font = toFontString(title.font);
  ctx.fillStyle = title.font.color;
  ctx.textAlign = title.align;
  ctx.textBaseline = "middle";
  for (const [at, line] of lines.entries()) {
    const y = TITLE_MARGIN + (at + 0.5) * lineHeight;
    ctx.fillText(line, x, y);
    if (!title.font.isUnderlined) continue;
    // The left extent is measured from the point of alignment, so the underline begins where the
    // text does for each `align`.
    const { actualBoundingBoxLeft: left, width: length } = ctx.measureText(line);
    ctx.fillRect(x - left, y + lineHeight * 0.35, length, lineHeight * UNDERLINE);
  }
}

function paintBorder(ctx: CanvasRenderingContext2D, style: ChartElementStyle, width: number, height: number): void {
  const { borderColor = "#D9D9D9", borderWidth = 1, borderStyle = "solid" } = style;
  // A canvas ignores a line width of 0 and would keep the previous one, so nothing may be stroked
  // here.
  if (!borderWidth) return;
  ctx.strokeStyle = borderColor;
  ctx.lineWidth = borderWidth;
  ctx.setLineDash(DASHES[borderStyle]);
  // A stroke is centred on its path. Moved inwards by half its width, a border of 2 on a chart 300
  // wide covers 0 to 2 and 298 to 300.
  ctx.strokeRect(borderWidth / 2, borderWidth / 2, width - borderWidth, height - borderWidth);
}
