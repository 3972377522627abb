import type { Chart, Plugin } from "chart.js";
import type { ChartLayerOptions } from "../reading/readLayer.ts";
import type { DrawnData } from "./buildChartConfig.ts";

/**
 * Places columns and bars. Files tell how far those of a category lie over each other and how many of them fit between
 * two categories, which the renderer has no settings for.
 */
export const barsPlugin: Plugin = {
  id: "bars",
  afterDatasetsUpdate(chart) {
    let dataset = 0;
    for (const layer of (chart.data as DrawnData).options.layers) {
      const slots = slotsOf(layer);
      for (const [at] of layer.series.entries()) {
        if (layer.type === "col" || layer.type === "bar") placeBars(chart, dataset, slots(at));
        dataset++;
      }
    }
  },
};

interface Slot {
  /** From the middle of the category, as shares of its room. */
  readonly offset: number;
  readonly thickness: number;
}

/** Where each series of a layer has its bars. Those of stacked series share a place. */
function slotsOf({ grouping, series, gap, overlap, type, categoryAxis }: ChartLayerOptions): (at: number) => Slot {
  const count = grouping ? 1 : series.length;
  const step = 1 - overlap;
  const thickness = 1 / (1 + (count - 1) * step + gap);
  // Bars are counted from the bottom, as their categories are.
  const direction = (type === "bar") === (categoryAxis?.isReversed ?? false) ? 1 : -1;
  return (at) => ({ thickness, offset: direction * ((grouping ? 0 : at) - (count - 1) / 2) * step * thickness });
}

function placeBars(chart: Chart, dataset: number, { offset, thickness }: Slot): void {
  const { iScale: scale, data } = chart.getDatasetMeta(dataset);
  if (!scale) return;
  const isAcross = scale.isHorizontal();
  const room =
    (isAcross ? scale.width : scale.height) / Math.max(scale.ticks.length, chart.data.labels?.length ?? 0, 1);
  for (const [at, element] of data.entries()) {
    const middle = scale.getPixelForValue(at) + offset * room;
    Object.assign(element, isAcross ? { x: middle, width: thickness * room } : { y: middle, height: thickness * room });
  }
}
