// @vitest-environment happy-dom
import { modalStore, toastStore } from "@zorvy/design-system/core";
import { AppLoadingState, appStore, busyUser, type Choice } from "@zorvy/editor-shared";
import { SheetOp } from "@zorvy/instructions";
import { service, when } from "@zorvy/signals";
import { openWorkbook, type WorkbookFixture } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "./SheetsStore.ts";
import {
  addNewSheet,
  duplicateSheet,
  finishRenaming,
  hiddenSheets,
  hideSheet,
  moveSheetTo,
  openSheetMenuAt,
  removeSheet,
  renameSheetInTab,
  sheetEntries,
  sheetTabsState,
  toggleSheetMenu,
} from "./sheetActions.ts";

// The workbook is loaded before the services start because `SheetsStore.init` reads the active tab
// from the model. A test that loads another workbook later reaches the store through its
// `afterLoad` subscription.
beforeEach(async () => {
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>", C: "<sheetData/>" } }));
  appStore.appLoadingState = AppLoadingState.Complete;
  service.instantiate(sheetsStore, sheetTabsState);
});
afterEach(() => service.destroy());

/**
 * Goes through both steps of renaming: the first stores the sheet's id, the second reads and
 * clears it. Without the first, `finishRenaming` would find no sheet and return.
 */
const rename = (sheet: number, name: string) => {
  renameSheetInTab.run(sheet, "Menu");
  finishRenaming(name);
};

// The active sheet is in brackets. Hiding A leaves it in the list at index 0, so the nearest sheet
// that can be shown, B at index 1, becomes active. Moving A from 0 to 2 keeps it active, because
// the store follows its id.
it.each<[string, () => unknown, string]>([
  ["adding", () => addNewSheet.run(0, "Menu"), "A [Лист1] B C"],
  ["duplicating", () => duplicateSheet.run(1, "Menu"), "A B [B (2)] C"],
  ["deleting an empty sheet", () => removeSheet.run(0, "Menu"), "[B] C"],
  ["hiding", () => hideSheet.run(0, "Menu"), "A [B] C"],
  ["moving", () => moveSheetTo(0, 2), "B C [A]"],
  ["renaming", () => rename(1, "План"), "[A] План C"],
])("%s is one undo step", (_, act, after) => {
  const shown = () =>
    sheetsStore.sheets
      .map(({ name }, index) => (index === sheetsStore.activeSheetIndex ? `[${name}]` : name))
      .join(" ");
  act();
  expect(shown()).toBe(after);
  commandManager.undo();
  // The brackets are removed because the active sheet after undo depends on the case: undoing the
  // deletion makes the restored A active, while undoing the hiding stays on B.
  expect(shown().replace(/[[\]]/g, "")).toBe("A B C");
});

it("deleting the active sheet shows its neighbour, even a hidden one, which undo hides again", () => {
  hideSheet.run(0, "Menu");
  const states = () => sheetsStore.sheets.map(({ name, state }) => (state === "hidden" ? `[${name}]` : name)).join(" ");
  // Hiding A has made B active, so C is deleted as an inactive sheet and A stays hidden.
  removeSheet.run(2, "Menu");
  expect(states()).toBe("[A] B");
  commandManager.undo();
  // Undo has switched to the restored C. B must be active again, as only deleting the active sheet
  // shows a hidden neighbour.
  sheetsStore.setActiveSheetByIndex(1);
  removeSheet.run(1, "Menu");
  expect([states(), sheetsStore.activeSheetIndex]).toEqual(["A C", 0]);
  // `leaveSheet` deletes B and shows A within one change, so a single undo reverses both. B is the
  // only id that the model before undo lacked, hence index 1.
  commandManager.undo();
  expect([states(), sheetsStore.activeSheetIndex]).toEqual(["[A] B C", 1]);
});

// H and the chart sheet C are both hidden, but only H has cells. S is active after loading, as the
// nearest sheet to index 0 that can be shown.
it("lists the hidden sheets with cells in their order", async () => {
  const content = `<workbook><sheets>
    <sheet name="H" sheetId="2" state="hidden" r:id="rId1"/><sheet name="C" sheetId="1" state="hidden" r:id="chart"/>
    <sheet name="S" sheetId="3" r:id="rId2"/><sheet name="T" sheetId="4" r:id="rId3"/></sheets></workbook>`;
  const parts: WorkbookFixture["parts"] = {
    "xl/workbook.xml": { content, type: "officeDocument", from: "" },
    "xl/chartsheets/sheet1.xml": { content: "<chartsheet/>", type: "chartsheet", id: "chart" },
  };
  commandManager.load(await openWorkbook({ sheets: { H: "", S: "", T: "" }, parts }));
  expect(hiddenSheets().map(({ label }) => label)).toEqual(["H"]);
  // `false` is the place of C, which can be neither switched to nor shown from this list.
  expect(sheetEntries().map((entry) => entry && (entry as Choice).label)).toEqual(["H", false, "S", "T"]);
  // S at index 2 is active, so its deletion looks at the neighbour at index 1. That is C, which
  // has no cells and therefore stays hidden.
  removeSheet.run(2, "Menu");
  expect(sheetsStore.sheets.map(({ state }) => state)).toEqual(["hidden", "hidden", undefined]);
});

// Names are compared without regard to case, so `b` collides with B and gets a number. In `/'c'`
// the apostrophe is at the edge only once the slash is gone. `A?` becomes `A` and not `A (2)`,
// because the sheet's own name doesn't count as taken.
it.each([
  ["План", "План", undefined],
  ["A", "A", undefined],
  ["b", "b (2)", "Лист переименован"],
  ["'1/2'", "12", "Лист переименован"],
  ["/'c'", "c (2)", "Лист переименован"],
  ["A?", "A", "Имя листа не изменилось"],
  ["?", "A", "Имя листа не изменилось"],
  [" ", "A", "Имя листа не изменилось"],
])("renaming a sheet to %j results in %s and a notice", (typed, name, title) => {
  const notice = vi.spyOn(toastStore, "create");
  rename(0, typed);
  expect([sheetsStore.sheets[0]!.name, notice.mock.calls[0]?.[0].title]).toEqual([name, title]);
  // Holds for each row, also where the name stays the same, because `finishRenaming` clears the id
  // before its checks.
  expect(sheetTabsState.renamed).toBeUndefined();
  vi.restoreAllMocks();
});

it("pressing the same button again closes its menu", () => {
  const [tab, { sheetId }] = [document.createElement("button"), sheetsStore.sheets[0]!];
  const opened = [sheetId, sheetId, undefined, sheetId, undefined, undefined].map((id) => {
    toggleSheetMenu(id, tab);
    // The list of all sheets has no `sheetId`, so a closed menu and an open list differ only in
    // whether `opened` itself is set.
    return sheetTabsState.opened && (sheetTabsState.opened.sheetId === undefined ? "all" : "sheet");
  });
  expect(opened).toEqual(["sheet", undefined, "all", "sheet", "all", undefined]);
});

it("changes nothing if the structure of the workbook is locked", async () => {
  const workbook = `<workbookProtection lockStructure="1"/>`;
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" }, workbook }));
  moveSheetTo(0, 1);
  openSheetMenuAt(sheetsStore.activeSheetId, { x: 0, y: 0 });
  expect(sheetTabsState.opened).toBeUndefined();
  // `canUndo` is false because `moveSheetTo` returned before making a change.
  expect([addNewSheet.isEnabled!(), commandManager.canUndo]).toEqual([false, false]);
});

it("renames the chosen sheet, also if another user has inserted one before it in the meantime", () => {
  renameSheetInTab.run(1, "Menu");
  // Stands in for another user's edit, which is kept out of this user's undo history. It moves B
  // from index 1 to 2, so a stored index would now rename A.
  commandManager.applyInstructions([{ t: SheetOp.AddWorksheet, path: [0], name: "New" }], {
    skipAddToUndoManager: true,
  });
  finishRenaming("План");
  expect(sheetsStore.sheets.map(({ name }) => name)).toEqual(["New", "A", "План", "C"]);
});

it("closes the name field and the menu of a tab if another user deletes its sheet", () => {
  const { sheetId } = sheetsStore.sheets[1]!;
  renameSheetInTab.run(1, "Menu");
  sheetTabsState.opened = { sheetId, anchor: { x: 0, y: 0 } };
  commandManager.applyInstructions([{ t: SheetOp.AddWorksheet, path: [0], name: "New" }], {
    skipAddToUndoManager: true,
  });
  // The insertion has only moved B, whose id is still found, so the field and menu stay open.
  expect([sheetTabsState.renamed, sheetTabsState.opened?.sheetId]).toEqual([sheetId, sheetId]);
  // B is at index 2 since the insertion.
  commandManager.applyInstructions([{ t: SheetOp.DeleteWorksheet, path: [2] }], { skipAddToUndoManager: true });
  expect([sheetTabsState.renamed, sheetTabsState.opened]).toEqual([undefined, undefined]);
});

it("keeps the confirmation for deleting a sheet open during other users' edits, until one of them deletes the sheet", async () => {
  // B needs a cell with a value here, since an empty sheet is deleted without a question.
  commandManager.load(
    await openWorkbook({ sheets: { A: "<sheetData/>", B: `<sheetData><row><c><v>1</v></c></row></sheetData>` } }),
  );
  void removeSheet.run(1, "Menu");
  // The dialog doesn't open synchronously, so the edits must wait until it is shown and the editor
  // is no longer busy.
  await when(() => modalStore.showModal && !busyUser.isBusy);
  commandManager.applyInstructions([{ t: SheetOp.AddWorksheet, path: [0], name: "New" }], {
    skipAddToUndoManager: true,
  });
  expect(modalStore.showModal).toBe(true);
  // Index 2 is B after the insertion. Its id is no longer found, which makes `isGone` true and
  // closes the dialog.
  commandManager.applyInstructions([{ t: SheetOp.DeleteWorksheet, path: [2] }], { skipAddToUndoManager: true });
  expect(modalStore.showModal).toBe(false);
});
