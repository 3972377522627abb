import { groupPathsBySheet, type RangePath } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { NodeRecord } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { buildNewSeries, type ChartKind } from "./buildPlotArea.ts";
import { chartPath, getChartInfo, type SeriesNode } from "./getChartInfo.ts";
import { refusalOf, type SeriesRefusal, seriesRangesOf } from "./seriesRangesOf.ts";

/**
 * Makes a chart read other cells, or the same ones by columns or by rows. A series keeps the look of the one that had
 * its place, and the chart its axes.
 */
export function replaceChartRanges(
  context: InstructionContext,
  sheet: number,
  anchorIndex: number,
  ranges: readonly RangePath[],
  isVertical?: boolean,
): Result<undefined, SeriesRefusal> {
  const { model } = context;
  const { layers = [], kind: mainKind } = getChartInfo(model, sheet, anchorIndex) ?? {};
  const series = seriesRangesOf(model, groupPathsBySheet(ranges), mainKind === "scatter", isVertical);
  const refusal = refusalOf(series);
  if (refusal) return refuse(refusal);
  let position = 0;
  for (const [at, { member, index, kind, series: before }] of layers.entries()) {
    // The first layer takes in what the others, with one series or more, don't need.
    const behind = layers.slice(at + 1).reduce((count, layer) => count + layer.series.length, 0);
    const count = at === layers.length - 1 ? series.length - position : Math.max(series.length - behind - position, 1);
    const made = series.slice(position, position + count).map((own, place): NodeRecord<SeriesNode> => {
      const { idx, order, tx, cat, val, xVal, yVal, ...look } = buildNewSeries(
        model,
        kind as ChartKind,
        own,
        position + place,
      );
      return { ...look, ...before[place], idx, order, tx, cat, val, xVal, yVal } as NodeRecord<SeriesNode>;
    });
    position += made.length;
    context.update([...chartPath(sheet, anchorIndex), "plotArea", member, index], "ser", made);
  }
  return ok();
}
