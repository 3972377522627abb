// @vitest-environment happy-dom
import { SheetOp } from "@zorvy/instructions";
import { fromA1Text, fromSqref, toA1Text } from "@zorvy/ranges";
import {
  clearContents,
  freezePanes,
  hiddenSpans,
  type InstructionContext,
  insertRows,
  setColumnWidth,
  writeCellText,
} from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { setLinesVisibility } from "../view/setLinesVisibility.ts";
import { fitsEmptyCells } from "./fitsEmptyCells.ts";
import { selectionStore } from "./SelectionStore.ts";
import { selectionFeature } from "./selectionFeature.ts";

/** B2:E4 is filled except for D3, B5:C6 is merged, and row 8 and column G are hidden. J9 is a separate value. */
const SHEET = `<cols><col min="7" max="7" hidden="1" width="9"/></cols><sheetData>
  ${[2, 3, 4].map((row) => `<row r="${row}">${[..."BCDE"].map((column) => (column + row === "D3" ? "" : `<c r="${column}${row}"><v>1</v></c>`)).join("")}</row>`).join("")}
  <row r="8" hidden="1"/><row r="9"><c r="J9"><v>1</v></c></row></sheetData>
  <mergeCells><mergeCell ref="B5:C6"/></mergeCells>`;

// The stores are shared by the whole module, so a new workbook is opened before each test and
// `service` is destroyed after it. Otherwise a selection, scroll position or hidden row would
// carry over into the next case.
beforeEach(() => openInPage({ sheets: { A: SHEET } }, { width: 800, height: 619 }));
afterEach(() => service.destroy());

/**
 * Looks the action up by its name, as a shortcut would run it. A name that doesn't exist throws
 * here, so a misspelled one in a table can't pass as an action that does nothing.
 */
const run = (name: string) =>
  selectionFeature(formulaBarStore)
    .actions!.find((action) => action.name === name)!
    .run(undefined, "Shortcut");

/** Returns the selected ranges. The active cell comes first, unless it is the first selected cell. */
function shown(): string {
  const { selections, current } = selectionStore;
  const [row, column] = current.activeCell;
  const ranges = selections.map(toA1Text).join(" ");
  // With C3 active in B2:E4 the result is "C3 B2:E4", but with C3 active in C3:D4 it is just
  // "C3:D4", because that text already begins with the active cell.
  return ranges.startsWith(toA1Text([row, column, row, column]))
    ? ranges
    : `${toA1Text([row, column, row, column])} ${ranges}`;
}

// Some rows depend on state between the keys. Two moves down from C4 go through the merged B5:C6
// as C5, so they end at C7 and not B7. Two moves right from D2 remember row 3, column D, so
// leaving F2 downward leads to D3; a move up in between drops that, and E1 leads to E2. The first
// Enter only begins an edit, and the second one moves. Extending B4 down takes in all of B5:C6, so
// going back up leaves B4:C4.
it.each([
  ["A1", "MoveCursorUp", "A1"],
  ["F2", "MoveCursorRight", "H2"],
  ["A7", "MoveCursorDown", "A9"],
  ["C4", "MoveCursorDown MoveCursorDown", "C7"],
  ["D6", "MoveCursorLeft MoveCursorLeft", "A6"],
  ["B2", "SetSelectionRight SetSelectionRight", "XFD2"],
  ["C3", "SetSelectionRight", "E3"],
  ["A9", "SetSelectionRight SetSelectionLeft", "A9"],
  ["B2", "SetSelectionBottom SetSelectionBottom", "B1048576"],
  ["H8", "Home End", "J8"],
  ["C3", "SetSelectionRightBottom", "J9"],
  ["C3", "ChangeSelectionRight ChangeSelectionDown", "C3:D4"],
  ["C4", "ChangeSelectionDown", "C4 B4:C6"],
  ["B4", "ChangeSelectionDown ChangeSelectionUp", "B4:C4"],
  ["C3", "ExtendSelectionBottom ExtendSelectionTop", "C3 C2:C3"],
  ["C3", "ChangeSelectionRight ExtendSelectionLeftTop", "C3 A1:D3"],
  ["D2", "Enter", "D2"],
  ["D2", "Enter Enter", "D3"],
  ["B5", "ReverseEnter ReverseEnter", "B4"],
  ["D2", "MoveCursorRightInSelection MoveCursorRightInSelection Enter Enter", "D3"],
  ["D2", "MoveCursorRightInSelection MoveCursorUp Enter Enter", "E2"],
  ["C3", "SelectAllCells", "C3 B2:E4"],
  ["C3", "SelectAllCells SelectAllCells", "C3 1:1048576"],
  ["C3", "SelectColumnsBySelection ChangeSelectionRight", "C3 C:D"],
])("from %s, %s selects %s", (from, names, result) => {
  const [row, column] = fromA1Text(from)!;
  selectionStore.selectCell([row, column]);
  // The actions share one selection and run in the order given, so whatever one leaves behind
  // counts for the next.
  for (const name of names.split(" ")) run(name);
  expect(shown()).toBe(result);
});

it("extending one of several ranges by a jump deselects the others", () => {
  selectionStore.updateSelections({ ranges: fromSqref("A1 C2:D2"), active: 1, activeCell: [1, 2] });
  // A step changes only the active range, so A1 stays selected. The jump below rewrites the
  // selection, and looks for the edge in column C of the active cell, where the data ends at row
  // 4.
  run("ChangeSelectionRight");
  expect(shown()).toBe("C2 A1 C2:E2");
  run("ExtendSelectionBottom");
  expect(shown()).toBe("C2:E4");
});

// The first text fills A1, B1 and A2, since Enter returns to the column where the row began. The
// second reaches B2, which has data. A leading Enter opens the cell itself, so "5" would land in
// the filled D2. From J7, Enter skips the hidden row 8 and arrives at the filled J9.
it.each([
  ["A1", "5\t6\n7\n", true],
  ["A1", "5\n6\t7", false],
  ["D2", "\n5", false],
  ["A1", "\n5\n6", true],
  ["A1", "\n5\n\t7", false],
  ["J7", "5\n6", false],
])("from %s, detects whether the text %j fills only empty cells: %s", (from, text, expected) => {
  const [row, column] = fromA1Text(from)!;
  selectionStore.selectCell([row, column]);
  expect(fitsEmptyCells(text)).toBe(expected);
});

it("scrolls back to the start of a sheet whose first cells are frozen", () => {
  commandManager.change({}, (context) => freezePanes(context, 0, { numFrozenRows: 1, numFrozenColumns: 1 }));
  const scrollAfter = (name: string) => {
    // Scrolls far away before each action, or one that doesn't scroll at all would pass too.
    scrollStore.scrollTo({ x: 3000, y: 3000 });
    run(name);
    return scrollStore.currentScroll;
  };
  expect(scrollAfter("SetSelectionLeftTop")).toEqual({ x: 0, y: 0 });
  expect(scrollAfter("ExtendSelectionLeftTop")).toEqual({ x: 0, y: 0 });
  // Home stays in its row, so it resets only the horizontal position.
  expect(scrollAfter("Home")).toEqual({ x: 0, y: 3000 });
});

it("cycles through the cells of all selected ranges, and skips merged cells", () => {
  selectionStore.updateSelections({
    ranges: [fromA1Text("B4:C6")!, fromA1Text("F1:H1")!],
    active: 0,
    activeCell: [3, 1],
  });
  const way: string[] = [];
  for (let step = 0; step < 6; step++) {
    run("MoveCursorRightInSelection");
    const [row, column] = selectionStore.current.activeCell;
    way.push(toA1Text([row, column, row, column]));
  }
  // B5 stands for the whole merged range, so C5, B6 and C6 are passed over, as is G1 in the hidden
  // column. After H1 the way begins again at B4.
  expect(way.join(" ")).toBe("C4 B5 F1 H1 B4 C4");
  for (let step = 0; step < 3; step++) run("ReverseEnter");
  // Going back from C4 leads to B5, then B4, and then past the start of the first range to the end
  // of the last one, which has index 1.
  expect(selectionStore.current.active).toBe(1);
});

it("shows the cells that undo and redo change, also on another sheet or far away", async () => {
  commandManager.load(await openWorkbook({ sheets: { A: SHEET, Other: SHEET } }));
  // Each entry has the sheet, the cells that must be selected after undo or redo, and the edit.
  // Indexes count from 0, so row 899 and column 2 are C900.
  const edits: [number, string, (context: InstructionContext) => unknown][] = [
    [0, "C900", (context) => writeCellText(context, [0, 899, 2], "45")],
    [1, "B2:D3", (context) => clearContents(context, [[1, 1, 1, 2, 3]])],
    [0, "3:4", (context) => insertRows(context, 0, 2, 3)],
    [0, "F:F", (context) => setColumnWidth(context, 0, [5, 5], 30)],
  ];
  for (const [, , edit] of edits) commandManager.change({}, edit);
  const places = edits.map(([sheet, place]) => [sheet, place]);
  const seen = (direction: "undo" | "redo") => {
    // Switches to the other of the two sheets and selects A401 first, so that neither the sheet
    // nor the selection can be right by chance.
    sheetsStore.setActiveSheetByIndex(1 - sheetsStore.activeSheetIndex);
    selectionStore.selectCell([400, 0]);
    commandManager[direction]();
    const [row, column] = selectionStore.current.activeCell;
    expect(panesStore.getPaneByPath([row, column])).toBeDefined();
    return [sheetsStore.activeSheetIndex, toA1Text(selectionStore.selection)];
  };
  // Undo takes the last edit first, hence the reversed order. It has to run through all four
  // before redo has anything to repeat.
  expect(edits.map(() => seen("undo"))).toEqual(places.toReversed());
  expect(edits.map(() => seen("redo"))).toEqual(places);
});

it("stays on its sheet when undo only restores adjusted formulas on another one, because another user has replaced the rest of the edit", async () => {
  commandManager.load(await openWorkbook({ sheets: { A: SHEET, Other: SHEET } }));
  const rows = [{ r: 1, c: [{ r: "A1", f: { v_: "SUM(A!B2:B5)" } }] }];
  // `changedCells` leaves out steps with `sideEffect`, and there is no other step here, so there
  // are no cells to go to on the second sheet.
  commandManager.applyInstructions([
    { t: SheetOp.UpdateCells, path: [1, 0, 0, 0, 0], rows, sparse: true, sideEffect: true },
  ]);
  sheetsStore.setActiveSheetByIndex(0);
  selectionStore.selectCell([3, 3]);
  commandManager.undo();
  expect([sheetsStore.activeSheetIndex, toA1Text(selectionStore.selection)]).toEqual([0, "D4"]);
});

it("hiding selected rows hides exactly these, and keeps them selected, so that they can be shown again", async () => {
  selectionStore.updateSelections({ ranges: fromSqref("5:5 10:10"), active: 1, activeCell: [9, 0] });
  setLinesVisibility("rows", true);
  // Lets waiting microtasks run, so that a selection change that comes only after the edit would
  // be noticed below.
  await Promise.resolve();
  expect(hiddenSpans(sheetsStore.worksheet!, "rows")).toEqual([
    [4, 4],
    [7, 7],
    [9, 9],
  ]);
  expect(selectionStore.selections.map(toA1Text)).toEqual(["5:5", "10:10"]);
  setLinesVisibility("rows", false);
  // Row 8 was hidden from the start and isn't selected, so showing rows 5 and 10 again must leave
  // it hidden.
  expect(hiddenSpans(sheetsStore.worksheet!, "rows")).toEqual([[7, 7]]);
});

it("typing after hiding a row changes no cell until the row is shown again", () => {
  // This is D3, the empty cell among the filled ones. It stays the active cell while its row is
  // hidden, which is why editing has to be refused and, after undo, begins in the same cell.
  selectionStore.selectCell([2, 3]);
  setLinesVisibility("rows", true);
  expect(formulaBarStore.setEditMode("textComponent", { isProxy: true })).toBe(false);
  commandManager.undo();
  expect(formulaBarStore.setEditMode("textComponent", { isProxy: true })).toBe(true);
  expect(formulaBarStore.currentCell).toEqual([0, 2, 3]);
});
