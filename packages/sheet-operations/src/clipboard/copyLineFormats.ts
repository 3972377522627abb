import { SheetOp } from "@zorvy/instructions";
import type { Span } from "@zorvy/ranges";
import {
  CellKind,
  CellStore,
  columnRecordAt,
  rowStyleOf,
  type WorksheetNode,
  type WritableCells,
} from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { updateLineProperties } from "../lines/updateLineProperties.ts";
import { columnFormatChanges, copyWorksheet, rowFormatChanges } from "../styles/copyStyles.ts";
import type { LineMap } from "./LineMap.ts";
import type { PasteLayout } from "./PasteLayout.ts";

/** Copies the widths and styles of whole columns, and the heights and styles of whole rows. */
export function copyLineProperties(context: InstructionContext, layout: PasteLayout, source: WorksheetNode): void {
  const { srcPath, dstSheet, rows, cols } = layout;
  const target = copyWorksheet(context.worksheet(dstSheet));
  if (layout.isOfWholeColumns) {
    updateLineProperties(context, SheetOp.UpdateColumns, dstSheet, cols.target.span, (col) =>
      columnFormatChanges(source, cols.sourceOf(col), target, col),
    );
  }
  for (const span of srcPath[2] < 0 ? rows.target.spans : []) {
    updateLineProperties(context, SheetOp.UpdateRows, dstSheet, span, (row) =>
      rowFormatChanges(source, rows.sourceOf(row), target, row),
    );
  }
}

/**
 * Adds formatted empty cells where the source has no value but another style than the target would show. The style of a
 * missing cell is that of its row or column. Returns `false` if more than `limit` cells are needed.
 */
export function addStyledEmptyCells(
  cells: WritableCells,
  { rows, cols, sources }: PasteLayout,
  source: WorksheetNode,
  target: WorksheetNode,
  limit: number,
): boolean {
  const shownInRow = (row: number) => rowStyleOf(target.sheetData.rowProperties(row));
  const shownInColumn = (col: number) => columnRecordAt(target, col)?.style ?? 0;
  const give = (row: number, col: number, style: number) => {
    if (--limit >= 0) cells.setStyle(row, col, style);
    return limit < 0;
  };

  const copyBlank = (row: number, col: number): boolean => {
    if (!source.sheetData.isFormatOnlyAt(row, col)) return false;
    const style = source.sheetData.styleAt(row, col) ?? 0;
    const across = cols.targetsOf(col);
    const differing = across.filter((to) => shownInColumn(to) !== style);
    return rows.targetsOf(row).some((down) => {
      const shown = shownInRow(down);
      return shown !== style && (shown === undefined ? differing : across).some((to) => give(down, to, style));
    });
  };
  for (const range of sources) source.sheetData.walk(range, copyBlank, { byColumns: true });

  const columns = Array.from({ length: cols.target.count }, (_, at) => {
    const col = cols.target.at(at);
    const from = cols.sourceOf(col);
    return { col, from, wanted: columnRecordAt(source, from)?.style ?? 0, shown: shownInColumn(col) };
  });
  const areAlike = columns.every(({ wanted, shown }) => wanted === shown);
  for (const [first, last] of areAlike ? styledRows(rows, source, target) : rows.source.spans) {
    for (let from = first; from <= last; from++) {
      const wantedInRow = rowStyleOf(source.sheetData.rowProperties(from));
      const hasNoCell = (column: { from: number }) => source.sheetData.kindAt(from, column.from) === CellKind.None;
      // The copies of a row only differ if their target rows have different styles.
      const gaps = new Map<number | undefined, typeof columns>();
      for (const row of rows.targetsOf(from)) {
        const shown = shownInRow(row);
        if (shown !== undefined && shown === wantedInRow) continue;
        if (!gaps.has(shown)) {
          const differs = (column: (typeof columns)[0]) => (wantedInRow ?? column.wanted) !== (shown ?? column.shown);
          gaps.set(
            shown,
            columns.filter((column) => differs(column) && hasNoCell(column)),
          );
        }
        if (gaps.get(shown)!.some(({ col, wanted }) => give(row, col, wantedInRow ?? wanted))) return false;
      }
    }
  }
  return limit >= 0;
}

/** Returns the rows of the source that have a style, or whose target rows have one. */
function styledRows(rows: LineMap, source: WorksheetNode, target: WorksheetNode): Span[] {
  const styled = new Set<number>();
  for (const span of rows.source.spans)
    source.sheetData.walkRows(...span, (row, { customFormat }) => customFormat && styled.add(row));
  for (const span of rows.target.spans)
    target.sheetData.walkRows(...span, (row, { customFormat }) => customFormat && styled.add(rows.sourceOf(row)));
  return Array.from(styled, (row) => [row, row]);
}

/** Resets the sizes and styles of cut rows and columns to the defaults. */
export function resetLineProperties(context: InstructionContext, layout: PasteLayout): void {
  const { srcPath, srcSheet, rows, cols } = layout;
  const own = copyWorksheet(context.worksheet(srcSheet));
  const blank: WorksheetNode = { ...own, cols: { col: [] }, sheetData: new CellStore() };
  if (layout.isOfWholeColumns)
    updateLineProperties(context, SheetOp.UpdateColumns, srcSheet, cols.source.span, (col) =>
      columnFormatChanges(blank, col, own, col),
    );
  if (srcPath[2] < 0)
    updateLineProperties(context, SheetOp.UpdateRows, srcSheet, rows.source.span, (row) =>
      rowFormatChanges(blank, row, own, row),
    );
}
