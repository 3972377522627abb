import { getLocale } from "@zorvy/i18n";
import { type CellPath, limitRangeToGrid, MAX_ROWS, type RangePath, rangeOf } from "@zorvy/ranges";
import {
  cellFormatAt,
  displayedTextAt,
  hiddenSpans,
  localFormatCode,
  rangesOfReference,
  type SeriesSource,
} from "@zorvy/sheet-operations";
import { CellKind, memoizeByObject, type PartNode, type SpreadsheetModel, type WorksheetNode } from "@zorvy/workbook";

/** The value of a point. `null` is a gap. */
export type SeriesValue = number | null;

/** The values of the cells that a series reads, or those cached in the file. */
export interface SeriesValues {
  /** Indexes of the points in the range, including hidden cells. */
  readonly places: readonly number[];
  readonly values: readonly SeriesValue[];
  /** The displayed text of the cells, if `showAsText` is set. */
  readonly texts: readonly string[];
  /** Whether all cells are numbers or empty. */
  readonly isNumeric: boolean;
  /** The number format of the first cell. */
  readonly formatCode: string;
  /** The ranges that were read. */
  readonly paths: readonly RangePath[];
}

export interface SeriesReadOptions {
  /** Also reads the displayed text of the cells. */
  readonly showAsText?: boolean;
  readonly includeHidden: boolean;
  /** The value of an empty cell. */
  readonly blank: SeriesValue;
  /** Indexes of the points to read, in ascending order. `undefined` for all. */
  readonly only?: readonly number[];
}

/** More points couldn't be told apart in a chart. */
export const MAX_POINTS = 32_000;
/** Maximum number of columns, or rows, that are joined into a category label. */
const MAX_LEVELS = 8;

const hiddenColumns = memoizeByObject((worksheet: WorksheetNode) => hiddenSpans(worksheet, "columns"));

/**
 * Reads a series along the longer side of its range. Labels can span several columns or rows, whose text is joined. If
 * the cells can't be found, for example in another file, returns the values cached in this file.
 */
export function readSeriesValues(
  model: SpreadsheetModel,
  sheet: number,
  source: SeriesSource | undefined,
  options: SeriesReadOptions,
): SeriesValues | undefined {
  if (!source) return undefined;
  const formula = source.f?.v_ ?? "";
  const paths = formula && rangesOfReference(model, formula, sheet);
  if (!paths) return formula.includes("#REF!") ? undefined : readCachedValues(source, options.only);

  const places: number[] = [];
  const values: SeriesValue[] = [];
  const texts: string[] = [];
  const { includeHidden, blank, showAsText, only } = options;
  let first: CellPath | undefined;
  let isNumeric = true;
  let place = 0;
  for (const path of paths) {
    for (const line of visibleCells(model, path, includeHidden)) {
      const at = place++;
      if (!line.length || (only && only[places.length] !== at)) continue;
      first ??= line[0];
      const value = seriesValueAt(model, line[0]!, blank);
      isNumeric &&= value !== undefined;
      places.push(at);
      values.push(value === undefined ? 0 : value);
      if (showAsText) texts.push(joinCellTexts(model, line));
    }
  }
  const formatCode = first ? localFormatCode(cellFormatAt(model, first), getLocale()) : "General";
  return { ...(only ? { places, values } : reducePoints(places, values)), texts, isNumeric, formatCode, paths };
}

/** Keeps one of every few points: the one that differs most from the last kept point, so that no peak is lost. */
function reducePoints(
  places: readonly number[],
  values: readonly SeriesValue[],
): Pick<SeriesValues, "places" | "values"> {
  const step = Math.ceil(values.length / MAX_POINTS);
  if (step < 2) return { places, values };
  const left: number[] = [];
  for (let start = 0; start < values.length; start += step) {
    const last = values[left.at(-1) ?? 0] ?? 0;
    const differenceAt = (at: number) => Math.abs((values[at] ?? last) - last);
    let best = start;
    for (let at = start + 1; at < Math.min(start + step, values.length); at++)
      if (differenceAt(at) > differenceAt(best)) best = at;
    left.push(best);
  }
  return { places: left.map((at) => places[at]!), values: left.map((at) => values[at]!) };
}

/** Yields the visible cells of each point of a range. The list is empty for a hidden point. */
export function* visibleCells(
  model: SpreadsheetModel,
  path: RangePath,
  includeHidden: boolean,
): Generator<readonly CellPath[]> {
  const [sheet] = path;
  const worksheet = model.worksheet[sheet]!;
  const used = worksheet.sheetData.usedArea ?? [0, 0, 0, 0];
  const range = rangeOf(path);
  const [top, left, bottom, right] = limitRangeToGrid(range);
  const isVertical = range[0] < 0 || (range[1] >= 0 && bottom - top >= right - left);
  const isHidden = (row: number, col: number) => {
    if (includeHidden) return false;
    const { hidden, ht } = worksheet.sheetData.rowProperties(row) ?? {};
    return hidden || ht === 0 || hiddenColumns(worksheet).some(([start, end]) => start <= col && col <= end);
  };
  // Cells after the used range are empty. They only count as points in a short range.
  const lastRow = range[0] < 0 || bottom - top >= MAX_POINTS ? Math.min(used[2], bottom) : bottom;
  const lastCol = range[1] < 0 ? used[3] : right;
  const [start, end] = isVertical ? [top, lastRow] : [left, lastCol];
  const [across, acrossEnd] = isVertical ? [left, lastCol] : [top, lastRow];
  for (let at = start; at <= end; at++) {
    const line: CellPath[] = [];
    for (let other = across; other <= Math.min(acrossEnd, across + MAX_LEVELS - 1); other++) {
      const [row, col] = isVertical ? [at, other] : [other, at];
      if (!isHidden(row, col)) line.push([sheet, row, col]);
    }
    yield line;
  }
}

export function joinCellTexts(model: SpreadsheetModel, line: readonly CellPath[]): string {
  const texts = line.map((cell) => displayedTextAt(model, cell, getLocale()).replace(/\s{2,}/g, " "));
  return texts.filter(Boolean).join(" ");
}

/** Returns `null`, a gap, for an error, and `undefined` for text that isn't a number. */
export function seriesValueAt(model: SpreadsheetModel, cell: CellPath, blank: SeriesValue): SeriesValue | undefined {
  const [sheet, row, col] = cell;
  const cells = model.worksheet[sheet]!.sheetData;
  switch (cells.kindAt(row, col)) {
    case CellKind.Number:
    case CellKind.Boolean:
      return cells.numberAt(row, col);
    case CellKind.None:
    case CellKind.Blank:
      return blank;
    case CellKind.Error:
      return null;
    default: {
      const text = displayedTextAt(model, cell, "en").trim();
      return text === "" ? blank : Number.isFinite(Number(text)) ? Number(text) : undefined;
    }
  }
}

/** Reads the values that the file caches for a reference, or has instead of a reference. */
function readCachedValues({ numCache, strCache }: SeriesSource, only?: readonly number[]): SeriesValues | undefined {
  const points: readonly PartNode<"c:CT_NumVal">[] = (numCache ?? strCache)?.pt ?? [];
  if (!points.length) return undefined;
  const length = Math.min((numCache ?? strCache)?.ptCount?.val ?? points.length, MAX_ROWS);
  const all = Array<string>(length).fill("");
  for (const { idx = 0, v } of points) if (idx < length) all[idx] = v?.v_ ?? "";
  const isNumeric = all.every((text) => Number.isFinite(Number(text)));
  const toValue = (text = "") => (text.trim() && Number.isFinite(Number(text)) ? Number(text) : null);
  const { places, values } = only
    ? { places: only, values: only.map((at) => toValue(all[at])) }
    : reducePoints([...all.keys()], all.map(toValue));
  const texts = places.map((at) => all[at] ?? "");
  return { places, values, texts, isNumeric, formatCode: numCache?.formatCode?.v_ || "General", paths: [] };
}
