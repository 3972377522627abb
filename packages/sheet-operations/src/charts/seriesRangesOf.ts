import {
  isWholeColumns,
  isWholeRows,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
} from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { hasData } from "../areas/growToData.ts";
import { hasHeader } from "../regions/hasHeader.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";

/** The cells that a series of a chart reads. */
export interface SeriesRanges {
  readonly values: RangePath;
  readonly name?: RangePath;
  readonly categories?: RangePath;
}

/**
 * Divides selected ranges into series along the longer side of the values, or as `isVertical` says. A range without
 * categories uses those of the first range that has some. With `needsCategories`, the first column or row of numbers is
 * used if there are no others.
 */
export function seriesRangesOf(
  model: SpreadsheetModel,
  paths: readonly RangePath[],
  needsCategories: boolean,
  isVertical?: boolean,
): SeriesRanges[] {
  const splits = paths.map((path) => {
    const split = splitChartRange(model, path);
    return { ...split, isVertical: isVertical ?? split.isVertical };
  });
  const series = splits.flatMap((split) => buildSeriesRanges(split, splits.length > 1));
  const length = series[0] && lengthOf(series[0].values);
  let categories = splits.map((split) => categoriesOf(split, length)).find(Boolean);
  if (!categories && needsCategories && series.length > 1) categories = series.shift()!.values;
  return series.map((own) => ({ ...own, categories: own.categories ?? categories }));
}

export type SeriesRefusal = "no-series" | "too-many-series";

/** Other programs don't open a chart with more series. */
export const MAX_SERIES = 255;

/** Returns the reason why a chart can't have these series, or `undefined` if it can. */
export function seriesRefusalOf({ length }: readonly SeriesRanges[]): SeriesRefusal | undefined {
  return length === 0 ? "no-series" : length > MAX_SERIES ? "too-many-series" : undefined;
}

interface SplitRange {
  readonly path: RangePath;
  readonly dataPath: RangePath;
  readonly labelsRow?: RangePath;
  readonly labelsColumn?: RangePath;
  /** Whether each series is a column. */
  readonly isVertical: boolean;
  /** Whether the range only contains labels. */
  readonly isText: boolean;
  /** Whether a part of the range only contains labels. */
  holdsLabels(path: RangePath): boolean;
  readonly isEmpty: boolean;
}

function splitChartRange(model: SpreadsheetModel, path: RangePath): SplitRange {
  const [sheet] = path;
  const cells = model.worksheet[sheet]!.sheetData;
  const [top, left, bottom, right] = usedPart(rangeOf(path), cells.usedArea ?? [0, 0, 0, 0]);
  const holdsLabels = (range: Range) => {
    let [hasLabel, hasNumber] = [false, false];
    cells.walk(range, (row, col) => {
      const kind = cells.kindAt(row, col);
      hasNumber = kind === CellKind.Number && !isDateFormat(cellFormatAt(model, [sheet, row, col]).formatCode);
      hasLabel ||= kind !== CellKind.Blank;
      return hasNumber;
    });
    return hasLabel && !hasNumber;
  };
  const [isTall, isWide] = [bottom > top, right > left];
  // An empty corner shows that both the first row and the first column are labels, even if they are numbers such as
  // years.
  const hasBoth = isTall && isWide && [CellKind.None, CellKind.Blank].includes(cells.kindAt(top, left));
  const hasRow =
    hasBoth ||
    (isTall && holdsLabels([top, isWide ? left + 1 : left, top, right])) ||
    hasHeader(model, sheet, [top, left, bottom, right]);
  const firstRow = hasRow ? top + 1 : top;
  const hasColumn =
    hasBoth ||
    (isWide && holdsLabels([isTall ? top + 1 : top, left, bottom, left])) ||
    hasHeader(model, sheet, [firstRow, left, bottom, right], ShiftAxis.X);
  let firstCol = hasColumn ? left + 1 : left;
  const isText = holdsLabels([firstRow, firstCol, bottom, right]);
  // Skips further columns of text next to the labels, which would be a first category without values.
  while (hasColumn && !isText && holdsLabels([firstRow, firstCol, bottom, firstCol])) firstCol++;
  return {
    path: [sheet, top, left, bottom, right],
    dataPath: [sheet, firstRow, firstCol, bottom, right],
    labelsRow: hasRow ? [sheet, top, firstCol, top, right] : undefined,
    labelsColumn: hasColumn ? [sheet, firstRow, left, bottom, left] : undefined,
    isVertical: bottom - firstRow >= right - firstCol,
    isText,
    holdsLabels: (part) => holdsLabels(rangeOf(part)),
    isEmpty: !hasData(cells, [top, left, bottom, right]),
  };
}

/** If there are several ranges, one that only contains labels isn't a series, but the categories of the others. */
function buildSeriesRanges(split: SplitRange, isOneOfSeveral: boolean): SeriesRanges[] {
  const { dataPath, labelsRow, labelsColumn, isVertical, isText, isEmpty, holdsLabels } = split;
  if (isEmpty || (isText && isOneOfSeveral)) return [];
  const [start, end] = isVertical ? [2, 4] : [1, 3];
  const lineOf = (path: RangePath, line: number) => path.with(start, line).with(end, line) as unknown as RangePath;
  const names = isVertical ? labelsRow : labelsColumn;
  return Array.from({ length: dataPath[end]! - dataPath[start]! + 1 }, (_, at) => ({
    values: lineOf(dataPath, dataPath[start]! + at),
    name: names && lineOf(names, dataPath[start]! + at),
    categories: isVertical ? labelsColumn : labelsRow,
    // A column of text between the numbers would be drawn as zeros.
  })).filter(({ values }) => isText || !holdsLabels(values));
}

/**
 * Returns the categories of a range. If the range only contains labels, its first cell may be a header, unless the
 * range is as long as the values.
 */
function categoriesOf(
  { path, dataPath, labelsRow, labelsColumn, isVertical, isText }: SplitRange,
  length: number | undefined,
): RangePath | undefined {
  const labels = (isVertical ? labelsColumn : labelsRow) ?? (isText ? dataPath : undefined);
  if (!isText || !labels) return labels;
  const [sheet, top, left, bottom, right] = path;
  const isLine = top === bottom || left === right;
  const whole: RangePath = isLine
    ? path
    : isVertical
      ? [sheet, top, labels[2], bottom, labels[4]]
      : [sheet, labels[1], left, labels[3], right];
  return lengthOf(whole) === length ? whole : labels;
}

/** Returns the number of cells in a row or column. */
function lengthOf([, top, left, bottom, right]: RangePath): number {
  return Math.max(bottom - top, right - left) + 1;
}

/** Limits whole rows and columns to the used range. */
function usedPart(range: Range, used: Range): Range {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  const [isTall, isWide] = [isWholeColumns(range), isWholeRows(range)];
  return [isTall ? used[0] : top, isWide ? used[1] : left, isTall ? used[2] : bottom, isWide ? used[3] : right];
}

function isDateFormat(code: string): boolean {
  return /[dmy]/i.test(code.replace(/"[^"]*"|\[[^\]]*\]|[\\_*]./g, ""));
}
