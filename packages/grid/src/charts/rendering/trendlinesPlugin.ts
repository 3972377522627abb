/*
 * Draws trend lines and error bars once the chart library has drawn its datasets, so they lie on
 * top. The hook passes on the index of a dataset, with which the helpers find both its series and
 * its scales. They turn values into pixels along and across a scale, and a shared function strokes
 * these, swapping the two for vertical scales. All of it happens within one save and restore,
 * which also ends the clipping.
 */
import type { Chart, Plugin } from "chart.js";
import type { ChartLineStyle } from "../reading/readTrendlines.ts";
import type { ChartPluginData } from "./buildChartConfig.ts";
import { DASH_PATTERN, type Dataset, dimColor, isDimmed } from "./buildDatasets.ts";
import { fitTrendline } from "./fitTrendline.ts";

/** Half the length of the line that ends an error bar. */
const CAP = 3;

type Place = readonly [along: number, across: number];

/** Draws trend lines and error bars over the series. */
export const trendlinesPlugin: Plugin = {
  id: "trends",
  afterDatasetsDraw(chart) {
    const { ctx, chartArea } = chart;
    ctx.save();
    ctx.beginPath();
    ctx.rect(chartArea.left, chartArea.top, chartArea.width, chartArea.height);
    // A trend that is extended forward or backward can leave the plot area, and would otherwise
    // run over the axes and the title.
    ctx.clip();
    for (const [at, { series }] of (chart.data.datasets as Dataset[]).entries()) {
      const dimmed = isDimmed((chart.data as ChartPluginData).active, series.idx);
      for (const trend of series.trends) drawTrendline(chart, at, trend, dimmed);
      for (const bars of series.errorBars) drawErrorBars(chart, at, bars, dimmed);
    }
    ctx.restore();
  },
};

function drawTrendline(
  chart: Chart,
  dataset: number,
  trend: Dataset["series"]["trends"][number],
  isDimmed: boolean,
): void {
  const { values, xValues } = (chart.data.datasets[dataset] as Dataset).series;
  const { iScale, vScale } = chart.getDatasetMeta(dataset);
  if (!iScale || !vScale) return;
  // Trend lines number the categories from 1, the chart library from 0.
  const shift = xValues.length ? 0 : 1;
  // Points without x or y are left out, but the others keep their number. Without x values, the
  // first category is fitted as x = 1, which a logarithm allows, and drawn at 1 - 1 = 0.
  const points = values.flatMap((y, at) => {
    const x = xValues.length ? xValues[at] : at + shift;
    return y === null || x === null || x === undefined ? [] : [[x, y] as const];
  });
  const line = fitTrendline(points, trend).map(
    ([x, y]): Place => [iScale.getPixelForValue(x - shift), vScale.getPixelForValue(y)],
  );
  strokeLine(chart, line, iScale.isHorizontal(), trend, isDimmed);
}

function drawErrorBars(
  chart: Chart,
  dataset: number,
  bars: Dataset["series"]["errorBars"][number],
  isDimmed: boolean,
): void {
  const { values, xValues } = (chart.data.datasets[dataset] as Dataset).series;
  const { iScale, vScale, data } = chart.getDatasetMeta(dataset);
  const scale = bars.isAlong ? iScale : vScale;
  if (!scale || !iScale) return;
  for (const [at, element] of data.entries()) {
    const value = (bars.isAlong ? xValues : values)[at] ?? null;
    // A bar along the x axis can have its own value while the point has no y. Such a point isn't
    // drawn, so it gets no bar.
    if (value === null || values[at] === null) continue;
    const isFlat = scale.isHorizontal();
    const middle = isFlat ? element.y : element.x;
    // A value of 10 with plus 2 and minus 3 gets two stems, from 10 to 12 and from 10 to 7.
    // Lengths that are zero or missing draw neither stem nor cap.
    for (const length of [bars.plus[at], -(bars.minus[at] ?? 0)]) {
      if (!length) continue;
      const [start, end] = [scale.getPixelForValue(value), scale.getPixelForValue(value + length)];
      const stem: Place[] = [
        [start, middle],
        [end, middle],
      ];
      strokeLine(chart, stem, isFlat, bars, isDimmed);
      const cap: Place[] = [
        [end, middle - CAP],
        [end, middle + CAP],
      ];
      if (bars.hasCaps) strokeLine(chart, cap, isFlat, bars, isDimmed);
    }
  }
}

/** The first number of a point is its x coordinate if `isFlat`, and otherwise its y coordinate. */
function strokeLine(
  { ctx }: Chart,
  line: readonly Place[],
  isFlat: boolean,
  style: ChartLineStyle,
  isDimmed: boolean,
): void {
  ctx.beginPath();
  // The first `lineTo` after `beginPath` only sets the starting point, so no `moveTo` is needed,
  // and an empty trend line strokes nothing.
  for (const [along, across] of line) ctx.lineTo(isFlat ? along : across, isFlat ? across : along);
  ctx.strokeStyle = dimColor(style.color, isDimmed);
  ctx.lineWidth = style.width;
  ctx.setLineDash(style.isDashed ? DASH_PATTERN : []);
  ctx.stroke();
}
