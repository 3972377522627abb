import { containsRange, MAX_COLUMNS, MAX_ROWS, type RangePath, rangeOf } from "@zorvy/ranges";
import { VError } from "@zorvy/utils";
import { CellStore, createFromObject, InvalidValueError, type SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionRows } from "./EditInstruction.ts";

/** Returns a modifiable copy of the cells in an instruction. */
export function copyInstructionCells(rows: InstructionRows): CellStore {
  if (rows instanceof CellStore) return CellStore.fork(rows);
  const sheetData = (Array.isArray(rows) ? { row: rows } : rows) as Exclude<InstructionRows, readonly unknown[]>;
  return CellStore.fork(createFromObject("s:CT_SheetData", sheetData as never) as unknown as CellStore);
}

/** Throws an error with this message unless the path is a range of a worksheet and contains the given cells. */
export function assertRange(model: SpreadsheetModel, path: RangePath, message: string, given?: CellStore): void {
  const isSpan = (start: number, end: number, count: number) =>
    (start === -1 && end === -1) || (start >= 0 && start <= end && end < count);
  const isRange = path.length === 5 && path.every(Number.isInteger);
  const isOnSheet = isRange && isSpan(path[1], path[3], MAX_ROWS) && isSpan(path[2], path[4], MAX_COLUMNS);
  const used = given?.usedArea;
  if (!isOnSheet || (used && !containsRange(rangeOf(path), used)))
    throw new InvalidValueError(message, { additional: { path } });
  if (!model.worksheet[path[0]]) throw new VError(message, { additional: { path } });
}
