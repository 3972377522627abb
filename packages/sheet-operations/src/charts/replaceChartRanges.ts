import { groupPathsBySheet, type RangePath } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { NodeRecord } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { buildNewSeries, type ChartKind } from "./buildPlotArea.ts";
import { chartPath, getChartInfo, type SeriesNode } from "./getChartInfo.ts";
import { getChartSeriesRanges, seriesWithOwnCategories } from "./getChartSeriesRanges.ts";
import { type SeriesRefusal, seriesRangesOf, seriesRefusalOf } from "./seriesRangesOf.ts";

/**
 * Makes a chart read other cells, or the same cells by rows instead of columns. Each series keeps the format of the one
 * at its position, and the chart keeps its axes.
 */
export function replaceChartRanges(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  ranges: readonly RangePath[],
  isVertical?: boolean,
): Result<undefined, SeriesRefusal> {
  const { model } = context;
  const info = getChartInfo(model, sheet, anchorIndex);
  const { layers = [], kind: mainKind } = info ?? {};
  const isScatter = mainKind === "scatter";
  const placed = info && isScatter ? seriesWithOwnCategories(getChartSeriesRanges(model, sheet, info)) : [];
  const series = seriesRangesOf(model, groupPathsBySheet(ranges), isScatter, isVertical).map((own) => ({
    ...own,
    categories: placed.map((entry) => shiftXValues(own.values, entry)).find(Boolean) ?? own.categories,
  }));
  const refusal = seriesRefusalOf(series);
  if (refusal) return refuse(refusal);
  let position = 0;
  for (const [at, { member, index, kind, series: before }] of layers.entries()) {
    // Each of the following layers needs at least one series. The first layer gets the rest.
    const behind = layers.slice(at + 1).reduce((count, layer) => count + layer.series.length, 0);
    const count = at === layers.length - 1 ? series.length - position : Math.max(series.length - behind - position, 1);
    const made = series.slice(position, position + count).map((own, place): NodeRecord<SeriesNode> => {
      const { idx, order, tx, cat, val, xVal, yVal, ...style } = buildNewSeries(
        model,
        kind as ChartKind,
        own,
        position + place,
      );
      return { ...style, ...before[place], idx, order, tx, cat, val, xVal, yVal } as NodeRecord<SeriesNode>;
    });
    position += made.length;
    context.update([...chartPath(sheet, anchorIndex), "plotArea", member, index], "ser", made);
  }
  return ok();
}

/**
 * Returns the range of a series' own X values after its values have moved from `dataPath` to `values`: shifted by the
 * same distance. Returns `undefined` if the values are neither in the same rows nor in the same columns as before.
 */
function shiftXValues(values: RangePath, { dataPath, catPath }: { dataPath: RangePath; catPath: RangePath }) {
  const isSameLine = [0, 2, 4].every((at) => values[at] === dataPath[at]);
  const isSameRow = [0, 1, 3].every((at) => values[at] === dataPath[at]);
  if (!isSameLine && !isSameRow) return undefined;
  return catPath.map((line, at) => line + values[at]! - dataPath[at]!) as unknown as RangePath;
}
