import { SheetOp } from "@zorvy/instructions";
import { containsRange, type RangePath, rangeOf, toA1Text } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { CellStore, inheritedStyleAt } from "@zorvy/workbook";
import { arraysIn, splitsArray } from "../areas/arraysIn.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { writeCells } from "../context/writeCells.ts";

/** Leaves the cells of a range nothing but their styles. Those that would have the same without a cell are removed. */
export function emptyCells(context: InstructionContext, path: RangePath): void {
  const { left, isChanged } = emptiedCells(context, path);
  if (isChanged) context.add({ t: SheetOp.UpdateCells, path, rows: left });
}

/** What is left of the cells of a range once they are empty, and whether that changes any. */
export function emptiedCells(context: InstructionContext, path: RangePath) {
  const worksheet = context.worksheet(path[0]);
  const { sheetData } = worksheet;
  const left = new CellStore();
  let isChanged = false;
  const empty = (row: number, col: number) => {
    isChanged ||= !sheetData.isFormatOnlyAt(row, col);
    const style = sheetData.styleAt(row, col) ?? 0;
    if (style !== inheritedStyleAt(worksheet, row, col)) left.setStyle(row, col, style);
  };
  sheetData.walk(rangeOf(path), empty, { byColumns: true });
  return { left, isChanged };
}

/**
 * Makes way for other contents in a range. An array with a fixed range can only be overwritten as a whole. One that
 * spills draws back into its root, so that calculation sees what blocks it and no value stays behind without its
 * formula.
 */
export function releaseArrays(context: InstructionContext, path: RangePath): Result<undefined, "part-of-array"> {
  if (splitsArray(context.model, path)) return refuse("part-of-array");
  const [sheet] = path;
  for (const { root, range } of arraysIn(context.model, path)) {
    if (containsRange(rangeOf(path), range)) continue;
    const cell = context.worksheet(sheet).sheetData.cell(root[0], root[1])!;
    emptyCells(context, [sheet, ...range]);
    const cells = new CellStore();
    cells.setCell(root[0], root[1], { ...cell, f: { ...cell.f!, ref: toA1Text(root) } });
    writeCells(context, sheet, cells);
  }
  return ok();
}
