// @vitest-environment happy-dom
import { FormattedText } from "@zorvy/grid";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import {
  cellText,
  fromA1Text,
  limitRangeToGrid,
  markWholeRowsAndColumns,
  rangeOf,
  ShiftAxis,
  toA1Text,
} from "@zorvy/ranges";
import { getCellEditText } from "@zorvy/sheet-operations";
import { runInAction, service } from "@zorvy/signals";
import {
  collaboratorsStore,
  commandManager,
  formulaBarStore,
  scrollStore,
  selectionStore,
  sheetsStore,
} from "@zorvy/spreadsheet-editor/shared";
import { gridDataStore, moveCursor, moveCursorInSelection, openInPage } from "@zorvy/spreadsheet-editor/testing";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { SharedCommandManager } from "../SharedCommandManager.ts";
import { shareWorkbook } from "../shareWorkbook.ts";
import { SharedFormulaBarStore } from "./SharedFormulaBarStore.ts";

// Most tests start from B5, whose formula refers to B1, so that both a move of the cell and an
// adjusted reference show up in the edited text.
beforeEach(async () => {
  shareWorkbook();
  const sheet = `<sheetData><row r="5"><c r="B5"><f>B1</f></c></row></sheetData>`;
  await openInPage({ sheets: { A: sheet, B: "" } }, { width: 800, height: 400 });
  // In an action, as in the editor, so that reactions run at the end.
  runInAction(() => service.instantiate(formulaBarStore));
});
afterEach(() => service.destroy());

const receive = (...bundle: readonly EditInstruction[]) => commandManager.as(SharedCommandManager).receive({ bundle });

/**
 * The axis follows from the notation: a range with digits, such as "2:3", shifts cells down or up,
 * and one with letters alone, such as "A:A", shifts them sideways. Cells such as "A3" therefore
 * can't be shifted sideways with this helper.
 */
const shift = (t: typeof SheetOp.InsertCells | typeof SheetOp.DeleteCells, range: string): EditInstruction => ({
  t,
  path: [0, ...fromA1Text(range)!],
  md: /\d/.test(range) ? ShiftAxis.Y : ShiftAxis.X,
});
/**
 * A cut takes two steps: the first empties the source, the second fills the target and names both
 * in `cutOptions`, which ties them together. The source is on the first sheet in any case, and
 * `sheet` sets only the target.
 */
const cut = (from: string, to: string, sheet = 0): EditInstruction[] => {
  const [srcPath, dstPath] = [[0, ...fromA1Text(from)!] as const, [sheet, ...fromA1Text(to)!] as const];
  return [
    { t: SheetOp.UpdateCells, path: srcPath, rows: [] },
    { t: SheetOp.UpdateCells, path: dstPath, rows: [], cutOptions: { srcPath, dstPath } },
  ];
};
/** Swaps rows 2 and 5. */
const sort: EditInstruction = {
  t: SheetOp.UpdateCells,
  path: [0, ...fromA1Text("A2:C6")!],
  rows: [],
  movedRows: [
    [1, 4],
    [4, 1],
  ],
};
/**
 * Sums up the state in one string: the selection, then the edited cell with its text, or "-" if
 * nothing is being edited. "B7 B7 =B1+ new" means that B7 is selected and edited, and that its
 * text counts as changed by the user. The sheet name appears only if it isn't A.
 */
const describe = () => {
  const [sheet, row, col] = formulaBarStore.currentCell;
  const { textInput, isEditing, isTextChanged } = formulaBarStore;
  const { name } = sheetsStore.sheets[sheet]!;
  const place = `${name === "A" ? "" : `${name}!`}${cellText(row, col)}`;
  return `${toA1Text(selectionStore.selection)} ${isEditing ? `${place} ${textInput}${isTextChanged ? " new" : ""}` : "-"}`;
};

const hideRows = (range: string): EditInstruction => ({
  t: SheetOp.UpdateRows,
  path: [0, ...fromA1Text(range)!],
  props: [["hidden", true]],
});
const showRows = (range: string) => ({ ...hideRows(range), props: [["hidden", null]] }) as EditInstruction;
const merge = (ref: string): EditInstruction => ({
  t: SheetOp.InsertElement,
  path: ["worksheet", 0, "mergeCells", "mergeCell", 0],
  content: { ref },
});
const hideSheet: EditInstruction = {
  t: SheetOp.UpdateElement,
  path: ["workbook", "sheets", "sheet", 0],
  prop: "state",
  v: "hidden",
};

// An empty text means that the user has only opened the cell, so its own formula is shown and
// isn't marked as new. Whatever follows "-" is the text reported as lost, which is why "B5 - "
// ends with a space: an empty text was reported. Merging A5:B6 ends the edit because B5 is
// swallowed by A5, whereas in B5:C6 it is the top left cell and lives on.
it.each<[string, EditInstruction | EditInstruction[], string]>([
  ["=B1+", shift(SheetOp.InsertCells, "2:3"), "B7 B7 =B1+ new"],
  ["=B1+SUM(A4:A5)", shift(SheetOp.InsertCells, "1:1"), "B6 B6 =B2+SUM(A5:A6) new"],
  ["", shift(SheetOp.InsertCells, "1:1"), "B6 B6 =B2"],
  ["word", shift(SheetOp.InsertCells, "A:A"), "C5 C5 word new"],
  ["word", shift(SheetOp.DeleteCells, "5:5"), "B5 - word"],
  ["", shift(SheetOp.DeleteCells, "5:5"), "B5 - "],
  ["word", { t: SheetOp.AddWorksheet, path: [0], name: "C" }, "B5 B5 word new"],
  ["word", { t: SheetOp.DeleteWorksheet, path: [0] }, "A1 - word"],
  ["word", hideSheet, "A1 - word"],
  ["word", merge("A5:B6"), "A5:B6 - word"],
  ["word", merge("B5:C6"), "B5:C6 B5 word new"],
  ["word", hideRows("5:5"), "B5 B5 word new"],
  ["word", sort, "B2 B2 word new"],
  ["=B5+B1", cut("A5:B6", "D8:E9"), "E8 E8 =E8+B1 new"],
  ["word", cut("B5", "B5", 1), "B5 - word"],
])(
  "typing %j continues in the same cell, or ends if the cell is gone, after another user's edit %j",
  (typed, step, after) => {
    selectionStore.selectCell([4, 1]);
    formulaBarStore.setEditMode("textComponent");
    if (typed) formulaBarStore.setText(FormattedText.of(typed), { start: typed.length, end: typed.length });
    const lost: string[] = [];
    formulaBarStore.as(SharedFormulaBarStore).lostCell((text) => lost.push(text));
    receive(...[step].flat());
    expect([describe(), ...lost].join(" ")).toBe(after);
    // If the edit goes on, the caret must still be at the end, even if an adjusted reference has
    // changed the length of the text. The active sheet must be that of the edited cell, whose
    // index grows from 0 to 1 when a sheet is added before it.
    if (!formulaBarStore.isEditing) return;
    expect(formulaBarStore.selection.end).toBe(formulaBarStore.textInput.length);
    expect(sheetsStore.activeSheetIndex).toBe(formulaBarStore.currentCell[0]);
  },
);

// The first number is the position of the sheet, counted from 1. Deleting rows 5 and 6, which are
// exactly the selected ones, leaves the selection at the same address, and only the loss of the
// sheet removes it.
it.each<[EditInstruction, string | undefined]>([
  [shift(SheetOp.InsertCells, "1:1"), "1 B6 B6:C7"],
  [shift(SheetOp.DeleteCells, "5:6"), "1 B5 B5:C6"],
  [{ t: SheetOp.AddWorksheet, path: [0], name: "C" }, "2 B5 B5:C6"],
  [{ t: SheetOp.DeleteWorksheet, path: [0] }, undefined],
])("the selection of another user moves with its cells after the edit %j", (step, after) => {
  const path = { path: [0, 4, 1] as const, selection: [0, 4, 1, 5, 2] as const, timestamp: 0 };
  collaboratorsStore.setUsers([{ id: "2", name: "Boris", color: "#000", path }]);
  commandManager.applyInstructions([step]);
  const place = collaboratorsStore.users.get("2")!.path;
  const [sheet, row, column] = place?.path ?? [0, 0, 0];
  expect(place && `${sheet + 1} ${cellText(row, column)} ${toA1Text(rangeOf(place.selection!))}`).toBe(after);
});

// Rows 2 and 5 of A:C swap places, and the selection splits where its rows part: B2:B5 becomes B5,
// B3:B4 and B2. A5:D5 reaches beyond the sorted columns, so it can't move as a whole and shrinks
// to its active cell, now A2. D2:D5 lies outside them and stays.
it.each([
  ["B5", "B2"],
  ["A5:C5", "A2:C2"],
  ["5:5", "2:2"],
  ["B4", "B4"],
  ["A5:D5", "A2"],
  ["B2:B5", "B5 B3:B4 B2"],
  ["4:5", "4:4 2:2"],
  ["3:4", "3:4"],
  ["D2:D5", "D2:D5"],
  ["B:B", "B:B"],
])("after another user sorts rows, the selection %s becomes %s", (before, after) => {
  const range = markWholeRowsAndColumns(fromA1Text(before)!);
  // A whole row or column has no usable corner of its own, so the range is limited to the grid
  // before its first cell is made the active one.
  const [row, column] = limitRangeToGrid(range);
  selectionStore.updateSelection(range, { activeCell: [row, column] });
  scrollStore.scrollTo({ y: 60 });
  // Sorting must not scroll, even though the selected cells may have moved to other rows.
  const { currentScroll } = scrollStore;
  receive(sort);
  expect([selectionStore.selections.map(toA1Text).join(" "), scrollStore.currentScroll]).toEqual([
    after,
    currentScroll,
  ]);
});

// The active cell goes to the next visible row. The selection stays if it still contains that
// cell, as B5:B8 contains B7, and otherwise shrinks to it, as B3:B5 does when rows 3 to 6 are
// hidden.
it.each([
  ["B5", "5:6", "B7", "B7"],
  ["B5:B8", "5:6", "B7", "B5:B8"],
  ["B3:B5", "3:6", "B7", "B7"],
  ["5:5", "5:5", "A6", "A6"],
  ["B4", "5:6", "B4", "B4"],
])(
  "if %s is selected and a filter hides rows %s, the active cell becomes %s and the selection %s",
  async (before, rows, cell, after) => {
    const range = markWholeRowsAndColumns(fromA1Text(before)!);
    const [row, column] = limitRangeToGrid(range);
    // The rule is the same for edits of others and for those applied directly. Each round shows
    // the rows again at its end, so that the second one starts from the same state.
    for (const run of [receive, (step: EditInstruction) => commandManager.applyInstructions([step])]) {
      selectionStore.updateSelection(range, { activeCell: [row, column] });
      run(hideRows(rows));
      // The active cell leaves the hidden rows only after the current task, so the result can't be
      // checked at once.
      await Promise.resolve();
      expect([toA1Text(selectionStore.activeCell), toA1Text(selectionStore.selection)]).toEqual([cell, after]);
      run(showRows(rows));
    }
  },
);

// From A5:B6 to D7:E8 is two rows down and three columns to the right, so B5:B6 becomes E7:E8.
// When B6:B7 is cut, only part of the selection leaves, and it stays where it is.
it.each([
  ["B5:B6", "A5:B6", "E8 E7:E8"],
  ["6:6", "5:6", "A8 8:8"],
  ["B5:B6", "B6:B7", "B6 B5:B6"],
])("the selection %s moves along when another user cuts and pastes %s", (selected, source, after) => {
  const range = markWholeRowsAndColumns(fromA1Text(selected)!);
  // The active cell is in row 6, the second row of B5:B6, which shows that it keeps its place
  // within the selection. `Math.max` gives column 0 if the marked range has a negative left bound.
  selectionStore.updateSelection(range, { activeCell: [5, Math.max(range[1], 0)] });
  receive(...cut(source, source === "5:6" ? "7:8" : "D7:E8"));
  const { activeCell, selection } = selectionStore;
  expect(`${toA1Text(activeCell)} ${toA1Text(selection)}`).toBe(after);
});

// Inserting A2:C2 pushes only these three columns down. A5:C5 moves as a whole, but D5 would stay
// behind, so A5:D5 shrinks to its active cell, now A6. Rows inserted inside a selection split it:
// B4:C6 becomes B4:C4 and B7:C8, without the new rows.
it.each([
  ["A5:D5", "A2:C2", "A6"],
  ["A5:C5", "A2:C2", "A6:C6"],
  ["D4:E5", "A2:C2", "D4:E5"],
  ["B4:C6", "5:6", "B4:C4 B7:C8"],
  ["4:6", "6:6", "4:5 7:7"],
  ["B:C", "5:6", "B:C"],
])("if %s is selected and another user inserts %s, the selection becomes %s", (selected, inserted, after) => {
  const range = markWholeRowsAndColumns(fromA1Text(selected)!);
  const [row, column] = limitRangeToGrid(range);
  selectionStore.updateSelection(range, { activeCell: [row, column] });
  receive(shift(SheetOp.InsertCells, inserted));
  expect(selectionStore.selections.map(toA1Text).join(" ")).toBe(after);
});

// The sheet has eight rows with three filled cells each. Inserting B3:C3 moves two of the three
// cells of row 5, so the selected row follows them to row 6, while A3 moves just one and the
// selection stays. Row 9 is empty, yet it follows if all three filled columns are shifted.
it.each([
  ["5:5", SheetOp.InsertCells, "A3:C3", ShiftAxis.Y, "6:6"],
  ["5:5", SheetOp.InsertCells, "B3:C3", ShiftAxis.Y, "6:6"],
  ["5:5", SheetOp.InsertCells, "A3", ShiftAxis.Y, "5:5"],
  ["5:5", SheetOp.DeleteCells, "A3:C3", ShiftAxis.Y, "4:4"],
  ["5:6", SheetOp.InsertCells, "A6:C6", ShiftAxis.Y, "5:5 7:7"],
  ["9:9", SheetOp.InsertCells, "A3:C3", ShiftAxis.Y, "10:10"],
  ["9:9", SheetOp.InsertCells, "F3", ShiftAxis.Y, "9:9"],
  ["B:B", SheetOp.InsertCells, "A1:A8", ShiftAxis.X, "C:C"],
  ["B:B", SheetOp.DeleteCells, "A5", ShiftAxis.X, "B:B"],
] as const)(
  "the selection %s follows most of its contents after another user's edit %s of %s along %s, and becomes %s",
  async (...args) => {
    const [selected, t, cells, md, after] = args;
    const row = `<row>${"<c><v>1</v></c>".repeat(3)}</row>`;
    commandManager.load(await openWorkbook({ sheets: { A: `<sheetData>${row.repeat(8)}</sheetData>` } }));
    const range = markWholeRowsAndColumns(fromA1Text(selected)!);
    const [top, left] = limitRangeToGrid(range);
    selectionStore.updateSelection(range, { activeCell: [top, left] });
    // The axis is passed explicitly, since `shift` would move any range with row numbers along Y.
    receive({ t, path: [0, ...fromA1Text(cells)!], md });
    expect(selectionStore.selections.map(toA1Text).join(" ")).toBe(after);
  },
);

// The selection may stay in a hidden row for as long as the user types there, and leaves it when
// the edit ends. The first round cancels the edit in row 5 and lands in B6. The second completes
// it in row 6 and goes down to B7, as row 5 is still hidden.
it("typing in a row that another user hides can be completed, and then continues in the next visible row", async () => {
  const goDown = () => formulaBarStore.completeEdit() && moveCursor("down");
  for (const [row, end, next] of [
    [4, () => formulaBarStore.cancelEdit(), "B6"],
    [5, goDown, "B7"],
  ] as const) {
    selectionStore.selectCell([row, 1]);
    formulaBarStore.setEditMode("textComponent");
    formulaBarStore.setText(FormattedText.of("word"), { start: 4, end: 4 });
    receive(hideRows(`${row + 1}:${row + 1}`));
    await Promise.resolve();
    end();
    await Promise.resolve();
    expect(describe()).toBe(`${next} -`);
  }
  // The text was completed in B6 while its row was hidden, and must have been written there all
  // the same.
  expect(getCellEditText(commandManager.model, [0, 5, 1], "en")).toBe("word");
});

it("typing continues in a row that another user has sorted, and then in the other selected cells", () => {
  selectionStore.updateSelection([4, 1, 5, 1], { activeCell: [4, 1] });
  formulaBarStore.setEditMode("textComponent");
  formulaBarStore.setText(FormattedText.of("word"), { start: 4, end: 4 });
  receive(sort);
  expect(describe()).toBe("B2 B2 word new");
  formulaBarStore.completeEdit();
  // Sorting has taken B5 to B2 but left B6 in place, so the selection now consists of separate
  // cells. Moving within it leads from B2 to B6, not to B3.
  moveCursorInSelection("down");
  expect(describe()).toBe("B6 -");
});

it("the visible cells stay in place when another user inserts rows above them", () => {
  scrollStore.scrollTo({ y: 1000 });
  // The position is read back rather than taken as 1000, so that the check holds even if the store
  // adjusts it.
  const { y } = scrollStore.currentScroll;
  receive(shift(SheetOp.InsertCells, "2:4"));
  const { rs } = gridDataStore;
  // Rows 2 to 4 are new, and the difference of the two offsets is their combined height. The view
  // has to scroll down by just that much to show the same cells.
  expect(scrollStore.currentScroll.y).toBe(y + rs.at(4) - rs.at(1));
});
