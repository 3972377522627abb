/*
 * Checks how this user's undo history holds up when edits of others arrive in between. The tests
 * make own edits through the command manager, pass foreign bundles to receive, and compare the
 * first column as text, with a dot for each empty cell.
 */
import { appStore } from "@zorvy/editor-shared";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import { commandManager } from "@zorvy/spreadsheet-editor/shared";
import { firstColumn, firstColumnAfterEachStep, openInPage, putNumber } from "@zorvy/spreadsheet-editor/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { SharedCommandManager } from "./SharedCommandManager.ts";
import { shareWorkbook } from "./shareWorkbook.ts";

beforeEach(() => {
  shareWorkbook();
  return openInPage({ sheets: { A: "<sheetData/>" } });
});
afterEach(() => service.destroy());

const receive = (...bundle: readonly EditInstruction[]) => commandManager.as(SharedCommandManager).receive({ bundle });

// The undo leaves 1 in the first row. The other user's inserted row moves it down, and 7 goes
// above it: 71.. is the start. Redo then puts 2 into the third row instead of the second, and the
// two undos remove 2 and 1 but not 7.
it("undo and redo apply to the cells that another user has moved, and leave that user's edits alone", () => {
  commandManager.applyInstructions([putNumber(0, 1)]);
  commandManager.applyInstructions([putNumber(1, 2)]);
  commandManager.undo();
  receive({ t: SheetOp.InsertCells, path: [0, 0, -1, 0, -1], md: ShiftAxis.Y }, putNumber(0, 7));
  expect([firstColumn(), ...firstColumnAfterEachStep("redo"), ...firstColumnAfterEachStep("undo")]).toEqual([
    "71..",
    "712.",
    "71..",
    "7...",
  ]);
});

it("undo skips a step whose cells another user has overwritten", () => {
  commandManager.applyInstructions([putNumber(0, 1)]);
  commandManager.applyInstructions([putNumber(1, 2)]);
  receive(putNumber(1, 7));
  // There is only one result, as the step that wrote 2 is passed over and the same undo goes on to
  // remove 1.
  expect(firstColumnAfterEachStep("undo")).toEqual([".7.."]);
});

it("a workbook that is open for viewing receives other users' edits, but no bundle that doesn't fit it", () => {
  appStore.appMode = "View";
  expect([
    receive(putNumber(3, 4)),
    receive(putNumber(0, 1), { t: SheetOp.DeleteElement, path: ["nowhere", 0] }),
  ]).toEqual([true, false]);
  // The 1 is missing although its step would fit by itself: a bundle is applied as a whole or not
  // at all.
  expect(firstColumn()).toBe("...4");
});
