// @vitest-environment happy-dom
import { modalStore } from "@zorvy/design-system/core";
import { type Action, AppLoadingState, appStore, contextMenuStore, documentFocus } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { fromA1Text, fromSqref, toA1Text } from "@zorvy/ranges";
import { buildClipboardRange, hasLockedCell, setCellsLocked, setSheetProtection } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import type { ReactElement } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { clipboardFeature } from "../clipboard/clipboardFeature.ts";
import { PasteTarget } from "../clipboard/paste/PasteTarget.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { activeCellStyleStore } from "../formatting/ActiveCellStyleStore.ts";
import { formattingFeature } from "../formatting/formattingFeature.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sortingFeature } from "../sorting/sortingFeature.ts";
import { setLinesVisibility } from "../view/setLinesVisibility.ts";
import { viewFeature } from "../view/viewFeature.ts";
import { cellsFeature } from "./cellsFeature.ts";

/**
 * Column A holds 1, 2, 3 and column B holds 10, 20, 30, so a result string shows which cells moved
 * where.
 */
const rows = [1, 2, 3].map(
  (row) => `<row r="${row}"><c r="A${row}"><v>${row}</v></c><c r="B${row}"><v>${row}0</v></c></row>`,
);

/**
 * Loads a fresh one-sheet workbook. The XML in `after` goes behind the sheet data, where merged
 * ranges, filters and protection belong.
 */
async function open(after = ""): Promise<void> {
  // Cells without a style use format 0, which is locked by default. Format 1 is the unlocked one,
  // and a test picks it with style="1".
  const styles = `<cellXfs><xf/><xf applyProtection="1"><protection locked="0"/></xf></cellXfs>`;
  commandManager.load(await openWorkbook({ sheets: { A: `<sheetData>${rows.join("")}</sheetData>${after}` }, styles }));
  appStore.appLoadingState = AppLoadingState.Complete;
}

beforeEach(() => {
  service.override(fontRuler, FileRuler);
  return open();
});
afterEach(() => service.destroy());

/**
 * Runs the action without asking isEnabled, so tests can also see how a change itself is refused.
 * An unknown name throws.
 */
const run = (name: string) =>
  [...cellsFeature.actions!, ...formattingFeature.actions!]
    .find((action) => action.name === name)!
    .run(undefined, "Menu");
/**
 * Reads the first six rows of column A as one string, with a dot for each empty cell: "13...."
 * means that 2 is gone and 3 moved up.
 */
const column = () => {
  const { sheetData } = commandManager.model.worksheet[0]!;
  return [0, 1, 2, 3, 4, 5].map((row) => sheetData.cell(row, 0)?.v?.v_ ?? ".").join("");
};

// With "3:3 1:1" selected, a row is inserted above row 3 first and above row 1 second. That gives
// an empty row, 1, 2, an empty row, 3, and the selection ends on the new rows 4 and 1, still in
// the order of selecting. Adjacent ranges count separately: "1:1 2:2" gets one new row below each,
// not two below both.
it.each([
  ["A2", "AddRowsUp", "1.23..", "A2"],
  ["A2:A3", "AddRowsDown", "123...", "A4:A5"],
  ["A1:A2", "DeleteRow", "3.....", "A1:A2"],
  ["A:A", "AddColumnsLeft", "......", "A:A"],
  ["A2", "DeleteCellsUp", "13....", "A2"],
  ["A1:A2", "InsertCellsDown", "..123.", "A1:A2"],
  ["A2:B9", "DeleteContent", "1.....", "A2:B9"],
  ["1:1 3:3", "DeleteSelectedRowOrColumn", "2.....", "1:1 3:3"],
  ["A3 B1 A1", "DeleteRow", "2.....", "A3 B1 A1"],
  ["C:C A:A", "DeleteSelectedRowOrColumn", "102030...", "C:C A:A"],
  ["3:3 1:1", "AddRowOrColumn", ".12.3.", "4:4 1:1"],
  ["1:1 2:2", "AddRowsDown", "1.2.3.", "2:2 4:4"],
  ["A1 A3", "DeleteCellsUp", "2.....", "A1 A3"],
  ["A1 A3", "InsertCellsDown", ".12.3.", "A1 A4"],
])("with %s selected, %s is one undo step, and the selection moves with the cells", (from, name, values, selection) => {
  const { model } = commandManager;
  const ranges = fromSqref(from);
  // Whole rows and columns have -1 in place of the open coordinates, so the active cell is clamped
  // to 0 below.
  const [row, col] = ranges.at(-1)!;
  selectionStore.updateSelections({
    ranges,
    active: ranges.length - 1,
    activeCell: [Math.max(row, 0), Math.max(col, 0)],
  });
  run(name);
  expect([column(), selectionStore.selections.map(toA1Text).join(" ")]).toEqual([values, selection]);
  commandManager.undo();
  // The model from before the command must be back after a single undo. A command that made one
  // step per range would fail here.
  expect(commandManager.model.worksheet[0]!.sheetData.equals(model.worksheet[0]!.sheetData)).toBe(true);
});

it.each(["AddRowsUp", "AddColumnsLeft", "InsertCellsDown", "InsertCellsRight"])(
  "%s copies the formatting of the cells at the insertion point to the new cells",
  (name) => {
    // FontLarger takes B2 to size 11 first. The active cell lies on a new cell after the
    // insertion, so reading 11 there shows that the format was copied.
    selectionStore.updateSelection(fromA1Text("B2")!, { activeCell: [1, 1] });
    run("FontLarger");
    run(name);
    expect(activeCellStyleStore.font.size).toBe(11);
  },
);

it("deletes selected rows with a key, and opens a menu of choices for single cells", () => {
  documentFocus.input = document.createElement("textarea");
  // Returns column A together with the names in the opened menu, or undefined if there is no menu.
  // Separators are plain strings without a name and drop out.
  const press = (range: string) => {
    const [row, col] = fromA1Text(range)!;
    selectionStore.updateSelection(fromA1Text(range)!, { activeCell: [Math.max(row, 0), Math.max(col, 0)] });
    run("DeleteSelectedRowOrColumn");
    const [, wanted] = contextMenuStore.opened?.groups ?? [];
    return [column(), (wanted?.entries as (() => readonly Action[]) | undefined)?.().flatMap(({ name }) => name ?? [])];
  };
  // Both presses work on the same sheet, so the second starts without row 2. It only opens the
  // menu, which is why the values stay "13....".
  expect(press("2:2")).toEqual(["13....", undefined]);
  expect(press("A1:B1")).toEqual(["13....", ["DeleteRow", "DeleteColumn", "DeleteCellsUp", "DeleteCellsLeft"]]);
});

it.each([
  ["2:2", "AddRowsUp"],
  ["B:B", "AddColumnsLeft"],
  ["B2", ""],
])("with %s selected, the Insert menu shows shortcuts only for these commands: %s", (range, name) => {
  selectionStore.updateSelection(fromA1Text(range)!, { activeCell: [1, 1] });
  // The entries are a function because the shortcuts depend on the selection at the time of the
  // call.
  const entries = cellsFeature.menus!.insert![0]!.entries as () => readonly Action[];
  expect(entries().flatMap((entry) => (entry.keys?.length ? entry.name : []))).toEqual(name ? [name] : []);
});

// Lines can't be deleted or hidden when the selection spans all of them, and nothing can be
// inserted after the last one: row 1048576 or column XFD.
it.each([
  [
    "A:XFD",
    "AddRowsUp AddRowsDown AddColumnsLeft AddColumnsRight DeleteRow DeleteColumn DeleteSelectedRowOrColumn HideRows HideColumns",
  ],
  ["A1:XFD2", "AddColumnsLeft AddColumnsRight DeleteColumn HideColumns"],
  ["A1048575:B1048576", "AddRowsDown"],
  ["XFD3", "AddColumnsRight"],
])("with %s selected, all commands but %s are enabled", (range, names) => {
  selectionStore.updateSelection(fromA1Text(range)!, { activeCell: [0, 0] });
  // The anchors in Row$ and Column$ let DeleteRow and DeleteColumn through but keep out
  // AddRowOrColumn, which would otherwise be missing from the expected names.
  const shifts = [...cellsFeature.actions!, ...viewFeature.actions!].filter(({ name }) =>
    /^(Add|Delete|Hide)(Rows|Columns|Row$|Column$|Selected)/.test(name),
  );
  expect(shifts.flatMap(({ name, isEnabled }) => (isEnabled!() ? [] : name)).sort()).toEqual(names.split(" ").sort());
});

it("changes the font size to the next larger or smaller usual size", () => {
  const sizes = ["FontLarger", "FontLarger", "FontSmaller"].map((name) => {
    run(name);
    return activeCellStyleStore.font.size;
  });
  expect(sizes).toEqual([11, 12, 11]);
});

it("asks for confirmation before shifting cells splits merged ranges, and refuses a shift that would tear filtered rows apart", async () => {
  // Inserting at A1 moves column A only. That would split A2:B3, which reaches into column B, but
  // leaves D1:D2 alone.
  await open('<mergeCells><mergeCell ref="A2:B3"/><mergeCell ref="D1:D2"/></mergeCells>');
  const merges = () => commandManager.model.worksheet[0]!.mergeCells.mergeCell.map(({ ref }) => ref).join();
  selectionStore.updateSelection(fromA1Text("A1")!, { activeCell: [0, 0] });
  run("InsertCellsDown");
  await vi.waitFor(() => expect(modalStore.shown).toBeDefined());
  // Nothing may change until the question is answered. Submitting then moves the cells and
  // dissolves only the split range.
  expect([column(), merges()]).toEqual(["123...", "A2:B3,D1:D2"]);
  const { props } = modalStore.shown!.content as ReactElement<{ onSubmit(): void }>;
  props.onSubmit();
  expect([column(), merges()]).toEqual([".123..", "D1:D2"]);

  const condition = '<filterColumn colId="0"><filters blank="1"/></filterColumn>';
  // Only the row element has r="2", as its cells have r="A2" and r="B2". Row 2 is thus stored as
  // hidden by the filter.
  const filtered = rows.join("").replace('r="2"', 'r="2" hidden="1"');
  commandManager.load(
    await openWorkbook({
      sheets: {
        A: `<sheetData>${filtered}</sheetData><autoFilter ref="A1:B3">${condition}</autoFilter>
        <mergeCells><mergeCell ref="A3:B3"/></mergeCells>`,
      },
    }),
  );
  const onRefusal = vi.fn();
  commandManager.emitter.on("refusal", onRefusal);
  run("InsertCellsDown");
  // The shift would split the merged range A3:B3 too, yet the refusal comes at once and the sheet
  // stays as it was.
  expect([column(), onRefusal.mock.calls]).toEqual(["123...", [["tears-filter"]]]);
  // Row 2 is hidden, so three selected rows count as two.
  selectionStore.updateSelection(fromA1Text("A1:A3")!, { activeCell: [0, 0] });
  const labelOf = (name: string) =>
    (cellsFeature.actions!.find((action) => action.name === name)!.label as () => string)();
  expect(["DeleteRow", "AddRowsUp"].map(labelOf)).toEqual(["Удалить 2 строки", "Вставить 2 строки выше"]);
  const inserted = ["AddRowsUp", "AddRowsDown"].map((name) => {
    selectionStore.updateSelection(fromA1Text("A1:A3")!, { activeCell: [2, 0] });
    run(name);
    const answer = [column(), toA1Text(selectionStore.selection)];
    // Restores the sheet, so that both commands start from the same rows.
    commandManager.undo();
    return answer;
  });
  expect(inserted).toEqual([
    ["..123.", "A1:B2"],
    ["123...", "A4:B5"],
  ]);
  // Whole rows move together and keep the filtered rows intact, so this works where
  // InsertCellsDown was refused.
  selectionStore.updateSelection(fromA1Text("A1")!, { activeCell: [0, 0] });
  run("AddRowsUp");
  expect(column()).toBe(".123..");
});

it("leaves the locked cells of a protected sheet unchanged, and shows why", async () => {
  await open(`<sheetProtection sheet="1"/>`);
  const { model } = commandManager;
  const onRefusal = vi.fn();
  commandManager.emitter.on("refusal", onRefusal);
  for (const name of ["DeleteContent", "FontBold", "AddRowsUp"]) run(name);
  // Compares identity: a refused command must not even produce an equal copy of the model.
  expect(commandManager.model).toBe(model);
  expect(onRefusal.mock.calls).toEqual([["locked-cells"], ["locked-cells"], ["locked-cells"]]);
});

/**
 * Puts the index of the first sheet in front of the range, which makes it a path.
 */
const at = (text: string) => [0, ...fromA1Text(text)!] as const;
/**
 * Builds the clipboard range within the paste itself. For a cut, the source path is passed along
 * as well.
 */
const paste = (cell: string, isCut: boolean) =>
  new PasteTarget().paste((context, to) => buildClipboardRange(context, at(cell), to, { cut: isCut }), {
    ...(isCut && { cut: at(cell) }),
  });

// The changes are functions because they must run after the workbook is loaded and protected. In
// the last case, columns D and E are deleted and the locked F and G move into their place, so
// D1:E1 ends up locked.
it.each([
  ["the formats are cleared", "A1:B2", () => run("ClearCellsFormat"), "A1:B2", false],
  ["a locked cell is pasted", "A1:B2", () => paste("A3", false), "A1:B2", false],
  ["one is cut", "B1", () => paste("A1", true), "A1:B1", false],
  ["locked columns take their place", "D:E", () => run("DeleteColumn"), "D1:E1", true],
])(
  "the unlocked cells of a protected sheet stay unlocked, also when %s",
  async (_, selected, change, range, isLocked) => {
    commandManager.change({}, (context) => {
      setCellsLocked(context, [at("A1:B2"), at("D:E")], false);
      setSheetProtection(context, 0, { sheet: true });
    });
    const { model } = commandManager;
    selectionStore.updateSelection(fromA1Text(selected)!);
    await change();
    // Without this, a refused command would pass the cases that expect unlocked cells.
    expect(commandManager.model).not.toBe(model);
    expect(hasLockedCell(commandManager.model, at(range))).toBe(isLocked);
  },
);

it("disables commands that would change locked cells, but not copying", async () => {
  // An action without isEnabled counts as enabled.
  const offered = () =>
    [cellsFeature, clipboardFeature, sortingFeature, formattingFeature]
      .flatMap(({ actions = [] }) => actions)
      .filter(({ name, isEnabled }) => OFFERED.includes(name) && (isEnabled?.() ?? true))
      .map(({ name }) => name);
  const OFFERED = ["DeleteContent", "AddRowsUp", "DeleteCellsUp", "DeleteSelectedRowOrColumn", "Cut", "Copy", "Paste"];
  OFFERED.push("SortAsc", "MergeCells");
  selectionStore.updateSelection(fromA1Text("A1:B2")!);
  expect(offered()).toHaveLength(OFFERED.length);
  // Columns 4 and 5 are D and E, which get the unlocked format. All other cells are locked.
  await open(`<cols><col min="4" max="5" style="1"/></cols><sheetProtection sheet="1"/>`);
  selectionStore.updateSelection(fromA1Text("A1:B2")!);
  expect(offered()).toEqual(["Copy"]);
  // Unlocked cells of a protected sheet can't be moved.
  selectionStore.updateSelection(fromA1Text("D1:E2")!);
  // DeleteSelectedRowOrColumn stays enabled, because for single cells it only opens the menu of
  // choices.
  expect(OFFERED.filter((name) => !offered().includes(name))).toEqual(["DeleteCellsUp", "SortAsc"]);
});

it("disables clearing cells in a row that was just hidden", () => {
  const { isEnabled } = cellsFeature.actions!.find(({ name }) => name === "DeleteContent")!;
  selectionStore.selectCell([1, 0]);
  expect(isEnabled!()).toBe(true);
  // The selection is still on the hidden row 2 here. Selecting a cell in row 3 ends the state and
  // enables the command again.
  setLinesVisibility("rows", true);
  expect(isEnabled!()).toBe(false);
  selectionStore.selectCell([2, 0]);
  expect(isEnabled!()).toBe(true);
});
