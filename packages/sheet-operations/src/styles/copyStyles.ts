import { type AttributeChanges, SheetOp } from "@zorvy/instructions";
import {
  isWholeColumns,
  isWholeRows,
  limitRangeToGrid,
  markWholeRowsAndColumns,
  type RangePath,
  rangeOf,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { CellStore, columnRecordAt, inheritedStyleAt, rowStyleOf, type WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { defaultColumnWidth } from "../lines/columns.ts";
import { unfilteredRows } from "../lines/filteredRows.ts";
import { subtractSpans } from "../lines/spans.ts";
import { updateLineProperties } from "../lines/updateLineProperties.ts";
import { styleAt } from "./cellFormat.ts";
import { styleWholeLines } from "./styleWholeLines.ts";

/**
 * Applies the styles of a range to another one, repeated until it is filled, except for filtered-out rows. Also copies
 * the heights of whole rows and the widths of whole columns. Used to format inserted rows and columns like their
 * neighbours.
 */
export function copyStyles(context: InstructionContext, srcPath: RangePath, dstPath: RangePath): void {
  const [sheet] = dstPath;
  const [src, dst] = [markWholeRowsAndColumns(rangeOf(srcPath)), markWholeRowsAndColumns(rangeOf(dstPath))];
  const [from, to] = [limitRangeToGrid(src), limitRangeToGrid(dst)];
  const [height, width] = [from[2] - from[0] + 1, from[3] - from[1] + 1];
  const sourceRow = (row: number) => from[0] + ((row - to[0]) % height);
  const sourceCol = (col: number) => from[1] + ((col - to[1]) % width);
  const [source, target] = [copyWorksheet(context.worksheet(srcPath[0])), copyWorksheet(context.worksheet(sheet))];
  const rows = unfilteredRows(target, [to[0], to[2]]);

  const [isTall, isWide] = [isWholeColumns(src) && isWholeColumns(dst), isWholeRows(src) && isWholeRows(dst)];
  if (isTall)
    updateLineProperties(context, SheetOp.UpdateColumns, sheet, [to[1], to[3]], (col) =>
      columnFormatChanges(source, sourceCol(col), target, col),
    );
  for (const span of isWide ? rows : [])
    updateLineProperties(context, SheetOp.UpdateRows, sheet, span, (row) =>
      rowFormatChanges(source, sourceRow(row), target, row),
    );
  const wanted = (row: number, col: number) => styleAt(source, sourceRow(row), sourceCol(col));
  const areStyled = !(isTall && isWide) && styleWholeLines(context, [sheet, ...dst], rows, wanted);

  const worksheet = context.worksheet(sheet);
  const cells = CellStore.fork(worksheet.sheetData.slice(to));
  let isChanged = false;
  const give = (row: number, col: number, style: number) => {
    const isShown = style === (cells.styleAt(row, col) ?? inheritedStyleAt(worksheet, row, col));
    if (isShown && style === styleAt(worksheet, row, col)) return;
    cells.setStyle(row, col, style);
    isChanged = true;
  };
  const copy = (row: number, col: number) => give(row, col, wanted(row, col));
  for (const [first, last] of rows) {
    // The styles of whole rows and columns usually apply to cells without an entry. Otherwise every cell is compared,
    // for whole rows and columns up to the used range.
    if ((isTall || isWide) && !areStyled) {
      target.sheetData.walk([first, to[1], last, to[3]], copy);
      for (let top = to[0] + Math.floor((first - to[0]) / height) * height; top <= last; top += height) {
        const part = [
          from[0] + Math.max(first - top, 0),
          from[1],
          Math.min(from[0] + last - top, from[2]),
          from[3],
        ] as const;
        source.sheetData.walk(part, (row, col) => {
          for (let at = to[1] + col - from[1]; at <= to[3]; at += width) copy(top + row - from[0], at);
        });
      }
    } else {
      const [, , lastRow, lastCol] = target.sheetData.usedArea ?? [0, 0, 0, 0];
      const bottom = isWholeColumns(dst) ? Math.min(last, Math.max(lastRow, height - 1)) : last;
      const right = isWholeRows(dst) ? Math.max(lastCol, width - 1) : to[3];
      for (let row = first; row <= bottom; row++) for (let col = to[1]; col <= right; col++) copy(row, col);
    }
  }
  for (const [first, last] of isTall && !isWide ? subtractSpans([to[0], to[2]], rows) : []) {
    for (let row = first; row <= last; row++) {
      for (let col = to[1]; col <= to[3]; col++) give(row, col, styleAt(target, row, col));
    }
  }
  if (isChanged) context.add({ t: SheetOp.UpdateCells, path: [sheet, ...dst], rows: cells });
}

/** Returns a copy of a sheet that later instructions don't change. */
export function copyWorksheet(worksheet: WorksheetNode): WorksheetNode {
  const col = worksheet.cols.col.map((column) => ({ ...column }));
  return { ...worksheet, cols: { col }, sheetData: worksheet.sheetData.slice(WHOLE_SHEET) };
}

/** The properties that a row or column has to get, or `undefined` if they are the same already. */
type LineChanges = AttributeChanges | undefined;

/** Returns the properties that give a column the same width and style as another one. */
export function columnFormatChanges(
  source: WorksheetNode,
  from: number,
  target: WorksheetNode,
  to: number,
): LineChanges {
  const changes = (worksheet: WorksheetNode, col: number) => {
    const { style, width, customWidth } = columnRecordAt(worksheet, col) ?? {};
    return { style: style ?? null, width: width || defaultColumnWidth(worksheet), customWidth: customWidth ?? null };
  };
  return isEqual(changes(source, from), changes(target, to)) ? undefined : Object.entries(changes(source, from));
}

/** Returns the properties that give a row the same height and style as another one. */
export function rowFormatChanges(source: WorksheetNode, from: number, target: WorksheetNode, to: number): LineChanges {
  const changes = ({ sheetData }: WorksheetNode, at: number) => {
    const row = sheetData.rowProperties(at);
    const s = rowStyleOf(row) ?? null;
    return { s, customFormat: s === null ? null : true, ht: row?.ht || null, customHeight: row?.customHeight ?? null };
  };
  if (!source.sheetData.rowProperties(from) && !target.sheetData.rowProperties(to)) return undefined;
  return isEqual(changes(source, from), changes(target, to)) ? undefined : Object.entries(changes(source, from));
}
