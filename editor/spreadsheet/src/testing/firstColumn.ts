import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { commandManager } from "../editing/CommandManager.ts";

/** Writes a number into the first column. */
export const put = (row: number, value: number): EditInstruction => ({
  t: SheetOp.UpdateCells,
  path: [0, row, 0, row, 0],
  rows: [{ r: row + 1, c: [{ r: `A${row + 1}`, v: { v_: `${value}` } }] }],
});

/** The top of the first column, with a dot for no cell. */
export const column = () => {
  const cells = commandManager.model.worksheet[0]!.sheetData;
  return [0, 1, 2, 3].map((row) => cells.cell(row, 0)?.v?.v_ ?? ".").join("");
};

/** What the column is after each step that can be made. */
export function walk(direction: "undo" | "redo"): string[] {
  const columns: string[] = [];
  while (direction === "undo" ? commandManager.canUndo : commandManager.canRedo) {
    commandManager[direction]();
    columns.push(column());
  }
  return columns;
}
