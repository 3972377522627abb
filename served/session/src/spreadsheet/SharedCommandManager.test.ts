import { appStore } from "@zorvy/editor-shared";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import { commandManager } from "@zorvy/spreadsheet-editor/shared";
import { column, openInPage, put, walk } from "@zorvy/spreadsheet-editor/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { SharedCommandManager } from "./SharedCommandManager.ts";
import { shareWorkbook } from "./shareWorkbook.ts";

beforeEach(() => {
  shareWorkbook();
  return openInPage({ sheets: { A: "<sheetData/>" } });
});
afterEach(() => service.destroy());

const receive = (...bundle: readonly EditInstruction[]) => commandManager.as(SharedCommandManager).receive({ bundle });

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
