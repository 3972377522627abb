import { SheetOp } from "@zorvy/instructions";
import { CellKind, CellStore, columnAt, rowStyleOf, type WorksheetNode, type WritableCells } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import type { Run } from "../lines/runs.ts";
import { updateLines } from "../lines/updateLines.ts";
import { columnLook, rowLook, snapshotOf } from "../styles/copyStyles.ts";
import type { LineMap } from "./LineMap.ts";
import type { PasteLayout } from "./PasteLayout.ts";

/** Whole columns bring their widths and styles along, and whole rows their heights and styles. */
export function copyLineProperties(context: InstructionContext, layout: PasteLayout, source: WorksheetNode): void {
  const { srcPath, dstSheet, rows, cols } = layout;
  const target = snapshotOf(context.worksheet(dstSheet));
  if (layout.isOfWholeColumns) {
    updateLines(context, SheetOp.UpdateColumns, dstSheet, cols.target.span, (col) =>
      columnLook(source, cols.sourceOf(col), target, col),
    );
  }
  for (const run of srcPath[2] < 0 ? rows.target.runs : []) {
    updateLines(context, SheetOp.UpdateRows, dstSheet, run, (row) => rowLook(source, rows.sourceOf(row), target, row));
  }
}

/**
 * Where the source has no cell, it shows the style of its row or column. This makes blank cells wherever the target would show
 * another one, and returns false if that takes more than `limit`.
 */
export function addStyledBlanks(
  cells: WritableCells,
  { rows, cols }: PasteLayout,
  source: WorksheetNode,
  target: WorksheetNode,
  limit: number,
): boolean {
  const columns = Array.from({ length: cols.target.count }, (_, at) => {
    const col = cols.target.at(at);
    return { col, wanted: columnAt(source, cols.sourceOf(col))?.style ?? 0, shown: columnAt(target, col)?.style ?? 0 };
  });
  const differing = columns.filter(({ wanted, shown }) => wanted !== shown);
  for (const [first, last] of differing.length > 0 ? rows.target.runs : styledRows(rows, source, target)) {
    for (let row = first; row <= last; row++) {
      const wantedInRow = rowStyleOf(source.sheetData.rowProperties(rows.sourceOf(row)));
      const shownInRow = rowStyleOf(target.sheetData.rowProperties(row));
      if (wantedInRow !== undefined && wantedInRow === shownInRow) continue;
      for (const { col, wanted, shown } of wantedInRow === shownInRow ? differing : columns) {
        const style = wantedInRow ?? wanted;
        if (style === (shownInRow ?? shown) || cells.kindAt(row, col) !== CellKind.None) continue;
        if (--limit < 0) return false;
        cells.setStyle(row, col, style);
      }
    }
  }
  return true;
}

/** The rows of the target that have a style, or on which a row with one lands. */
function styledRows(rows: LineMap, source: WorksheetNode, target: WorksheetNode): Run[] {
  const styled = new Set<number>();
  for (const run of rows.target.runs)
    target.sheetData.walkRows(...run, (row, { customFormat }) => customFormat && styled.add(row));
  for (const run of rows.source.runs) {
    source.sheetData.walkRows(...run, (row, { customFormat }) => {
      for (const copy of customFormat ? rows.targetsOf(row) : []) styled.add(copy);
    });
  }
  return Array.from(styled, (row) => [row, row]);
}

/** Lines that have been cut are left as a new sheet has them. */
export function resetLineProperties(context: InstructionContext, layout: PasteLayout): void {
  const { srcPath, srcSheet, rows, cols } = layout;
  const own = snapshotOf(context.worksheet(srcSheet));
  const blank: WorksheetNode = { ...own, cols: { col: [] }, sheetData: new CellStore() };
  if (layout.isOfWholeColumns)
    updateLines(context, SheetOp.UpdateColumns, srcSheet, cols.source.span, (col) => columnLook(blank, col, own, col));
  if (srcPath[2] < 0)
    updateLines(context, SheetOp.UpdateRows, srcSheet, rows.source.span, (row) => rowLook(blank, row, own, row));
}
