import {
  boundingRange,
  groupPathsBySheet,
  limitRangeToGrid,
  markWholeRowsAndColumns,
  type Range,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import { groupBy, sum } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { hiddenSpans } from "../sizes/setRowsColumnsVisibility.ts";
import { getChartInfo } from "./getChartInfo.ts";
import { getChartSeriesRanges, type SeriesEntry } from "./getChartSeriesRanges.ts";
import { MAX_SERIES, seriesRangesOf } from "./seriesRangesOf.ts";

/** The ranges that a chart reads, as the user selects them. */
export interface ChartRanges {
  /** All cells: one range for each table that they form. */
  readonly fullRange: readonly RangePath[];
  readonly allSeries: readonly SeriesEntry[];
  /** Without series whose cells are all hidden, which the chart doesn't show. */
  readonly visibleSeries: readonly SeriesEntry[];
  readonly catRange: RangePath | undefined;
  /** Whether each series is a column. */
  readonly isVertical: boolean;
}

/** Returns `undefined` if the anchor has no supported chart, or if the chart reads no cells of this workbook. */
export function getSelectedChartRanges(
  model: SpreadsheetModel,
  sheet: number,
  anchorIndex: number,
): ChartRanges | undefined {
  const info = getChartInfo(model, sheet, anchorIndex);
  const allSeries = info ? getChartSeriesRanges(model, sheet, info) : [];
  if (!allSeries.length) return undefined;
  const catRange = allSeries.find(({ catPath }) => catPath)?.catPath;
  const names = allSeries.map(({ namePath }) => namePath).filter((path) => !!path);
  const paths = [...allSeries.map(({ dataPath }) => dataPath), ...names, ...(catRange ? [catRange] : [])];
  const [[, top, left, bottom, right]] = paths as [RangePath];
  const isVertical = names[0] ? names[0][1] < top || names[0][2] === left : bottom - top >= right - left;
  return {
    fullRange: mergeAdjacentRanges(model, paths, allSeries, isVertical),
    allSeries,
    visibleSeries: allSeries.filter(({ dataPath }) => !isHidden(model, dataPath)),
    catRange,
    isVertical,
  };
}

/**
 * Joins the ranges of each sheet if they fill a rectangle, except for its top left corner, or if a chart of that
 * rectangle would read the same cells, because it skips columns of text.
 */
function mergeAdjacentRanges(
  model: SpreadsheetModel,
  paths: readonly RangePath[],
  series: readonly SeriesEntry[],
  isVertical: boolean,
): RangePath[] {
  const valuesOn = (sheet: number) =>
    boundingRange(series.filter(({ dataPath }) => dataPath[0] === sheet).map(({ dataPath }) => rangeOf(dataPath)));
  const sizeOf = ([top, left, bottom, right]: Range) => (bottom - top + 1) * (right - left + 1);
  return [...groupBy(groupPathsBySheet(paths), ([sheet]) => sheet)].flatMap(([sheet, group]) => {
    const ranges = group.map((path) => limitRangeToGrid(rangeOf(path)));
    const extent = boundingRange(ranges)!;
    const missing = sizeOf(extent) - sum(ranges.map(sizeOf));
    const [firstRow, firstCol] = valuesOn(sheet) ?? extent;
    const corner = (firstRow - extent[0]) * (firstCol - extent[1]);
    const isOne = missing === 0 || missing === corner || hasSameSeries(model, [sheet, ...extent], series, isVertical);
    return isOne ? [[sheet, ...markWholeRowsAndColumns(extent)] as const] : group;
  });
}

function hasSameSeries(model: SpreadsheetModel, path: RangePath, series: readonly SeriesEntry[], isVertical: boolean) {
  const [, top, left, bottom, right] = path;
  if ((isVertical ? right - left : bottom - top) > MAX_SERIES) return false;
  const read = seriesRangesOf(model, [path], false, isVertical).map((own) => [own.values, own.name, own.categories]);
  return `${read.join(";")}` === series.map((own) => [own.dataPath, own.namePath, own.catPath]).join(";");
}

function isHidden({ worksheet }: SpreadsheetModel, [sheet, top, left, bottom, right]: RangePath): boolean {
  const covers = (lines: "rows" | "columns", start: number, end: number) =>
    hiddenSpans(worksheet[sheet]!, lines).some(([first, last]) => first <= start && end <= last);
  return (top >= 0 && covers("rows", top, bottom)) || (left >= 0 && covers("columns", left, right));
}
