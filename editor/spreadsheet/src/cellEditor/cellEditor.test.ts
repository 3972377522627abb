// @vitest-environment happy-dom
import { toastStore } from "@zorvy/design-system/core";
import { appModeService, lazyComponent, sidebarStore } from "@zorvy/editor-shared";
import { FormattedText } from "@zorvy/grid";
import { cellText, fromA1Text, toA1Text } from "@zorvy/ranges";
import { addDefinedName, cellFormatAt, findArrayFormulas } from "@zorvy/sheet-operations";
import { reaction, service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { insertCellsByPointer } from "../gestures/insertCellsByPointer.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { nameSelection } from "../selection/goToRange.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { cellHistory } from "./cellHistory.ts";
import { editedWorkbook, formulaBarStore } from "./FormulaBarStore.ts";
import { formulaHelperStore } from "./FormulaHelperStore.ts";
import { formulaReferencesStore } from "./FormulaReferencesStore.ts";
import { insertCellByKey } from "./insertCellByKey.ts";
import { textFontStore } from "./TextFontStore.ts";

const SHEET = `<sheetData><row r="1"><c r="A1"><v>5</v></c><c r="B1" s="1"><v>0.5</v></c>
  <c r="C1" t="inlineStr"><is><r><t>old </t></r><r><rPr><b/><sz val="10.5"/></rPr><t>bold</t></r></is></c></row></sheetData>
  <dataValidations><dataValidation type="decimal" operator="greaterThan" showErrorMessage="1" sqref="A2">
    <formula1>9</formula1></dataValidation></dataValidations>`;
const OTHER = `<sheetData><row r="1"><c r="A1"><v>3</v></c></row></sheetData>`;
const STYLES = `<cellXfs><xf/><xf numFmtId="9"/></cellXfs>`;

beforeEach(async () => {
  await openInPage({ sheets: { A: SHEET, Other: OTHER }, styles: STYLES });
  service.instantiate(formulaBarStore);
});
afterEach(() => service.destroy());

const select = (address: string) => selectionStore.selectCell(fromA1Text(address)!.slice(0, 2) as [number, number]);
const stored = (address: string) =>
  commandManager.model.worksheet[0]!.sheetData.cell(...(fromA1Text(address)!.slice(0, 2) as [number, number]));
/** Types character by character, as an input does. */
function type(text: string): void {
  for (const letter of text) formulaBarStore.insertText(letter);
}

it("writes the typed text as one undo step when another cell is selected", () => {
  const opened = editedWorkbook.currentPoint;
  select("A1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("=1+1");
  expect(editedWorkbook.currentPoint).not.toBe(opened);
  expect(commandManager.currentPoint).toBe(opened);
  cellHistory.undo();
  expect(formulaBarStore.textInput).toBe("5");
  cellHistory.redo();
  select("A2");
  expect(stored("A1")?.f?.v_).toBe("1+1");
  cellHistory.undo();
  expect([stored("A1")?.v?.v_, editedWorkbook.currentPoint]).toEqual(["5", opened]);
});

it("completes the edit when a panel opens, but not when one closes", () => {
  const component = lazyComponent(async () => ({ Panel: () => null }), "Panel");
  select("A1");
  for (const [panel, ...expected] of [
    [{ title: "Names", component }, "7", false],
    [undefined, "7", true],
  ] as const) {
    formulaBarStore.setEditMode("textComponent", { isProxy: true });
    type("7");
    sidebarStore.sidebarData = panel;
    expect([stored("A1")?.v?.v_, formulaBarStore.isEditing]).toEqual(expected);
  }
});

it("completes the edit before the workbook becomes read-only", async () => {
  select("A1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("7");
  await appModeService.changeMode("View");
  expect([stored("A1")?.v?.v_, formulaBarStore.isEditing]).toEqual(["7", false]);
});

it.each([
  ["scrolled away", "B1", 5000, 0, 0],
  ["covered by a notice", "B19", 0, 100, 43],
])("scrolls to the edited cell if it is %s", (_, cell, y, covered, expected) => {
  scrollStore.size = { width: 800, height: 400 };
  select(cell);
  scrollStore.scrollTo({ y });
  toastStore.height = covered;
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  expect(scrollStore.currentScroll.y).toBe(expected);
});

it("pastes a formula without its line breaks, and other text with them", () => {
  for (const [cell, text, formula] of [
    ["A1", "=IF(B1>0;\r\n1;\n2)", "IF(B1>0,1,2)"],
    ["B2", "a\r\nb", undefined],
  ] as const) {
    select(cell);
    formulaBarStore.setEditMode("textComponent", { isProxy: true });
    formulaBarStore.pasteText(text);
    formulaBarStore.completeEdit();
    expect(stored(cell)?.f?.v_).toBe(formula);
  }
  expect(commandManager.model.sst.si.at(0)).toBe("a\nb");
});

it.each<[string, selected: string, cell: string, typed: string, key: "Enter" | "Ctrl+Shift+Enter", stored: string]>([
  ["changed from any of its cells", "D2", "D2", "=B1:B3*3", "Enter", "D1 array D1:D3 B1:B3*3"],
  [
    "entered into the selected cells",
    "E1:E2",
    "E1",
    "=A1+1",
    "Ctrl+Shift+Enter",
    "D1 array D1:D3 B1:B3*2, E1 array E1:E2 A1+1",
  ],
  ["replaced by a larger one", "D1:E3", "D1", "=A1", "Ctrl+Shift+Enter", "D1 array D1:E3 A1"],
  ["kept when a value is typed into a part of it", "D2:D3", "D2", "7", "Enter", "D1 array D1:D3 B1:B3*2"],
  ["replaced by a value when all of it is selected", "D1:D3", "D2", "7", "Enter", "D2 7"],
])("an array is %s", async (_, selected, cell, typed, key, expected) => {
  const row = `<row r="1"><c r="D1"><f t="array" ref="D1:D3">B1:B3*2</f><v>2</v></c></row>`;
  const rest = `<row r="2"><c r="D2"><v>4</v></c></row><row r="3"><c r="D3"><v>6</v></c></row>`;
  commandManager.load(await openWorkbook({ sheets: { A: `<sheetData>${row}${rest}</sheetData>` } }));
  const [top, left] = fromA1Text(cell)!;
  selectionStore.updateSelection(fromA1Text(selected)!, { activeCell: [top, left] });
  expect(formulaBarStore.textInput).toBe(cell.startsWith("D") ? "=B1:B3*2" : "");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type(typed);
  formulaBarStore.completeEdit({ becomesArray: key !== "Enter" });
  const found: string[] = [];
  commandManager.model.worksheet[0]!.sheetData.walk(fromA1Text("D1:E3")!, (row, col) => {
    const { f, v } = commandManager.model.worksheet[0]!.sheetData.cell(row, col)!;
    const isCovered = !f && findArrayFormulas(commandManager.model, [0, row, col, row, col]).length > 0;
    if (f) found.push(`${cellText(row, col)} ${f.t} ${f.ref} ${f.v_}`);
    else if (v && !isCovered) found.push(`${cellText(row, col)} ${v.v_}`);
  });
  expect(found.join(", ")).toBe(expected);
});

it("includes the edited text in a copy of the workbook, and continues the edit", () => {
  for (const [cell, typed, ...expected] of [
    ["D9", "70", "70", true],
    // A partially typed number would be mistaken for the value.
    ["A1", "70", "5", undefined],
    ["A1", "70 km", "0", true],
  ] as const) {
    select(cell);
    const before = stored(cell);
    formulaBarStore.setEditMode("textComponent", { isProxy: true });
    type(typed.slice(0, -1));
    const { changedAt } = editedWorkbook;
    type(typed.slice(-1));
    expect(editedWorkbook.changedAt).toBeGreaterThan(changedAt);
    const [row, column] = fromA1Text(cell)!;
    const { worksheet, workbook } = formulaBarStore.modelWithText;
    const shown = worksheet[0]!.sheetData.cell(row, column)?.v?.v_;
    expect([shown, workbook.calcPr?.fullCalcOnLoad]).toEqual(expected);
    expect([stored(cell), formulaBarStore.isEditing]).toEqual([before, true]);
    formulaBarStore.cancelEdit();
  }
});

it.each([
  ["the edit of a formula continues", "=", "=Other!C3", ["A", undefined]],
  ["other text is written", "7", "3", ["Other", "7"]],
])("when the user selects another sheet during an edit, %s", (_, typed, shown, [sheet, value]) => {
  select("A1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type(typed);
  sheetsStore.setActiveSheetByIndex(1);
  expect(sheetsStore.activeSheetIndex).toBe(1);
  if (formulaBarStore.isEditing) formulaReferencesStore.insertRange([2, 2, 2, 2]);
  expect(formulaBarStore.textInput).toBe(shown);
  formulaBarStore.completeEdit();
  expect([sheetsStore.sheets[sheetsStore.activeSheetIndex]!.name, stored("A1")?.v?.v_]).toEqual([sheet, value]);
});

it("leaves the cell unchanged if the edit is cancelled or the text is the same", () => {
  const { model } = commandManager;
  select("A1");
  formulaBarStore.setEditMode("formulaBar");
  type("7");
  formulaBarStore.cancelEdit();
  formulaBarStore.setEditMode("formulaBar");
  formulaBarStore.completeEdit();
  expect([commandManager.model, formulaBarStore.textInput]).toEqual([model, "5"]);
});

it("continues the edit if the cell can't take the typed text", () => {
  select("A2");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("7");
  select("B1");
  expect([formulaBarStore.textInput, selectionStore.activeCell]).toEqual(["7", [1, 0, 1, 0]]);
  formulaBarStore.insertText("0");
  select("B1");
  expect([stored("A2")?.v?.v_, selectionStore.activeCell]).toEqual(["70", [0, 1, 0, 1]]);
});

it("uses the arrow keys to select cells where a formula needs a range, and otherwise to leave the cell", () => {
  select("B3");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("=");
  insertCellByKey("up");
  insertCellByKey("left");
  type("+");
  insertCellByKey("right");
  insertCellByKey("down", { extends: true });
  insertCellByKey("up", { jumps: true, extends: true });
  expect([formulaBarStore.textInput, formulaReferencesStore.canInsertRangeByKeys]).toEqual(["=A2+C1:C3", true]);
  formulaBarStore.toggleFastenCell();
  expect(formulaReferencesStore.canInsertRangeByKeys).toBe(false);
  formulaBarStore.toggleFastenCell();
  type("*A1");
  expect(formulaReferencesStore.canInsertRangeByKeys).toBe(false);
});

it("frames the ranges of a formula in their colours, and all cells of a name, a merged range or a spilled result", async () => {
  const sheet = `<sheetData><row r="1"><c r="D1"><f t="array" ref="D1:D3">A1:A3</f><v>0</v></c></row></sheetData>
    <mergeCells><mergeCell ref="B2:C3"/></mergeCells>`;
  const workbook = `<definedNames><definedName name="Prices">Other!$A$1:$A$9</definedName></definedNames>`;
  commandManager.load(await openWorkbook({ sheets: { A: sheet, Other: OTHER }, workbook }));
  select("E1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("=SUM(Prices)+B2+$B$2+B2+D1#+Missing!A1+VAT");
  const { references } = formulaReferencesStore;
  const colors = [...new Set(references.map(({ color }) => color))];
  expect(
    references.map(({ sheet, range, color, start, end }) =>
      [formulaBarStore.textInput.slice(start, end), sheet, toA1Text(range), colors.indexOf(color)].join(" "),
    ),
  ).toEqual(["Prices 1 A1:A9 0", "B2 0 B2:C3 1", "$B$2 0 B2:C3 2", "B2 0 B2:C3 1", "D1 0 D1:D3 3"]);
});

it("adds an argument to the formula for a cell that is clicked with Ctrl", () => {
  select("A1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("=СУММ(");
  for (const row of [1, 3]) {
    const press = { point: { x: 0, y: 0 }, row, column: 1, adds: true, extends: false, isTouch: false };
    insertCellsByPointer.begin(press)!.end!();
  }
  expect(formulaBarStore.textInput).toBe("=СУММ(B2;B4");
  formulaBarStore.cancelEdit();
});

it.each([
  ["a reference", "=SUM(A1:B2)+1", [5, 10], "=SUM(C3)+1"],
  ["a part of a reference", "=$A$1+1", [3, 4], "=$C$3+1"],
  ["a value with its operator", "=A1+5*2", [4, 7], "=A1+C3"],
])("replaces %s that is selected with the cells that the user clicks", (_, formula, [start, end], expected) => {
  select("D1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type(formula);
  formulaBarStore.setSelection({ start: start!, end: end! });
  expect([formulaReferencesStore.canInsertRange, formulaReferencesStore.canInsertRangeByKeys]).toEqual([true, false]);
  formulaReferencesStore.insertRange([2, 2, 2, 2]);
  expect(formulaBarStore.textInput).toBe(expected);
  formulaBarStore.cancelEdit();
});

it('continues an edit with a lone "=" when the user selects cells on another sheet', () => {
  select("A1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("=");
  sheetsStore.setActiveSheetByIndex(1);
  expect([formulaBarStore.isEditing, formulaReferencesStore.canInsertRange]).toEqual([true, true]);
  formulaReferencesStore.insertRange([0, 0, 0, 0]);
  formulaBarStore.completeEdit();
  expect([stored("A1")?.f?.v_, sheetsStore.activeSheetIndex]).toEqual(["Other!A1", 0]);
});

it.each([
  ["a text", "new", " word"],
  ["a date", "1.2", "5"],
  ["a formula with an open bracket", "=SUM(A1:B1", ")"],
])("lets the user continue typing in %s that was written by a save", (_, before, after) => {
  select("D1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type(before);
  formulaBarStore.writeEdit();
  expect([stored("D1")?.v ?? stored("D1")?.f, formulaBarStore.isTextChanged]).toEqual([expect.anything(), false]);
  type(after);
  expect([formulaBarStore.textInput, formulaBarStore.fastenCell]).toEqual([before + after, false]);
  formulaBarStore.cancelEdit();
});

it('cycles both corners of a range that was just selected on the sheet through their forms with "$"', () => {
  select("D1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("=");
  formulaReferencesStore.insertRange([0, 0, 1, 1]);
  for (const text of ["=$A$1:$B$2", "=A$1:B$2"]) {
    formulaReferencesStore.toggleAbsolute();
    expect(formulaBarStore.textInput).toBe(text);
  }
  formulaBarStore.cancelEdit();
});

it('cycles the corner at the caret through its forms with "$", and keeps the caret after it', () => {
  select("A2");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("=A1:B2");
  formulaReferencesStore.toggleAbsolute();
  type("+1");
  expect(formulaBarStore.textInput).toBe("=A1:$B$2+1");
  formulaBarStore.setSelection({ start: 2, end: 2 });
  for (const text of ["=$A$1:$B$2+1", "=A$1:$B$2+1", "=$A1:$B$2+1"]) {
    formulaReferencesStore.toggleAbsolute();
    expect(formulaBarStore.textInput).toBe(text);
  }
});

it.each([
  ["7", "7%", "0.07"],
  ["7%", "7%", "0.07"],
  ["%7,5", "%7,5", "0.075"],
  [",5", ",5", "0.5"],
  ["no", "no", "no"],
  ["01.02.2026", "01.02.2026", "46054"],
  ["1 квартал", "1 квартал", "1 квартал"],
  ["5% скидка", "5% скидка", "5% скидка"],
  ["1 234", "1 234%", "12.34"],
])("types %s into a cell for percentages", (typed, shown, value) => {
  select("B1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type(typed);
  expect(formulaBarStore.textInput).toBe(shown);
  formulaBarStore.completeEdit();
  const { t, v } = stored("B1")!;
  expect(t === "s" ? commandManager.model.sst.si.at(Number(v?.v_)) : v?.v_).toBe(value);
});

it("reads a number typed over a percentage in the formula bar as a percentage", () => {
  select("B1");
  formulaBarStore.setEditMode("formulaBar");
  formulaBarStore.setText(FormattedText.of("7"), { start: 1, end: 1 });
  expect(formulaBarStore.textInput).toBe("7");
  formulaBarStore.completeEdit();
  expect(stored("B1")!.v?.v_).toBe("0.07");
});

it("removes the percent sign together with the last digit", () => {
  select("B1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("7");
  formulaBarStore.setText(FormattedText.of("%"), { start: 0, end: 0 });
  expect(formulaBarStore.textInput).toBe("");
});

it("keeps the fonts within a text, and types new characters in the font of the previous one", () => {
  select("C1");
  formulaBarStore.setEditMode("textComponent");
  type("er");
  expect(formulaBarStore.formattedText.segments.map(({ text, fontSize }) => [text, fontSize])).toEqual([
    ["old ", undefined],
    ["bolder", 10.5],
  ]);
  formulaBarStore.setText(new FormattedText(formulaBarStore.formattedText.segments.slice(1)), { start: 0, end: 0 });
  formulaBarStore.completeEdit();
  const text = commandManager.model.sst.si.at(Number(stored("C1")?.v?.v_));
  expect(text).toMatchObject({ r: [{ rPr: { b: true, sz: 10.5 }, t: { v_: "bolder" } }] });
});

it("formats the selected text or the next typed text, and formats the cell if all of the text has the font", () => {
  const bold = { bold: true };
  select("E1");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("ab");
  formulaBarStore.setSelection({ start: 0, end: 1 });
  textFontStore.format(bold);
  formulaBarStore.setSelection({ start: 2, end: 2 });
  textFontStore.format({ italic: true });
  expect([textFontStore.shown.bold, textFontStore.shown.italic]).toEqual([false, true]);
  expect(formulaBarStore.formattedText.segments.map(({ text, bold }) => [text, bold])).toEqual([
    ["a", true],
    ["b", undefined],
  ]);
  formulaBarStore.setSelection({ start: 0, end: 2 });
  expect([textFontStore.next, textFontStore.shown.bold]).toEqual([undefined, false]);
  textFontStore.format(bold);
  formulaBarStore.completeEdit();
  expect(commandManager.model.sst.si.at(Number(stored("E1")?.v?.v_))).toBe("ab");
  expect(cellFormatAt(commandManager.model, [0, 0, 4]).font.b).toBe(true);
});

it("suggests functions in the user's language, and explains the function at the caret", async () => {
  service.instantiate(formulaHelperStore);
  select("A2");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("=окр");
  await vi.waitFor(() => expect(formulaHelperStore.suggestions.map(({ name }) => name)).toContain("ОКРУГЛ"), 20_000);
  formulaHelperStore.complete({ name: "ОКРУГЛ", type: "function" });
  type("1,5;");
  expect([formulaBarStore.textInput, formulaHelperStore.call?.parameterIndex]).toEqual(["=ОКРУГЛ(1,5;", 1]);
  formulaHelperStore.dismiss();
  expect(formulaHelperStore.call).toBeUndefined();
});

it("shows the name of the selection, or the edited cell while another sheet is shown", () => {
  const title = () => formulaBarStore.formulaBarTitle;
  // Names with this prefix are reserved for programs.
  commandManager.change({}, (context) =>
    addDefinedName(context, { name: "_xlnm.Print_Area", sheetIndex: 0, ref: "A!$B:$C" }),
  );
  select("B3");
  const titles = [title()];
  selectionStore.updateSelection([1, 0, 4, 2]);
  titles.push(title());
  selectionStore.updateSelection([-1, 1, -1, 2]);
  titles.push(title());
  expect(nameSelection("Sales")).toBe(true);
  titles.push(title());
  select("B3");
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  type("=");
  sheetsStore.setActiveSheetByIndex(1);
  titles.push(title());
  const stop = reaction(title, (shown) => titles.push(shown));
  formulaBarStore.drawingLabel = () => "Chart";
  stop();
  expect(titles).toEqual(["B3", "A2:C5", "B:C", "Sales", "A!B3", "Chart"]);
});
