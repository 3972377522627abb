import type { Chart, Plugin } from "chart.js";
import type { ChartLayerOptions } from "../reading/readLayer.ts";
import type { ChartPluginData } from "./buildChartConfig.ts";

/** Places columns and bars by the overlap and gap width of the file, for which the chart library has no settings. */
export const barsPlugin: Plugin = {
  id: "bars",
  afterDatasetsUpdate(chart) {
    let dataset = 0;
    for (const layer of (chart.data as ChartPluginData).options.layers) {
      const slots = slotsOf(layer);
      for (const [at] of layer.series.entries()) {
        if (layer.type === "col" || layer.type === "bar") placeBars(chart, dataset, slots(at));
        dataset++;
      }
    }
  },
};

interface Slot {
  /** Distance from the middle of the category, relative to its width. */
  readonly offset: number;
  readonly thickness: number;
}

/** Returns the position of the bars of each series in a layer. Stacked series share one. */
function slotsOf({ grouping, series, gap, overlap, type, categoryAxis }: ChartLayerOptions): (at: number) => Slot {
  const count = grouping ? 1 : series.length;
  const step = 1 - overlap;
  const thickness = 1 / (1 + (count - 1) * step + gap);
  // Horizontal bars are ordered from the bottom, like their categories.
  const direction = (type === "bar") === (categoryAxis?.isReversed ?? false) ? 1 : -1;
  return (at) => ({ thickness, offset: direction * ((grouping ? 0 : at) - (count - 1) / 2) * step * thickness });
}

function placeBars(chart: Chart, dataset: number, { offset, thickness }: Slot): void {
  const { iScale: scale, data } = chart.getDatasetMeta(dataset);
  if (!scale) return;
  const isAcross = scale.isHorizontal();
  const space =
    (isAcross ? scale.width : scale.height) / Math.max(scale.ticks.length, chart.data.labels?.length ?? 0, 1);
  for (const [at, element] of data.entries()) {
    const middle = scale.getPixelForValue(at) + offset * space;
    Object.assign(
      element,
      isAcross ? { x: middle, width: thickness * space } : { y: middle, height: thickness * space },
    );
  }
}
