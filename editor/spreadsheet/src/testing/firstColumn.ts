import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { commandManager } from "../editing/CommandManager.ts";

/** Returns an instruction that writes a number into the first column. */
export const putNumber = (row: number, value: number): EditInstruction => ({
  t: SheetOp.UpdateCells,
  path: [0, row, 0, row, 0],
  rows: [{ r: row + 1, c: [{ r: `A${row + 1}`, v: { v_: `${value}` } }] }],
});

/** Returns the first four values of the first column, with a dot for an empty cell. */
export const firstColumn = () => {
  const cells = commandManager.model.worksheet[0]!.sheetData;
  return [0, 1, 2, 3].map((row) => cells.cell(row, 0)?.v?.v_ ?? ".").join("");
};

/** Returns the first column after each possible undo or redo step. */
export function firstColumnAfterEachStep(direction: "undo" | "redo"): string[] {
  const columns: string[] = [];
  while (direction === "undo" ? commandManager.canUndo : commandManager.canRedo) {
    commandManager[direction]();
    columns.push(firstColumn());
  }
  return columns;
}
