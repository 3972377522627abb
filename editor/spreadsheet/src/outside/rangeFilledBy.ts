import type { CellPath, RangePath } from "@zorvy/ranges";
import { findArrayFormulas } from "@zorvy/sheet-operations";
import { commandManager } from "../editing/CommandManager.ts";

/** Returns the cells that the formula of a cell fills. */
export function rangeFilledBy([sheet, row, column]: CellPath): RangePath {
  const own: RangePath = [sheet, row, column, row, column];
  const array = findArrayFormulas(commandManager.model, own).find(({ root }) => root[0] === row && root[1] === column);
  return array ? [sheet, ...array.range] : own;
}
