/*
 * Checks how a table grows when entries land right below it, and what happens to its column
 * formula, formats, validation and the references that read it. Each test builds a fresh workbook
 * with `openList`, passes it to `edit` with deferred operations that run in the given order, and
 * compares the returned model with expected ranges, texts or format codes. Order matters, since a
 * label typed first can add a row that a total typed next to it takes away again. Some tests edit
 * a result further and then go on reading the earlier model, so they rely on `edit` leaving its
 * input unchanged.
 */
import { formulaTextAt } from "@zorvy/instructions";
import { rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { moveLines } from "../clipboard/moveLines.ts";
import { pasteCells } from "../clipboard/pasteCells.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { fillRange } from "../filling/fillRange.ts";
import { mergeSelections } from "../merges/mergeSelections.ts";
import { setSheetProtection } from "../sheets/sheets.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { at, cellAt, contentsOf, edit, openSheet } from "../testing/sheetFixtures.ts";
import { writeCellText } from "../typing/writeCellText.ts";

type Operation = (context: InstructionContext) => unknown;

/**
 * Formulas passed here are in the user's language, with Russian function names and semicolons,
 * while the expected texts further down are in the stored English form.
 */
const type =
  (cell: string, text: string): Operation =>
  (context) =>
    writeCellText(context, cellAt(cell), text);

/**
 * Each further argument is one row, written to the right and downwards from `cell`.
 */
const paste =
  (cell: string, ...rows: (string | number)[][]): Operation =>
  (context) =>
    pasteCells(context, at(cell), { rows: rows.map((row) => row.map((value) => ({ value }))) });

const cut =
  (from: string, to: string): Operation =>
  (context) =>
    buildClipboardRange(context, at(from), at(to), { cut: true });

/**
 * A table in A1:C3 with a percentage column, whose cells below the table have another format, and a column that doubles
 * it. Formulas read the whole table, a part of it, and a defined name.
 */
function openList(): Promise<SpreadsheetModel> {
  const names = ["Item", "Part", "Double"];
  // The one column formula is written as seen from the first data row, so `B2*2` has to become
  // `B4*2` when it is filled into row 4.
  const content = `<table id="1" displayName="Costs" ref="A1:C3"><autoFilter ref="A1:C3"/><tableColumns>
    <tableColumn id="1" name="Item"/><tableColumn id="2" name="Part"/>
    <tableColumn id="3" name="Double"><calculatedColumnFormula>B2*2</calculatedColumnFormula></tableColumn></tableColumns></table>`;
  // Column B has style 1 (0%) in these rows, but the column itself has style 2 (0.00%). This
  // difference shows whether a new cell took its format from a table row or only inherited it from
  // the column.
  const row = (r: number, more: string) =>
    `<row r="${r}"><c r="A${r}"><v>${r}</v></c><c r="B${r}" s="1"><v>0.5</v></c><c r="C${r}"><f>B${r}*2</f></c>${more}</row>`;
  const formula = (cell: string, text: string) => `<c r="${cell}"><f>${text}</f></c>`;
  return openSheet(
    `<row r="1">${names.map((_, at) => `<c t="s"><v>${at}</v></c>`).join("")}${formula("E1", "SUM(B2:B3)")}${formula("F1", "SUM(B2:B2,B3)")}</row>
    ${row(2, formula("E2", "SUM(Data!$B$1:$B$3)"))}${row(3, formula("E3", "SUM(B$2:B3)"))}`,
    {
      strings: names,
      styles: `<cellXfs><xf/><xf numFmtId="9"/><xf numFmtId="10"/></cellXfs>`,
      before: `<cols><col min="2" max="2" style="2"/></cols>`,
      workbook:
        "<definedNames><definedName name='Parts'>Data!$B$2:$B$3</definedName><definedName name='Rate'>Data!$F$1</definedName></definedNames>",
      after: `<dataValidations><dataValidation type="decimal" operator="lessThan" showErrorMessage="1" sqref="B2:B3"><formula1>50000</formula1></dataValidation></dataValidations>
        <tableParts><tablePart r:id="rId1"/></tableParts>`,
      parts: { "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } },
    },
  );
}

// The second value is the expected range of both the table and its filter. Blank rows between
// pasted entries count, but those after the last one don't: five rows pasted at A4 with data in
// the second and fourth fill rows 5 and 7, so the table ends at C7, not C8.
test.each<[string, string, ...Operation[]]>([
  ["typing an entry below it", "A1:C4", type("A4", "Rent")],
  ["typing two entries, one below the other", "A1:C5", type("B4", "5"), type("A5", "Food")],
  ["typing a formula that reads single cells", "A1:C4", type("B4", "=B2*Rate")],
  ["pasting rows below it", "A1:C7", paste("A4", ["", ""], ["Rent", 1], ["", ""], ["", 2], ["", ""])],
  ["copying its rows below it", "A1:C5", (context) => buildClipboardRange(context, at("A2:C3"), at("A4"))],
  ["filling cells downwards", "A1:C6", (context) => fillRange(context, at("A2:A3"), at("A2:A6"))],
  ["typing a total of its cells", "A1:C3", type("B4", "=СУММ(B2:B3)"), type("A4", "1")],
  ["typing a total of the whole table", "A1:C3", type("B4", "=СУММ(Costs)")],
  ["typing a total of a whole column of the sheet", "A1:C3", type("B4", "=СУММ(E:E)")],
  ["typing the label of a total", "A1:C3", type("A4", "Итого за год")],
  [
    "typing a label and then a subtotal",
    "A1:C3",
    type("A4", "Расходы"),
    type("B4", "=ПРОМЕЖУТОЧНЫЕ.ИТОГИ(9;Costs[Part])"),
  ],
  ["typing a label and then a total of cells", "A1:C3", type("A4", "Расходы"), type("B4", "=СУММ(B2:B3)")],
  ["typing a label and then a total of a defined name", "A1:C3", type("A4", "Расходы"), type("B4", "=СУММ(Parts)")],
  [
    "typing several labels and then a total",
    "A1:C3",
    type("A4", "Расходы"),
    type("A5", "Доля"),
    type("C4", "=СУММ([Double])"),
  ],
  ["typing a label and then a share of the total", "A1:C4", type("A4", "Rent"), type("C4", "=B4/СУММ(Costs[Part])")],
  ["typing a label and then a formula that looks it up", "A1:C4", type("A4", "Rent"), type("B4", "=ВПР(A4;A$2:B3;2)")],
  ["pasting a row and a total", "A1:C4", paste("A4", ["Rent", 1], ["Итого", 2])],
  ["pasting a row that is wider than the table", "A1:C3", paste("A4", ["a", 1, 2, 3])],
  ["typing a text two rows below it", "A1:C3", type("A5", "Rent")],
  ["typing a text to the right of it", "A1:C3", type("D4", "Rent")],
  [
    "typing texts that aren't right below it",
    "A1:C3",
    type("D4", "x"),
    type("B5", "y"),
    paste("A4", [""]),
    type("A5", "Note"),
  ],
  [
    "typing into a merged cell below it",
    "A1:C3",
    (context) => mergeSelections(context, 0, [rangeOf(at("A4:B4"))]),
    type("A4", "Rent"),
  ],
  [
    "typing below it on a protected sheet",
    "A1:C3",
    (context) => setSheetProtection(context, 0, { sheet: true }),
    type("A4", "Rent"),
  ],
])("after %s, the table covers %s", async (_, ref, ...operations) => {
  const { table } = edit(await openList(), ...operations).worksheet[0]!.tableParts.tablePart[0]!;
  expect([table!.ref, table!.autoFilter!.ref]).toEqual([ref, ref]);
});

// The column formula follows moved cells only if all the cells that it reads move: B2 alone going
// to H2 changes nothing, while B2:B3 going to H7 makes the first row read H7.
test.each<[string, string, Operation]>([
  ["the last row is moved to the top", "B2*2", (context) => moveLines(context, at("3:3"), 1)],
  ["the first row is moved to the end", "B2*2", (context) => moveLines(context, at("2:2"), 3)],
  ["all rows are moved out of the table", "B2*2", (context) => moveLines(context, at("2:3"), 6)],
  ["a row is cut and pasted over another", "B2*2", cut("A3:C3", "A2")],
  ["one of the cells that it reads is moved", "B2*2", cut("B2", "H2")],
  ["all cells that it reads are moved", "H7*2", cut("B2:B3", "H7")],
])("when %s, the formula of the table column becomes %s", async (_, formula, operation) => {
  const { table } = edit(await openList(), operation).worksheet[0]!.tableParts.tablePart[0]!;
  expect(table!.tableColumns!.tableColumn[2]!.calculatedColumnFormula!.v_).toBe(formula);
});

test("a typed row gets the formatting, rules and formulas of the last row, and formulas that read the whole table include it", async () => {
  const model = edit(await openList(), type("B4", "5"));
  // The 5 becomes 0.05 because the cell gets the percentage format before the text is read. A dot
  // stands for an empty cell.
  expect(contentsOf(model, "A4:C4")).toEqual([". 0.05 =B4*2"]);
  expect(cellFormatAt(model, cellAt("B4")).formatCode).toBe("0%");
  // A date isn't scaled like a percentage: 1 February 2026 is stored as day 46054.
  expect(contentsOf(edit(model, type("B5", "01.02.2026")), "B5")).toEqual(["46054"]);
  const { dataValidations } = model.worksheet[0]!;
  expect(dataValidations.dataValidation[0]!.sqref).toEqual(["B2:B4"]);
  // Only E1 and E2 grow. F1 reads the rows in two pieces, and the mixed reference in E3 keeps its
  // end, too.
  expect(contentsOf(model, "E1:F3")).toEqual([
    "=SUM(B2:B4) =SUM(B2:B2,B3)",
    "=SUM(Data!$B$1:$B$4) .",
    "=SUM(B$2:B3) .",
  ]);
  expect(model.workbook.definedNames.definedName[0]!.v_).toBe("Data!$B$2:$B$4");
  // As a percentage, 6000000 is 60000, which breaks the rule of staying below 50000. The entry is
  // refused, so the sum must not reach B5.
  expect(formulaTextAt(edit(model, type("B5", "6000000")).worksheet[0]!.sheetData, 0, 4)).toBe("SUM(B2:B4)");
});

test("when a total is typed next to its label, the table gives up the row that it had added for the label", async () => {
  const [before, after] = [
    await openList(),
    edit(await openList(), type("A4", "Расходы"), type("B4", "=СУММ([Part])")),
  ];
  // C4 has to be empty again, because the row added for the label had brought the column formula
  // with it.
  expect(contentsOf(after, "A4:C4")).toEqual(["Расходы =SUM(Costs[Part]) ."]);
  expect(contentsOf(after, "E1:F3")).toEqual(contentsOf(before, "E1:F3"));
  expect(after.worksheet[0]!.dataValidations).toEqual(before.worksheet[0]!.dataValidations);
  expect(after.workbook.definedNames).toEqual(before.workbook.definedNames);
});

// Row 2 has no data row above it and row 3 has none below, so the two cases take the formatting
// from opposite directions.
test.each([2, 3])(
  "typing into row %i of a table after it was cut restores the formatting, rules and formulas of the other rows",
  async (row) => {
    const model = edit(await openList(), cut(`A${row}:C${row}`, "H9"), type(`B${row}`, "5"));
    expect(contentsOf(model, `A${row}:C${row}`)).toEqual([`. 0.05 =B${row}*2`]);
    expect(cellFormatAt(model, cellAt(`B${row}`)).formatCode).toBe("0%");
    // The refused entry leaves the earlier 0.05, which shows that the validation is back, too.
    expect(contentsOf(edit(model, type(`B${row}`, "6000000")), `B${row}`)).toEqual(["0.05"]);
  },
);

test("pasted rows get the formatting of the last row in the cells where nothing was pasted", async () => {
  const model = edit(await openList(), paste("A4", ["Rent"], ["Food", 7]));
  // B4 received no value and takes 0% from row 3. B5 received 7, so it keeps the 0.00% of its
  // column.
  expect(["B4", "B5"].map((cell) => cellFormatAt(model, cellAt(cell)).formatCode)).toEqual(["0%", "0.00%"]);
});
