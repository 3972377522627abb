import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { columnSpans, defaultColumnWidth, MAX_COLUMN_WIDTH, MAX_ROW_HEIGHT } from "@zorvy/sheet-operations";
import { clamp } from "@zorvy/utils";
import type { Cells, WorksheetNode } from "@zorvy/workbook";
import type { FontUnits } from "./fontUnitsOf.ts";
import { LineOffsets, type SizeSpan } from "./LineOffsets.ts";

/** The height of the column headers. */
export const HEADER_HEIGHT = 19;

/** In points: more than the longest text of a cell can need. Rows can be fitted to this height, but not set to it. */
const MAX_TEXT_HEIGHT = 500_000;

/** The positions of the columns and rows of a sheet, in pixels at zoom 1 from the top left corner of its headers. */
export interface SheetGeometry {
  /** The columns. */
  readonly cs: LineOffsets;
  /** The rows. */
  readonly rs: LineOffsets;
}

/** Converts a column width from digits, as in files, to pixels. Values beyond the limits are clamped. */
export function columnWidthInPixels(width: number, digitWidth: number): number {
  const digits = clamp(width, 0, MAX_COLUMN_WIDTH);
  return Math.trunc((Math.trunc(256 * digits + Math.trunc(128 / digitWidth)) / 256) * digitWidth);
}

/** Converts a row height from points, as in files, to pixels. Values beyond the limits are clamped. */
export function rowHeightInPixels(height: number): number {
  return Math.round((clamp(height, 0, MAX_TEXT_HEIGHT) * 4) / 3);
}

/** Returns the default row height of a sheet in points, or 0 if the file has none. */
export function defaultRowHeight(sheetFormatPr: WorksheetNode["sheetFormatPr"]): number {
  return clamp(sheetFormatPr?.defaultRowHeight ?? 0, 0, MAX_ROW_HEIGHT);
}

export function columnOffsets(
  worksheet: Pick<WorksheetNode, "cols" | "sheetFormatPr">,
  { digitWidth }: FontUnits,
  start: number,
): LineOffsets {
  const usual = defaultColumnWidth(worksheet as WorksheetNode);
  const spans = columnSpans(worksheet as WorksheetNode, [0, MAX_COLUMNS - 1]).map(({ first, column }) => ({
    first,
    size: column?.hidden ? 0 : columnWidthInPixels(column?.width ?? usual, digitWidth),
  }));
  return new LineOffsets(spans, MAX_COLUMNS, start);
}

/** `fitted` contains the measured heights of rows whose contents need more than the file gives them. */
export function rowOffsets(
  cells: Cells,
  sheetFormatPr: WorksheetNode["sheetFormatPr"],
  { rowHeight }: FontUnits,
  fitted: ReadonlyMap<number, number> = new Map(),
): LineOffsets {
  const zeroHeight = sheetFormatPr?.zeroHeight;
  const usual = zeroHeight ? 0 : rowHeightInPixels(defaultRowHeight(sheetFormatPr)) || rowHeight;
  const own: SizeSpan[] = [];
  cells.walkRows(0, MAX_ROWS - 1, (row, { ht, hidden }) => {
    if (hidden) own.push({ first: row, size: 0 });
    else if (ht !== undefined) own.push({ first: row, size: fitted.get(row) ?? rowHeightInPixels(ht) });
    // A row with properties is visible even if rows are hidden by default.
    else if (zeroHeight) own.push({ first: row, size: fitted.get(row) ?? rowHeight });
  });
  return new LineOffsets(toSizeSpans(withFitted(own, fitted), usual), MAX_ROWS, HEADER_HEIGHT);
}

/** Adds the fitted heights of rows that have no other height. */
function withFitted(own: SizeSpan[], fitted: ReadonlyMap<number, number>): SizeSpan[] {
  if (!fitted.size) return own;
  const known = new Set(own.map(({ first }) => first));
  for (const [first, size] of fitted) if (!known.has(first)) own.push({ first, size });
  return own.sort((a, b) => a.first - b.first);
}

function toSizeSpans(single: readonly SizeSpan[], usual: number): SizeSpan[] {
  const spans: SizeSpan[] = [];
  const add = (first: number, size: number) => {
    if (spans.at(-1)?.size !== size) spans.push({ first, size });
  };
  let next = 0;
  for (const { first, size } of single) {
    if (first > next) add(next, usual);
    add(first, size);
    next = first + 1;
  }
  if (next < MAX_ROWS) add(next, usual);
  return spans;
}
