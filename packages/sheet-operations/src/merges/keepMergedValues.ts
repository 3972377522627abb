/*
 * Rescues the content of merged ranges whose first cell is about to be deleted while later rows or
 * columns of them stay. The affected ranges are collected first, then references are redirected,
 * and then each value and its comments move to the first remaining cell, where a smaller merge
 * replaces the old one. All positions are those before the deletion, so it has to run while the
 * old cells still exist.
 */
import { formulaTextAt, hasContent, referenceTransformOf } from "@zorvy/instructions";
import {
  type CellShift,
  cellText,
  limitRangeToGrid,
  type Move,
  type RangePath,
  rangeOf,
  ShiftAxis,
  splitsRange,
  toA1Text,
} from "@zorvy/ranges";
import { CellStore } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { moveComments } from "../comments/commentsInRange.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { adjustReferences } from "../following/adjustReferences.ts";
import { removeMerges } from "./unmergeCells.ts";

/**
 * Keeps the value of merged cells, and references to it, as long as some of their rows and columns remain. Call it
 * before deletions.
 */
export function keepMergedValues(context: InstructionContext, shifts: readonly CellShift[]): void {
  const moves = shifts.flatMap((shift) => movesBefore(context, shift));
  if (!moves.length) return;
  // Paths are joined to text because a Map compares arrays by identity. Only a reference to
  // exactly the first cell finds a target; others stay as they are.
  const targets = new Map(moves.map(({ srcPath, dstPath }) => [srcPath.join(), dstPath]));
  adjustReferences(
    context,
    referenceTransformOf(context.model, (path) => targets.get(path.join()) ?? path),
  );
  for (const { srcPath, dstPath, end } of moves) {
    const [sheet, row, col] = dstPath;
    moveValue(context, srcPath, dstPath);
    moveComments(context, { srcPath, dstPath });
    removeMerges(context, srcPath);
    // A single remaining cell needs no merge: if rows 1 and 2 of A1:A3 go, A3 is both target and
    // end.
    if (row === end[0] && col === end[1]) continue;
    context.append(["worksheet", sheet, "mergeCells", "mergeCell"], { ref: toA1Text([row, col, ...end]) });
  }
}

/**
 * Returns the moves of values for merged ranges that lose their first cell, but not all cells. `end` is the last cell
 * of the range.
 */
function movesBefore(context: InstructionContext, shift: CellShift) {
  const [sheet] = shift.path;
  const worksheet = context.worksheet(sheet);
  const [firstRow, firstColumn, lastRow, lastColumn] = limitRangeToGrid(rangeOf(shift.path));
  return mergeIndexOf(worksheet)
    .search(rangeOf(shift.path))
    .flatMap(({ range }): (Move & { end: [row: number, col: number] })[] => {
      const [top, left, bottom, right] = limitRangeToGrid(range);
      const isOfRows = shift.md === ShiftAxis.Y;
      // With rows 0 to 1 deleted, a merge of rows 1 to 4 is cut and its value goes to row 2. One
      // that starts above the deletion keeps its first cell, and one that ends within it has
      // nothing left.
      const isCut = isOfRows ? top >= firstRow && bottom > lastRow : left >= firstColumn && right > lastColumn;
      const isTorn = splitsRange([sheet, ...range], shift);
      if (!isCut || isTorn || !hasContent(worksheet.sheetData, [top, left, top, left])) return [];
      const [row, col] = isOfRows ? [lastRow + 1, left] : [top, lastColumn + 1];
      return [{ srcPath: [sheet, top, left, top, left], dstPath: [sheet, row, col, row, col], end: [bottom, right] }];
    });
}

function moveValue(context: InstructionContext, [sheet, top, left]: RangePath, [, row, col]: RangePath): void {
  const { sheetData } = context.worksheet(sheet);
  const { f, ...cell } = sheetData.cell(top, left)!;
  const cells = new CellStore();
  cells.setCell(row, col, cell);
  if (f) {
    // A shared formula becomes an ordinary one with its full text, since its other fields tie it
    // to a group. Any other `ref` is reset to the new cell.
    const own = f.t === "shared" ? {} : { ...f, ...(f.ref && { ref: cellText(row, col) }) };
    cells.setFormula(row, col, { ...own, v_: formulaTextAt(sheetData, top, left)! });
  }
  writeCells(context, sheet, cells);
}
