/*
 * Checks that totals and other sums over a whole list still cover it after lines or cells are
 * inserted at its edges, while references to less than the list don't grow. The tests build a
 * small sheet from cell markup, apply operations and compare the resulting formulas or formats.
 * Indexes are zero-based but references count from 1, so `insertRows(context, 0, 4, 5)` adds rows
 * 5 and 6 to the first sheet.
 */
import { ShiftAxis } from "@zorvy/ranges";
import type { WorksheetNode } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { insertCopiedCells } from "../clipboard/insertCopiedCells.ts";
import { moveLines } from "../clipboard/moveLines.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { at, contentsOf, edit, openSheet } from "../testing/sheetFixtures.ts";
import { insertCells, insertColumns, insertRows } from "./shiftCells.ts";

const formula = (text: string) => `<c><f>${text}</f></c>`;
const number = "<c><v>1</v></c>";
/**
 * A cell without text repeats the formula of C4 relative to its own place, so C5 reads
 * AVERAGE(A3:A4).
 */
const shared = (text: string) => `<c><f t="shared" si="0"${text ? ' ref="C4:C5"' : ""}>${text}</f></c>`;

/** Three data rows with their sums, a total and a tax below, and a running average next to them. */
const rows = `<row><c t="s"><v>0</v></c><c t="s"><v>0</v></c></row>
  <row>${number}${number}${formula("SUM(A2:B2)")}</row><row>${number}${number}${formula("SUM(A3:B3)")}</row>
  <row>${number}${number}${shared("AVERAGE(A2:A3)")}</row>
  <row>${formula("SUM(A2:A4)")}${formula("A4")}${shared("")}</row><row>${formula("SUM(A2:A4)*0.2")}${formula("SUM(B$2:B$4)")}</row>`;

// `=A4` refers to a single cell, so it follows that cell but doesn't grow as the sums do. Rows
// above the header aren't part of the list, so there the sums only move, to A4:A6. Inserting cells
// in column A alone leaves the formulas of column B in rows 5 and 6, hence the dots for empty
// cells.
test.each<[string, string[], (context: InstructionContext) => unknown]>([
  ["right above it", ["=SUM(A2:A6) =A4", "=SUM(A2:A6)*0.2 =SUM(B$2:B$6)"], (context) => insertRows(context, 0, 4, 5)],
  ["below the header", ["=SUM(A2:A6) =A6", "=SUM(A2:A6)*0.2 =SUM(B$2:B$6)"], (context) => insertRows(context, 0, 1, 2)],
  ["above the header", ["=SUM(A4:A6) =A6", "=SUM(A4:A6)*0.2 =SUM(B$4:B$6)"], (context) => insertRows(context, 0, 0, 1)],
  [
    "in one column",
    ["=SUM(A2:A6) .", "=SUM(A2:A6)*0.2 ."],
    (context) => insertCells(context, at("A5:A6"), ShiftAxis.Y),
  ],
  [
    "below the header of one column",
    ["=SUM(A2:A6) .", "=SUM(A2:A6)*0.2 ."],
    (context) => insertCells(context, at("A2:A3"), ShiftAxis.Y),
  ],
  [
    "as copies",
    ["=SUM(A2:A6) =A4", "=SUM(A2:A6)*0.2 =SUM(B$2:B$6)"],
    (context) => insertCopiedCells(context, at("2:3"), at("5:5"), ShiftAxis.Y),
  ],
])("a total includes rows that are inserted %s", async (_, totals, operate) => {
  const model = edit(await openSheet(rows, { strings: ["Costs"] }), operate);
  expect(contentsOf(model, "A7:B8")).toEqual(totals);
});

// The row above the new one decides. A year counts as a header although it's a number, and so does
// the total of another list. Data or a blank row doesn't, so in the last two cases the sum only
// moves down, for example from B3:B4 to B4:B5.
test.each([
  ["a heading in another column", "Rent .|1 2|1 3|Total =SUM(B2:B3)", 1, "=SUM(B2:B4)"],
  ["a year", "Rent 2024|1 2|1 3|Total =SUM(B2:B3)", 1, "=SUM(B2:B4)"],
  ["the total of another list", "1 2|1 3|Total =SUM(B1:B2)|1 4|1 5|Total =SUM(B4:B5)", 3, "=SUM(B4:B6)"],
  ["another list", "1 2|1 3|1 4|1 5|Total =SUM(B3:B4)", 2, "=SUM(B4:B5)"],
  ["a blank row", ". .|1 2|1 3|Total =SUM(B2:B3)", 1, "=SUM(B3:B4)"],
])("a total includes rows that are inserted between its first row and %s: %s", async (_, list, at, total) => {
  const toCell = (text: string) =>
    text === "."
      ? "<c/>"
      : text.startsWith("=")
        ? formula(text.slice(1))
        : /^\d/.test(text)
          ? `<c><v>${text}</v></c>`
          : `<c t="str"><v>${text}</v></c>`;
  const content = list.split("|").map((row) => `<row>${row.split(" ").map(toCell).join("")}</row>`);
  const model = edit(await openSheet(content.join("")), (context) => insertRows(context, 0, at));
  // The total was in the last row, and the inserted row pushed it down by one.
  expect(contentsOf(model, `B${content.length + 1}`)).toEqual([total]);
});

test("a row that is inserted above a total has the format and the drop-down list of the data rows", async () => {
  const model = await openSheet(`<row><c s="1"/></row><row><c s="1"/></row><row><c s="2"><f>SUM(A1:A2)</f></c></row>`, {
    styles: "<cellXfs><xf/><xf/><xf/></cellXfs>",
    after: `<dataValidations><dataValidation type="list" sqref="A1:A2"><formula1>"x"</formula1></dataValidation></dataValidations>`,
  });
  const { worksheet } = edit(model, (context) => insertRows(context, 0, 2, 2, "after"));
  const [{ sheetData, dataValidations }] = worksheet as [WorksheetNode];
  // The total below has style 2, so style 1 shows that the data rows were the model.
  expect([sheetData.styleAt(2, 0), dataValidations?.dataValidation[0]?.sqref]).toEqual([1, ["A1:A3"]]);
});

test("a total includes a row that is moved to the end of its data, and a column that is inserted before it", async () => {
  const model = await openSheet(rows, { strings: ["Costs"] });
  expect(
    contentsOf(
      edit(model, (context) => moveLines(context, at("2:2"), 4)),
      "A5:A6",
    ),
  ).toEqual(["=SUM(A2:A4)", "=SUM(A2:A4)*0.2"]);
  // `edit` left `model` unchanged, so this starts from the original row order again.
  const wider = edit(model, (context) => insertColumns(context, 0, 2));
  expect(contentsOf(wider, "D2:D5")).toEqual(["=SUM(A2:C2)", "=SUM(A3:C3)", "=AVERAGE(A2:A3)", "=AVERAGE(A3:A4)"]);
});

// D1:F1 sum the data rows, the header with the data rows, and the first data row alone. The first
// two grow to row 4. The third covers only a part, so it just follows its row, to B3 if that is
// pushed down.
test.each([
  ["above its totals", 3, "=SUM(B2:B4) =SUM(B1:B4) =SUM(B2:B2)"],
  ["below its header", 1, "=SUM(B2:B4) =SUM(B1:B4) =SUM(B3:B3)"],
])("sums next to a table include a row that is inserted %s", async (_, row, expected) => {
  const content = `<table id="1" name="Costs" displayName="Costs" ref="A1:B4" totalsRowCount="1"><tableColumns>
    <tableColumn id="1" name="Item"/><tableColumn id="2" name="Cost" totalsRowFunction="sum"/></tableColumns></table>`;
  const line = (item: string, cost: string) => `<row><c t="str"><v>${item}</v></c>${cost}</row>`;
  const sums = ["B2:B3", "B1:B3", "B2:B2"].map((range) => formula(`SUM(${range})`)).join("");
  const model = await openSheet(
    `${line("Item", `<c t="str"><v>Cost</v></c><c/>${sums}`)}${line("Rent", number)}${line("Food", number)}
    ${line("Total", formula("SUBTOTAL(109,Costs[Cost])"))}`,
    {
      after: `<tableParts><tablePart r:id="rId1"/></tableParts>`,
      parts: { "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } },
    },
  );
  expect(
    contentsOf(
      edit(model, (context) => insertRows(context, 0, row)),
      "D1:F1",
    ),
  ).toEqual([expected]);
});
