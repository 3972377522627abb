/*
 * Checks what writing values and formulas does to cells, number formats, arrays and tables, and
 * which edits are refused. Most tests open a small sheet from XML, apply operations with edit and
 * compare the resulting model. Refused operations go through resultOf, which gives the error.
 * Where the file matters too, the model is saved and reopened before it is compared.
 */
import type { SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook, saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { ensureDynamicArrayMetadata } from "../areas/dynamicArrayMetadata.ts";
import { clearAll, clearContents } from "../clearing/clearCells.ts";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { generatedWorkbooks } from "../testing/generatedWorkbooks.ts";
import { at, cellAt, contentsOf, edit, openSheet, openTable, resultOf } from "../testing/sheetFixtures.ts";
import { rewriteWorkbookFormulas } from "./rewriteFormulas.ts";
import { type CellValue, setArrayFormula, setCellValues, setCellValueWithType } from "./setCellValues.ts";
import { unlinkImportRangeCell } from "./unlinkImportRangeCell.ts";

/**
 * Cells refer to these formats by position: s="1" is a percentage, s="2" a date and s="3" text.
 */
const styles = `<cellXfs><xf/><xf numFmtId="9"/><xf numFmtId="14"/><xf numFmtId="49"/></cellXfs>`;
const type = (cell: string, value: CellValue) => (context: InstructionContext) =>
  setCellValueWithType(context, cellAt(cell), value);
const cellsOf = ({ worksheet }: SpreadsheetModel) => worksheet[0]!.sheetData;

// A cell of type "s" holds a position in the shared strings: "known" is there already at 0, and
// "=12", given as plain text and not as a formula, is added at 1. A missing bracket is completed,
// but "=1+" can't be, so its text is kept in an error cell.
test.each<[CellValue, object]>([
  [0.1 + 0.2, { v: { v_: "0.30000000000000004" } }],
  [Number.POSITIVE_INFINITY, { t: "e", v: { v_: "#NUM!" } }],
  [false, { t: "b", v: { v_: "0" } }],
  ["known", { t: "s", v: { v_: "0" } }],
  ["=12", { t: "s", v: { v_: "1" } }],
  ["", {}],
  [{ formula: "=sum(b1:b2" }, { f: { v_: "SUM(B1:B2)" } }],
  [{ formula: "=round(2.5)" }, { f: { v_: "ROUND(2.5)", isMiscounted_: true } }],
  [{ formula: "=@B1:B2" }, { f: { v_: "_xlfn.SINGLE(B1:B2)" }, potentialImplicitIntersection: true }],
  [{ formula: "=1+" }, { t: "e", v: { v_: "=1+" }, f: { v_: "1+", validation_: false } }],
])("writing %j replaces everything in a cell except its style", async (value, cell) => {
  // The old cell has inline text, vm and cm, so the comparison fails if one of them is left over.
  const before = await openSheet(`<row><c s="1" t="inlineStr" vm="1" cm="1"><is><t>old</t></is></c></row>`, {
    styles,
    strings: ["known"],
  });
  expect(cellsOf(edit(before, type("A1", value))).cell(0, 0)).toEqual({ r: "A1", s: 1, ...cell });
});

// A2 takes style 2 from its row although its column has style 1, and B1 has neither. A3 is written
// with an empty text and doesn't appear in the saved file.
test("new cells keep the formatting of their row or column, also in the saved file", async () => {
  const before = await openSheet(`<row r="2" s="2" customFormat="1"/>`, {
    styles,
    before: `<cols><col min="1" max="1" style="1"/></cols>`,
  });
  const entries = ["A1", "A2", "B1"].map((cell) => ({ path: cellAt(cell), value: " same\n" }));
  const model = await saveAndReopen(edit(before, (context) => setCellValues(context, entries), type("A3", "")));
  // The three cells share one string, and its space and line break survive saving.
  expect([...model.sst.si]).toEqual([" same\n"]);
  expect(
    cellsOf(model)
      .toJSON()
      .row.flatMap(({ c }) => c.map(({ r, s }) => `${r} ${s}`)),
  ).toEqual(["A1 1", "B1 undefined", "A2 2"]);
});

// The first formula passes over D1, which has no format, and C1, which is formatted as text, and
// takes the percentage of A1. In the last case A1 already has a format of its own and keeps it,
// though B1 has none.
test.each([
  ["E1", "=D1+C1+A1+B1", "0%"],
  ["E1", "=Day+1", "mm-dd-yy"],
  ["E1", "=MAX(Data!B:B,Gone!A1)", "General"],
  ["E1", "=COUNT(B1)", "General"],
  ["E1", "=now()", "m/d/yy h:mm"],
  ["A1", "=B1", "0%"],
])("in cell %s, the formula %s gets the number format %s", async (cell, formula, formatCode) => {
  // The name is defined as "day" and used as "Day", so its case must not matter.
  const workbook = `<definedNames><definedName name="day">Data!$B$2</definedName></definedNames>`;
  const before = await openSheet(`<row><c s="1"/><c/><c s="3"/></row><row><c r="B2" s="2"/></row>`, {
    styles,
    workbook,
  });
  expect(cellFormatAt(edit(before, type(cell, { formula })), cellAt(cell)).formatCode).toBe(formatCode);
});

test("text and formulas that are too long for other programs are refused", async () => {
  // Both are exactly as long as allowed: 32,767 characters of text, and 8,192 of formula without
  // the equals sign.
  const [longText, longFormula] = ["x".repeat(32_767), `="${"x".repeat(8187)}"&A9`];
  const model = edit(await openSheet(), type("A1", longText), type("B1", { formula: longFormula }));
  // Neither run is too long by itself, but together they have 32,768 characters.
  const wide = { r: [{ t: { v_: longText } }, { t: { v_: "x" } }] } as CellValue;
  // Filling down from B1 turns A9 into A10, which makes the formula one character too long.
  const fill = (context: InstructionContext) => buildClipboardRange(context, at("B1"), at("B2"));
  const answers: ((context: InstructionContext) => unknown)[] = [
    type("A1", `${longText}x`),
    type("A1", wide),
    type("A1", { formula: `${longFormula}0` }),
    fill,
  ];
  expect(answers.map((operate) => resultOf(model, operate))).toMatchObject(
    ["text-too-long", "text-too-long", "formula-too-long", "formula-too-long"].map((error) => ({ error })),
  );
  // The contents at the limits were accepted in full.
  expect(contentsOf(model, "A1:B1")).toEqual([`${longText} ${longFormula}`]);
});

test("an array formula with a fixed range can only be changed as a whole", async () => {
  // The 5 in A2 doesn't block the array: the cell becomes one of its results.
  const model = edit(await openSheet(), type("A2", 5), (context) => setArrayFormula(context, at("A1:A3"), "=B1:B3"));
  expect([contentsOf(model, "A1:A2"), cellsOf(model).formulaAt(0, 0)]).toMatchObject([
    ["=B1:B3", "."],
    { t: "array", ref: "A1:A3" },
  ]);
  // These touch the cell with the formula, a cell with only a result, and rows that leave A1 out.
  for (const operate of [
    type("A1", 1),
    type("A3", 1),
    (context: InstructionContext) => clearAll(context, [at("2:9")]),
  ]) {
    expect(resultOf(model, operate)).toEqual({ ok: false, error: "part-of-array" });
  }
  // Column A contains the whole array, so clearing it is allowed.
  expect(cellsOf(edit(model, (context) => clearContents(context, [at("A:A")]))).usedArea).toBeUndefined();
});

// Unlike in an array with a fixed range, typing over a result is accepted here. In A1 the value
// replaces the formula. In A3 it leaves the formula in place, whose range shrinks from A1:A3 to
// A1, and the old result in A2 disappears as well.
test.each([
  ["A1", ["9", ".", "."], undefined],
  ["A3", ["=SEQUENCE(3)", ".", "9"], "A1"],
])("typing into %s of a spilled array removes all its old results", async (cell, contents, ref) => {
  const rows = `<row><c cm="1"><f t="array" ref="A1:A3">SEQUENCE(3)</f><v>1</v></c></row><row><c><v>2</v></c></row><row><c><v>3</v></c></row>`;
  const model = edit(await openSheet(rows), ensureDynamicArrayMetadata, type(cell, 9));
  expect([contentsOf(model, "A1:A3"), cellsOf(model).formulaAt(0, 0)?.ref]).toEqual([contents, ref]);
});

// A2 only shows a result, so unlinking it changes nothing, and A1 keeps its formula and its cm.
// With #SPILL! in A1 there is no result to keep, so A1 becomes empty while the 2 below stays.
test.each([
  ["A1", "<v>1</v>", "", ["1", "2"]],
  ["A1", "<v>#SPILL!</v>", ' t="e"', [".", "2"]],
  ["A2", "<v>1</v>", "", ["=X", "2"]],
])(
  "unlinking %s of an array that shows %s leaves plain values, if the cell has the formula",
  async (cell, value, kind, contents) => {
    const before = await openSheet(
      `<row><c${kind} cm="1"><f t="array" ref="A1:A2">X</f>${value}</c></row><row><c><v>2</v></c></row>`,
    );
    const model = edit(before, (context) => unlinkImportRangeCell(context, cellAt(cell)));
    expect([contentsOf(model, "A1:A2"), cellsOf(model).cell(0, 0)?.cm]).toEqual([
      contents,
      cell === "A1" ? undefined : 1,
    ]);
  },
);

// The table begins with the columns Name, Q1 and Q2. "q2" equals "Q2" except for case, so it gets
// a number and becomes "q22". Exchanged names need no number, because both old names are given up
// before new ones are chosen. An empty header becomes "Column1", and the number 2026 becomes text.
test.each<[Record<string, CellValue>, string, string]>([
  [{ B1: "First half" }, "Name|First half|Q2", "SUM(Sales[First half])-SUM(Sales[Q2])"],
  [{ B1: "q2" }, "Name|q22|Q2", "SUM(Sales[q22])-SUM(Sales[Q2])"],
  [{ B1: "Q2", C1: "Q1" }, "Name|Q2|Q1", "SUM(Sales[Q2])-SUM(Sales[Q1])"],
  [{ A1: "", C1: 2026 }, "Column1|Q1|2026", "SUM(Sales[Q1])-SUM(Sales[2026])"],
])("writing the headers %j gives the table columns the names %s", async (headers, names, formula) => {
  const entries = Object.entries(headers).map(([cell, value]) => ({ path: cellAt(cell), value }));
  const model = edit(await openTable(), (context) => setCellValues(context, entries));
  const { tableColumn } = model.worksheet[0]!.tableParts.tablePart[0]!.table!.tableColumns!;
  expect(tableColumn.map(({ name }) => name).join("|")).toBe(names);
  // Each header cell must hold a shared string, also where a number or nothing was typed.
  expect([0, 1, 2].map((col) => model.sst.si.at(cellsOf(model).numberAt(0, col))).join("|")).toBe(names);
  expect(cellsOf(model).formulaAt(4, 0)?.v_).toBe(formula);
  // A header can't be calculated, so a formula is refused even as an array of one cell.
  for (const operate of [
    type("B1", { formula: "=1" }),
    (context: InstructionContext) => setArrayFormula(context, at("B1"), "=1"),
  ])
    expect(resultOf(model, operate)).toEqual({ ok: false, error: "formula-in-table-header" });
});

// A text becomes the label and removes the function, while a number leaves neither. The last
// formula is the one that the total had before, so the function "sum" stays; MAX is a different
// one and removes it.
test.each<[string, CellValue, object]>([
  ["A5", "Вместе", { totalsRowLabel: "Вместе" }],
  ["A5", 5, {}],
  ["B5", "нет", { totalsRowLabel: "нет" }],
  ["B5", { formula: "=MAX(B2:B4)" }, {}],
  ["B5", { formula: "=SUBTOTAL(109,Budget[План])" }, { totalsRowFunction: "sum" }],
])("after total cell %s was changed to %j, the table stores the new total", async (cell, value, total) => {
  const budget = await openWorkbook(generatedWorkbooks["generated-budget.xlsx"]!());
  const saved = await saveAndReopen(edit(budget, type(cell, value)));
  // The id and the name are taken out, so that anything else stored for the column must be
  // expected.
  const { id, name, ...column } =
    saved.worksheet[0]!.tableParts.tablePart[0]!.table!.tableColumns!.tableColumn[cellAt(cell)[2]]!;
  expect(column).toEqual(total);
});

test("formulas can be rewritten so that each cell has its own formula and keeps its value", async () => {
  // The second argument closes the tag itself, either with a formula text or with "/>".
  const shared = (r: string, formula: string) => `<c r="${r}"><f t="shared" ${formula}<v>7</v></c>`;
  const before = await openSheet(`
    <row r="1">${shared("A1", 'si="0" ref="A1:A2">B1+1</f>')}<c r="C1"><f>sum(B:B)</f><v>7</v></c></row>
    <row r="2">${shared("A2", 'si="0"/>')}${shared("B2", 'si="5"/>')}<c r="C2"><f>1+1</f><v>2</v></c></row>`);
  const cells = (model: SpreadsheetModel) =>
    ["A1", "C1", "A2", "B2", "C2"].map((name) => {
      const { f, v } = cellsOf(model).cell(cellAt(name)[1], cellAt(name)[2])!;
      return `${f?.t ?? ""} ${f?.v_ ?? "-"} ${v?.v_}`;
    });
  const rewritten = edit(before, rewriteWorkbookFormulas);
  // A2 gets the shared formula moved down by a row, B2+1. No formula is defined for the number 5
  // that B2 refers to, so B2 loses its formula and keeps the value 7.
  expect(cells(rewritten)).toEqual([" B1+1 7", " SUM(B:B) 7", " B2+1 7", " - 7", " 1+1 2"]);
  // A second pass finds nothing to rewrite and must return the same model object, not an equal
  // copy.
  expect(edit(rewritten, rewriteWorkbookFormulas)).toBe(rewritten);
  // With true, C1 keeps its lowercase spelling.
  expect(cells(edit(before, (context) => rewriteWorkbookFormulas(context, true)))[1]).toBe(" sum(B:B) 7");
});
