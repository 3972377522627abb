import { SheetOp } from "@zorvy/instructions";
import {
  type CellShift,
  isWholeColumns,
  isWholeRows,
  lastRowOrColumn,
  rangeOf,
  ShiftAxis,
  spanLength,
  spanOf,
} from "@zorvy/ranges";
import { CellKind, CellStore, columnRecordAt, inheritedStyleAt, rowStyleOf, type WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { columnSpans } from "../lines/columns.ts";

/**
 * Creates formatted cells where a shift moves cells without an entry to a row or column with another style. They had
 * the style of their original row or column, which would otherwise change.
 */
export function keepInheritedStyles(context: InstructionContext, shift: CellShift): void {
  const { t, path, md } = shift;
  if (isWholeRows(rangeOf(path)) || isWholeColumns(rangeOf(path))) return;
  const worksheet = context.worksheet(path[0]);
  const [first, last] = spanOf(path, md);
  const length = spanLength([first, last]);
  const [step, start, stop] =
    t === SheetOp.InsertCells
      ? [length, first, lastRowOrColumn(md) - length]
      : [-length, last + 1, lastRowOrColumn(md)];
  const crossing = md === ShiftAxis.X ? ShiftAxis.Y : ShiftAxis.X;
  const [from, end] = spanOf(path, crossing);
  // A selection down to the end of the sheet doesn't need a million cells.
  const to =
    end < lastRowOrColumn(crossing) ? end : (worksheet.sheetData.usedArea?.[crossing === ShiftAxis.Y ? 2 : 3] ?? from);
  const styled = new CellStore();
  for (const line of linesOfOtherStyle(worksheet, md, step)) {
    if (line < start || line > stop) continue;
    for (let across = from; across <= to; across++) {
      const placeOf = (along: number) => (md === ShiftAxis.X ? ([across, along] as const) : ([along, across] as const));
      const place = placeOf(line);
      if (worksheet.sheetData.kindAt(...place) !== CellKind.None) continue;
      const style = inheritedStyleAt(worksheet, ...place);
      if (style !== inheritedStyleAt(worksheet, ...placeOf(line + step))) styled.setStyle(...place, style);
    }
  }
  writeCells(context, path[0], styled);
}

/** Returns the rows or columns whose style differs from that of the row or column `step` further. */
function linesOfOtherStyle(worksheet: WorksheetNode, axis: ShiftAxis, step: number): Iterable<number> {
  const lines = new Set<number>();
  const styleOf = (line: number) =>
    axis === ShiftAxis.X ? columnRecordAt(worksheet, line)?.style : rowStyleOf(worksheet.sheetData.rowProperties(line));
  const addIfDifferent = (line: number) => {
    if (styleOf(line) !== styleOf(line + step)) lines.add(line);
  };
  if (axis === ShiftAxis.Y) {
    worksheet.sheetData.walkRows(0, lastRowOrColumn(axis), (row) => {
      addIfDifferent(row);
      addIfDifferent(row - step);
    });
    return lines;
  }
  // Consecutive columns with the same style only reach another style at their end.
  for (const { first, last } of columnSpans(worksheet, [0, lastRowOrColumn(axis)])) {
    const [from, to] = step > 0 ? [Math.max(first, last - step + 1), last] : [first, Math.min(last, first - step - 1)];
    for (let column = from; column <= to; column++) addIfDifferent(column);
  }
  return lines;
}
