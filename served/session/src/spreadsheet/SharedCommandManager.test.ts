import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import { commandManager } from "@zorvy/spreadsheet-editor/shared";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { SharedCommandManager } from "./SharedCommandManager.ts";
import { shareWorkbook } from "./shareWorkbook.ts";

beforeEach(async () => {
  service.override(fontRuler, FileRuler);
  shareWorkbook();
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  appStore.appLoadingState = AppLoadingState.Complete;
});
afterEach(() => service.destroy());

const receive = (...bundle: readonly EditInstruction[]) => commandManager.as(SharedCommandManager).receive({ bundle });
const put = (row: number, value: number): EditInstruction => ({
  t: SheetOp.UpdateCells,
  path: [0, row, 0, row, 0],
  rows: [{ r: row + 1, c: [{ r: `A${row + 1}`, v: { v_: `${value}` } }] }],
});

/** The top of the first column, with a dot for no cell. */
const column = () => {
  const cells = commandManager.model.worksheet[0]!.sheetData;
  return [0, 1, 2, 3].map((row) => cells.cell(row, 0)?.v?.v_ ?? ".").join("");
};

/** What the column is after each step that can be made. */
function walk(direction: "undo" | "redo"): string[] {
  const columns: string[] = [];
  while (direction === "undo" ? commandManager.canUndo : commandManager.canRedo) {
    commandManager[direction]();
    columns.push(column());
  }
  return columns;
}

it("undoes and redoes where another user has moved the cells, and not what that one did", () => {
  commandManager.applyInstructions([put(0, 1)]);
  commandManager.applyInstructions([put(1, 2)]);
  commandManager.undo();
  receive({ t: SheetOp.InsertCells, path: [0, 0, -1, 0, -1], md: ShiftAxis.Y }, put(0, 7));
  expect([column(), ...walk("redo"), ...walk("undo")]).toEqual(["71..", "712.", "71..", "7..."]);
});

it("undo passes over a step of which another user has left nothing", () => {
  commandManager.applyInstructions([put(0, 1)]);
  commandManager.applyInstructions([put(1, 2)]);
  receive(put(1, 7));
  expect(walk("undo")).toEqual([".7.."]);
});

it("takes what others do to a workbook that is only viewed, but nothing that doesn't fit", () => {
  appStore.appMode = "View";
  expect([receive(put(3, 4)), receive(put(0, 1), { t: SheetOp.DeleteElement, path: ["nowhere", 0] })]).toEqual([
    true,
    false,
  ]);
  expect(column()).toBe("...4");
});
