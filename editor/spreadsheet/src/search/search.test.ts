// @vitest-environment happy-dom
import { toastStore } from "@zorvy/design-system/core";
import { documentFocus, searchBarStore } from "@zorvy/editor-shared";
import { fromA1Text, rangeOf, toA1Text } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { findReplaceStore as store } from "./FindReplaceStore.ts";

/**
 * Builds the XML of a sheet. A text such as "=tea" becomes a formula cell whose stored result is
 * "tea". Each cell gets a row of its own, and the row number is what follows the first letter, so
 * use one-letter columns and one cell per row.
 */
const sheet = (cells: Record<string, string>, after = "") => {
  const rows = Object.entries(cells).map(([cell, text]) => {
    const content = text.startsWith("=") ? `<f>1</f><v>${text.slice(1)}</v>` : `<is><t>${text}</t></is>`;
    return `<row r="${cell.slice(1)}"><c r="${cell}" t="${text.startsWith("=") ? "str" : "inlineStr"}">${content}</c></row>`;
  });
  return `<sheetData>${rows.join("")}</sheetData>${after}`;
};

beforeEach(async () => {
  // Without regard to case, "tea" is found in B2 and D5 of the first sheet, and in the merged
  // C3:D4 of the second.
  const sheets = {
    A: sheet({ B2: "tea", D5: "Tea", A7: "cup" }),
    B: sheet({ C3: "teapot" }, `<mergeCells><mergeCell ref="C3:D4"/></mergeCells>`),
  };
  await openInPage({ sheets });
  searchBarStore.open();
});
afterEach(() => service.destroy());

async function search(text: string, activeCell: string): Promise<void> {
  const [row, column] = fromA1Text(activeCell)!;
  // The active cell is set before the text, because the search takes its first match from there.
  selectionStore.updateSelection([row, column, row, column], { activeCell: [row, column] });
  store.searchText = text;
  await vi.waitFor(() => expect(store.isSearchInFlight).toBe(false));
}
const selected = () => {
  // The path begins with the sheet index, so D5 on the first sheet gives "0 D5". Without a match,
  // the result is "-1 A1".
  const [index, ...range] = store.selectedResult?.path ?? [-1, 0, 0, 0, 0];
  return `${index} ${toA1Text(range)}`;
};

// After C3 comes D5. After D5 there is no match, since A7 holds "cup", so the search wraps round
// to B2. With two matches, two steps lead back to the first one.
it.each([
  ["C3", "0 D5"],
  ["D5", "0 B2"],
])(
  "begins with the match after the active cell %s, and continues at the start after the last one",
  async (active, first) => {
    await search("tea", active);
    expect(selected()).toBe(first);
    store.go("next");
    store.go("next");
    expect(selected()).toBe(first);
    searchBarStore.close();
    await vi.waitFor(() => expect(`0 ${toA1Text(selectionStore.selection)}`).toBe(first));
  },
);

it("selects the cell of the match when the focus returns to the sheet by keyboard, or the user steps through matches there", async () => {
  document.body.innerHTML = `<search><input></search><main tabindex="0"></main>`;
  const [field, pane] = [document.querySelector("input")!, document.querySelector("main")!];
  documentFocus.pane = pane;
  field.focus();
  await search("tea", "C3");
  const active = () => toA1Text(selectionStore.selection);
  // While the focus is in the search field, finding a match leaves the selection of the sheet
  // alone.
  expect(active()).toBe("C3");
  documentFocus.enter();
  expect([active(), document.activeElement]).toEqual(["D5", pane]);
  store.go("next");
  expect(active()).toBe("B2");
  // A cell that the user has selected since then, here I9, must not be replaced by the match when
  // the focus enters again.
  selectionStore.selectCell([8, 8]);
  documentFocus.enter();
  expect(active()).toBe("I9");
});

// Only the second sheet contains "teapot", so the active sheet must change from 0 to 1.
it("shows the sheet of a match, and selects its whole merged range", async () => {
  store.searchArea = "file";
  await search("teapot", "A1");
  expect([sheetsStore.activeSheetIndex, selected()]).toEqual([1, "1 C3:D4"]);
});

it("finds text that only the number format of a conditional format displays", async () => {
  // The rule applies to values above 5, so A2 is displayed as "9 late" while A1 stays "3". The
  // expected 1 is the zero-based row of A2.
  const rule = `<conditionalFormatting sqref="A1:A2"><cfRule type="cellIs" operator="greaterThan" dxfId="0" priority="1"><formula>5</formula></cfRule></conditionalFormatting>`;
  const cells = `<sheetData><row r="1"><c r="A1"><v>3</v></c></row><row r="2"><c r="A2"><v>9</v></c></row></sheetData>`;
  const styles = `<dxfs><dxf><numFmt numFmtId="170" formatCode="0&quot; late&quot;"/></dxf></dxfs>`;
  commandManager.load(await openWorkbook({ sheets: { A: cells + rule }, styles }));
  await search("late", "A1");
  expect(store.searchResultList.map(({ path }) => path[1])).toEqual([1]);
});

it("stops a search of any length when the search bar is closed", async () => {
  await search("pot", "A1");
  selectionStore.selectCell([8, 8]);
  store.searchText = "tea";
  store.replaceText = "cup";
  store.replaceAll();
  const { model } = commandManager;
  searchBarStore.close();
  expect([toA1Text(selectionStore.selection), store.isSearchInFlight]).toEqual(["I9", false]);
  // The pause gives a replacement that is still pending time to run. The same model object
  // afterwards proves that it didn't.
  await sleep(20);
  expect(commandManager.model).toBe(model);
});

it("replaces matches on all sheets in one undo step, or one after another", async () => {
  store.searchArea = "file";
  await search("tea", "A1");
  store.replaceText = "steam";
  store.replace();
  // "steam" still contains "tea", so the changed B2 remains a match and the count stays 3. The
  // selection must nevertheless move on to D5.
  expect([store.searchResultList.length, selected()]).toEqual([3, "0 D5"]);
  commandManager.undo();
  // Taken after the undo, so that it holds the original cells. A single undo after replacing all
  // must restore both sheets to it.
  const { model } = commandManager;
  store.replaceAll();
  await vi.waitFor(() => expect(toastStore.toasts.map(({ feedback }) => feedback)).toEqual(["info"]));
  expect(store.searchResultList).toHaveLength(3);
  commandManager.undo();
  expect(commandManager.model.worksheet.map((sheet) => sheet!.sheetData.toJSON())).toEqual(
    model.worksheet.map((sheet) => sheet!.sheetData.toJSON()),
  );
});

it("replaces only within several selected cells, and doesn't reuse the previous search area", async () => {
  const open = (...ranges: string[]) => {
    searchBarStore.close();
    const [row, column] = fromA1Text(ranges[0]!)!;
    selectionStore.updateSelection(fromA1Text(ranges[0]!)!, { activeCell: [row, column] });
    for (const range of ranges.slice(1)) selectionStore.updateSelection(fromA1Text(range)!, { updateType: "append" });
    searchBarStore.open();
  };
  // A6:B8 holds only "cup", and A1:C2 holds "tea" in B2. D5 also contains an "e", but lies outside
  // both ranges.
  open("A6:B8", "A1:C2");
  const matches = async (text: string) => {
    store.searchText = text;
    await vi.waitFor(() => expect(store.isSearchInFlight).toBe(false));
    return store.searchResultList.map(({ path }) => toA1Text(rangeOf(path)));
  };
  expect(await matches("e")).toEqual(["B2"]);
  store.searchArea = "file";
  // The bar is still open here, so the chosen area, the whole file, is kept.
  searchBarStore.open({ hasReplace: true });
  expect(await matches("te")).toEqual(["B2", "D5", "C3:D4"]);
  // Opening again with several cells selected searches just these, although the area was the file
  // before.
  selectionStore.updateSelection(fromA1Text("D4:D6")!);
  searchBarStore.open({ hasReplace: true });
  expect(await matches("e")).toEqual(["D5"]);
  store.searchArea = "file";
  // This closes the bar first. With one cell selected, the search then covers the sheet, so the
  // match on the second sheet is missing.
  open("A1");
  expect(await matches("te")).toEqual(["B2", "D5"]);
});

it("shows how many matches are in protected sheets, and why none was replaced", async () => {
  commandManager.load(
    await openWorkbook({
      sheets: { A: sheet({ A1: "=tea", A2: "tea pot" }), B: sheet({ A1: "tea" }, `<sheetProtection sheet="1"/>`) },
    }),
  );
  store.searchArea = "file";
  await search("tea", "A1");
  store.replaceText = "cup";
  store.replaceAll();
  // Only A2 changes, and the cell on the protected sheet is counted as locked. The formula result
  // in A1 is in neither number.
  expect(toastStore.toasts.at(-1)!.children).toMatch(/ячеек: 1.*Защищённых .*: 1\./);
  const { model } = commandManager;
  // What remains is a formula result and a protected cell, so the notice must give the mixed
  // reason.
  store.replaceAll();
  await vi.waitFor(() => expect(toastStore.toasts.at(-1)!.children).toContain("защищённом"));
  expect(commandManager.model).toBe(model);
});
