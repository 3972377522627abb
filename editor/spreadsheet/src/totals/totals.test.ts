// @vitest-environment happy-dom
import { formulaTextAt } from "@zorvy/instructions";
import { fromA1Text, toA1Text } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { moveCursorInSelection } from "../selection/moves.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { totalsFeature } from "./totalsFeature.ts";

/**
 * Style 1 is the second `xf` in the styles of `beforeEach`, the one with the currency format.
 * Tests can therefore recognize a copied format by the index 1.
 */
const money = (cell: string) => `<c r="${cell}" s="1"><v>1</v></c>`;

// Each test starts with ones in A1:B2, all in the currency format, and nothing around them.
beforeEach(async () => {
  const rows = [1, 2].map((row) => `<row r="${row}">${money(`A${row}`)}${money(`B${row}`)}</row>`).join("");
  const styles = `<numFmts><numFmt numFmtId="170" formatCode="#,##0\\ &quot;₽&quot;"/></numFmts><cellXfs><xf/><xf numFmtId="170"/></cellXfs>`;
  await openInPage({ sheets: { A: `<sheetData>${rows}</sheetData>` }, styles });
});
afterEach(() => service.destroy());

/**
 * Runs the toolbar action without a chosen function, which makes it fall back to SUM.
 */
const sum = (selection: string) => {
  const range = fromA1Text(selection)!;
  // A range whose start is below 0 still needs a real cell as its active cell, so both coordinates
  // are raised to at least 0.
  selectionStore.updateSelection(range, { activeCell: [Math.max(range[0], 0), Math.max(range[1], 0)] });
  totalsFeature.actions!.find(({ name }) => name === "AutoSum")!.run(undefined, "Toolbar");
};

// One suggested total is opened for editing, so the text is in the local language and has no
// closing parenthesis yet. From A3 the numbers above are taken, and with A1:A2 selected the total
// goes to the cell below. Around E9 there is nothing to add up, so the call opens without
// arguments in the first selected cell.
it.each([
  ["A3", "A3 =СУММ(A1:A2"],
  ["A1:A2", "A3 =СУММ(A1:A2"],
  ["E9", "E9 =СУММ("],
  ["E9:F10", "E9 =СУММ("],
])("the suggested total of %s is %s", (selection, proposal) => {
  sum(selection);
  expect(`${toA1Text(selectionStore.selection)} ${formulaBarStore.textInput}`).toBe(proposal);
});

// The row is filled from A3 to B3, where the total is inserted. Moving down must then return to
// column A, so the action's own selecting of B3 must not make B the column where the row began.
it("doesn't interrupt filling a row using Tab", () => {
  selectionStore.selectCell([2, 0]);
  moveCursorInSelection("right");
  totalsFeature.actions!.find(({ name }) => name === "AutoSum")!.run(undefined, "Toolbar");
  formulaBarStore.completeEdit();
  moveCursorInSelection("down");
  expect(toA1Text(selectionStore.selection)).toBe("A4");
});

// The first call leaves `=СУММ(` open in E9. The second finds a formula being edited and adds its
// function to that text instead of looking for totals.
it("inserts the function into the formula that is being edited", () => {
  sum("E9");
  totalsFeature.actions!.find(({ name }) => name === "AutoSum")!.run("MAX", "Toolbar");
  expect(formulaBarStore.textInput).toBe("=СУММ(МАКС(");
});

// The selection includes an empty row and an empty column beside the numbers, so both get totals.
// C3 adds up A3:B3, which are totals themselves, and can take over their currency format only once
// they have been written.
it("inserts all totals of a block in one undo step, in its currency format", () => {
  sum("A1:C3");
  const { sheetData } = commandManager.model.worksheet[0]!;
  const totals = ["A3", "B3", "C1", "C2", "C3"].map((cell) => fromA1Text(cell)!);
  expect(totals.map(([row, col]) => formulaTextAt(sheetData, row, col))).toEqual([
    "SUM(A1:A2)",
    "SUM(B1:B2)",
    "SUM(A1:B1)",
    "SUM(A2:B2)",
    "SUM(A3:B3)",
  ]);
  expect(new Set(totals.map(([row, col]) => sheetData.styleAt(row, col)))).toEqual(new Set([1]));
  // A single undo must take back all five formulas, leaving nothing else to undo.
  commandManager.undo();
  expect(commandManager.canUndo).toBe(false);
});

// The array formula fills A1:A2, and the selection A1:A3 overlaps it. The action has to stop with
// the reason before it opens an edit or changes a cell.
it("refuses a total in cells of a fixed-size array formula, and shows why", async () => {
  const array = `<row r="1"><c r="A1"><f t="array" ref="A1:A2">B1:B2*2</f><v>2</v></c></row><row r="2"><c r="A2"><v>4</v></c></row>`;
  commandManager.load(await openWorkbook({ sheets: { A: `<sheetData>${array}</sheetData>` } }));
  const refusals: string[] = [];
  commandManager.emitter.subscribe("refusal", (reason) => refusals.push(reason));
  sum("A1:A3");
  expect([refusals, formulaBarStore.isEditing]).toEqual([["part-of-array"], false]);
});

// The filter covers A1:C4, including the row labelled "Costs". Once B4:C4 hold totals, that row
// must leave the list, or it would be filtered along with the items.
it("totals next to a label at the end of a filtered list aren't part of the list", async () => {
  const row = (...cells: string[]) => `<row>${cells.join("")}</row>`;
  const text = (value: string) => `<c t="inlineStr"><is><t>${value}</t></is></c>`;
  const rows = [
    row(text("Item"), text("May"), text("June")),
    ...[5, 7].map((v) => row(text("Rent"), `<c><v>${v}</v></c>`.repeat(2))),
    row(text("Costs")),
  ];
  commandManager.load(
    await openWorkbook({ sheets: { A: `<sheetData>${rows.join("")}</sheetData><autoFilter ref="A1:C4"/>` } }),
  );
  sum("B4:C4");
  const { sheetData, autoFilter } = commandManager.model.worksheet[0]!;
  // Indexes start at 0, so row 3 and column 2 are C4. Its sum starts at C2, below the header.
  expect([formulaTextAt(sheetData, 3, 2), autoFilter.ref]).toEqual(["SUM(C2:C3)", "A1:C3"]);
});

// The list has 5 in A2, an empty hidden row 3, 6 in A4 and a hidden 7 in A5. A search upwards that
// ended at the first gap would give A4:A5, but the total has to reach from A2 to A5, without the
// header in A1.
it("a total of a filtered list includes all its rows, also across empty ones", async () => {
  const row = (value?: number, isHidden = false) =>
    `<row${isHidden ? ' hidden="1"' : ""}>${value ? `<c><v>${value}</v></c>` : ""}</row>`;
  const rows = row(5) + row(undefined, true) + row(6) + row(7, true);
  const filter = '<filterColumn colId="0"><filters><filter val="5"/><filter val="6"/></filters></filterColumn>';
  const header = '<row><c t="inlineStr"><is><t>Rent</t></is></c></row>';
  const sheet = `<sheetData>${header}${rows}</sheetData><autoFilter ref="A1:A5">${filter}</autoFilter>`;
  commandManager.load(await openWorkbook({ sheets: { A: sheet } }));
  sum("A6");
  expect(formulaBarStore.textInput).toBe("=СУММ(A2:A5");
});
