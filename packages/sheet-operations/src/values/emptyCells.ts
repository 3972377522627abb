import { SheetOp } from "@zorvy/instructions";
import { containsRange, type RangePath, rangeOf, toA1Text } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { CellStore, inheritedStyleAt } from "@zorvy/workbook";
import { coversPartOfArray, findArrayFormulas } from "../areas/findArrayFormulas.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { writeCells } from "../context/writeCells.ts";

/**
 * Removes the contents of cells and keeps only their styles. Cells whose style is that of their row or column are
 * removed.
 */
export function emptyCells(context: InstructionContext, path: RangePath): void {
  const { left, isChanged } = cellsWithoutContent(context, path);
  if (isChanged) context.add({ t: SheetOp.UpdateCells, path, rows: left });
}

/** Returns the cells of a range without their contents, and whether this changes any cell. */
export function cellsWithoutContent(context: InstructionContext, path: RangePath) {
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
 * Prepares a range for new contents. Refuses to overwrite a part of an array formula with a fixed range. If a part of a
 * spilled array is overwritten, all its results are removed and only the formula stays, so that the next calculation
 * finds the cells that block the array.
 */
export function clearOverwrittenArrays(
  context: InstructionContext,
  path: RangePath,
): Result<undefined, "part-of-array"> {
  if (coversPartOfArray(context.model, path)) return refuse("part-of-array");
  const [sheet] = path;
  for (const { root, range } of findArrayFormulas(context.model, path)) {
    if (containsRange(rangeOf(path), range)) continue;
    const cell = context.worksheet(sheet).sheetData.cell(root[0], root[1])!;
    emptyCells(context, [sheet, ...range]);
    const cells = new CellStore();
    cells.setCell(root[0], root[1], { ...cell, f: { ...cell.f!, ref: toA1Text(root) } });
    writeCells(context, sheet, cells);
  }
  return ok();
}
