import { sum } from "@zorvy/utils";
import type { ChartLayerOptions, ChartSeries } from "../reading/readLayer.ts";
import type { SeriesValue } from "../reading/readSeriesValues.ts";

/**
 * Returns the values of each series as they are placed on the value axis: shares if the chart is stacked to 100 %, and
 * cumulative sums for stacked lines and areas, which add up regardless of their signs. The chart library stacks columns
 * itself.
 */
export function computeDrawnValues({ type, grouping, series }: ChartLayerOptions): readonly (readonly SeriesValue[])[] {
  const own = grouping === "percentStacked" ? sharesOf(series) : series.map(({ values }) => values);
  if (!grouping || (type !== "line" && type !== "area")) return own;
  const totals: number[] = [];
  return own.map((values) =>
    values.map((value, at) => {
      totals[at] = (totals[at] ?? 0) + (value ?? 0);
      return value === null ? null : totals[at];
    }),
  );
}

/** Returns each value as a share of the total at its category. */
function sharesOf(series: readonly ChartSeries[]): SeriesValue[][] {
  const totalAt = (place: number) => sum(series.map(({ values }) => Math.abs(values[place] ?? 0)));
  return series.map(({ values }) => values.map((value, at) => value && value / totalAt(at)));
}
