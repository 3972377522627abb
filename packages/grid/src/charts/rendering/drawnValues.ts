import { sum } from "@zorvy/utils";
import type { ChartLayerOptions, ChartSeries } from "../reading/readLayer.ts";
import type { SeriesValue } from "../reading/readSeriesValues.ts";

/**
 * Returns the values of each series of a layer as the value axis has them: shares where the file asks for these, and
 * the sums of stacked lines and areas. Unlike columns, these add up whatever their signs. The renderer stacks columns.
 */
export function drawnValues({ type, grouping, series }: ChartLayerOptions): readonly (readonly SeriesValue[])[] {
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

/** Each value as a share of all at its place. */
function sharesOf(series: readonly ChartSeries[]): SeriesValue[][] {
  const totalAt = (place: number) => sum(series.map(({ values }) => Math.abs(values[place] ?? 0)));
  return series.map(({ values }) => values.map((value, at) => value && value / totalAt(at)));
}
