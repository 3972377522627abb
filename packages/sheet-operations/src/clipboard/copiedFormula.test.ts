/*
 * Copies one formula cell out of a workbook, pastes it into a second one and compares what lands
 * there. The formula arrives shifted if everything it refers to can be found in the target, and
 * otherwise the value 7 takes its place.
 */
import { expect, test } from "vitest";
import { at, cellAt, contentsOf, edit, FILTER_XML, openSheet, openTable, resultOf } from "../testing/sheetFixtures.ts";
import { copiedFormulaAt } from "./copiedFormula.ts";
import { pasteCells } from "./pasteCells.ts";

/**
 * Only the source gets this name, so "B4*Rate" has to fall back to 7.
 */
const NAME = `<definedNames><definedName name="Rate">Data!$A$9</definedName></definedNames>`;

/** Copies B5, which shows 7, to C6 of another workbook. */
async function pasted(formula: string, { skipsRows = false, isFiltered = false, into = openSheet } = {}) {
  const source = await openSheet(`<row r="5"><c r="B5">${formula}<v>7</v></c></row>`, { workbook: NAME });
  const copied = copiedFormulaAt(source, cellAt("B5"), { skipsRows });
  const target = await (isFiltered
    ? openSheet(`<row r="3" hidden="1"/><row r="4" hidden="1"/>`, { after: FILTER_XML })
    : into());
  // With rows 3 and 4 filtered out, the second row pasted from C2 lands in C5 instead of C3.
  const rows = isFiltered ? [[{ value: 0 }], [{ value: 7, formula: copied }]] : [[{ value: 7, formula: copied }]];
  const [place, cell] = isFiltered ? ["C2", "C5"] : ["C6", "C6"];
  return contentsOf(
    edit(target, (context) => pasteCells(context, at(place), { rows })),
    cell!,
  )[0];
}

// From B5 to C6 is one row and one column, so B1:B4 becomes C2:C5 while $A$1 stays.
test.each([
  ["SUM(B1:B4)*$A$1", "=SUM(C2:C5)*$A$1"],
  ["Data!B4", "=Data!C5"],
  ["_xlfn.LET(_xlpm.x,B4,_xlpm.x*2)", "=_xlfn.LET(_xlpm.x,C5,_xlpm.x*2)"],
  ['IF(B4=1.5,"a,b",TRUE)', '=IF(C5=1.5,"a,b",TRUE)'],
  ["Plan!B4", "7"],
  ["SUM(Data:Plan!B4)", "7"],
  ["[1]Data!B4", "7"],
  ["B4*Rate", "7"],
  ["SUM(Sales[Q1])", "7"],
  ["#REF!+1", "7"],
])("%s is pasted into another workbook as %s", async (formula, result) => {
  expect(await pasted(`<f>${formula}</f>`)).toBe(result);
});

test("a formula is pasted if the other workbook has everything that it refers to", async () => {
  expect(await pasted("<f>SUM(Sales[Q1])</f>", { into: openTable })).toBe("=SUM(Sales[Q1])");
  expect(await pasted("<f>SUM(Sales[Q3])</f>", { into: openTable })).toBe("7");
  // A reference to the table's own row also needs the target cell to be inside that table.
  expect(await pasted("<f>Sales[[#This Row],[Q1]]</f>", { into: openTable })).toBe("7");
});

test("if rows are skipped, only formulas that refer to their own row are pasted", async () => {
  // The first gap is refused while copying, the second only while pasting.
  for (const gap of [{ skipsRows: true }, { isFiltered: true }]) {
    expect([await pasted("<f>A5*2</f>", gap), await pasted("<f>B4*2</f>", gap)]).toEqual([
      gap.isFiltered ? "=B5*2" : "=B6*2",
      "7",
    ]);
  }
});

test("an array formula that fills several cells is copied as its value", async () => {
  // The colon in "B5:B6" decides this; a ref of one cell would pass.
  const source = await openSheet(`<row r="5"><c r="B5"><f t="array" ref="B5:B6">A1:A2</f><v>7</v></c></row>`);
  expect(resultOf(source, ({ model }) => copiedFormulaAt(model, cellAt("B5")))).toBeUndefined();
});
