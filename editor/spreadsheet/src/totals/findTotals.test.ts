/*
 * Checks where `findTotals` puts totals and which cells they read. Each test builds a small
 * worksheet as XML, opens it as a model and compares the totals, written as `cell=range`, with the
 * expected text. The cases go from plain blocks of numbers to existing totals, headers, filters
 * and tables.
 */
import { fromA1Text, toA1Text } from "@zorvy/ranges";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { findTotals, type Total } from "./findTotals.ts";

/**
 * All cells contain 1, because these tests depend on which cells are filled and not on the
 * amounts.
 */
const cell = (address: string) => `<c r="${address}"><v>1</v></c>`;
/**
 * Takes the columns as single letters: `row(3, "ABE")` fills A3, B3 and E3 and leaves a gap
 * between them.
 */
const row = (number: number, columns: string) =>
  `<row r="${number}">${[...columns].map((column) => cell(column + number)).join("")}</row>`;
/**
 * Leaves out `others`, so the test of grand totals builds its own texts.
 */
const describeTotals = (totals: readonly Total[]) =>
  totals.map(({ cell: [at, column], range }) => `${toA1Text([at, column, at, column])}=${toA1Text(range)}`).join(" ");

// The data has rows of different lengths, so the target depends on the selection. For A1:B3, row 4
// is occupied and the totals move to row 5, yet they still read just the selected rows. In E1:G4,
// the last row and column are empty and receive the totals themselves, with G4 adding up the row
// of totals.
it.each([
  ["A1:B3", "A5=A1:A3 B5=B1:B3"],
  ["A1:C1", "D1=A1:C1"],
  ["A1:B2", "A5=A1:A2 B5=B1:B2"],
  ["E1:G4", "E4=E1:E3 F4=F1:F3 G1=E1:F1 G2=E2:F2 G3=E3:F3 G4=E4:F4"],
  ["A1:B9", "A9=A1:A8 B9=B1:B8"],
  ["A:B", "A5=A1:A4 B5=B1:B4"],
  ["1:2", "G1=A1:F1 G2=A2:F2"],
  ["A5", "A5=A1:A4"],
  ["A4", "A4=A1:A3"],
  ["D2", "D2=A2:C2"],
  ["H9", ""],
  ["A5:C5", "A5=A1:A4 B5=B1:B4 C5=C1:C4"],
  ["D1:D3", "D1=A1:C1 D2=A2:C2 D3=A3:C3"],
])("the totals of %s are %s", async (selection, totals) => {
  const rows = [row(1, "ABCEF"), row(2, "ABCE"), row(3, "ABE"), row(4, "AB")].join("");
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>` } });
  expect(describeTotals(findTotals(model, 0, fromA1Text(selection)!))).toBe(totals);
});

// D2 lies below D1, which sums up its own row, so D2 does the same for row 2 instead of repeating
// D1. E1 gets nothing, since D1 to its left is already the total of all the cells before it.
it.each([
  ["D2", "A2:C2"],
  ["F2", "A2:E2"],
  ["H2", "F2:G2"],
  ["E1", undefined],
])("next to the totals of a row, %s sums up %s", async (address, range) => {
  const totals = `<c r="D1"><f>SUM(A1:C1)</f></c><c r="F1"><f>SUM(A1:E1)</f></c>${cell("G1")}<c r="H1"><f>SUM(G1)</f></c>`;
  const rows = row(1, "ABC").replace("</row>", `${totals}</row>`) + row(2, "ABCG");
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>` } });
  const [total] = findTotals(model, 0, fromA1Text(address)!);
  expect(total && toA1Text(total.range)).toBe(range);
});

// Searching upwards from A6, its formula covers A4:A5, so the search goes on at A3, which covers
// A1:A2. No loose numbers remain, so the grand total reads A3 and A6 and counts no amount twice.
// An empty row in between, as for A8, makes no difference.
it.each([
  ["A7", "A7=A3,A6"],
  ["A7:C7", "A7=A3,A6 B7=B3,B6"],
  ["A8", "A8=A3,A6"],
])("below several lists, the totals of %s sum up the totals of the lists: %s", async (selection, totals) => {
  const sum = (address: string, range: string) => `<c r="${address}"><f>SUM(${range})</f><v>2</v></c>`;
  const rows = `${row(1, "AB")}${row(2, "AB")}<row r="3">${sum("A3", "A1:A2")}${sum("B3", "B1:B2")}</row>
    ${row(4, "AB")}${row(5, "AB")}<row r="6">${sum("A6", "A4:A5")}${sum("B6", "B4:B5")}</row>`;
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>` } });
  const found = findTotals(model, 0, fromA1Text(selection)!);
  const texts = found.map(({ cell: [at, column], range, others = [] }) => {
    return `${toA1Text([at, column, at, column])}=${[range, ...others].map(toA1Text)}`;
  });
  expect(texts.join(" ")).toBe(totals);
});

// Column A counts up by one and column B contains dates, so neither is totalled. C holds the
// squares 1, 4 and 9, which aren't sequential, and D a constant amount. The date in E is not part
// of the total in F1 either.
it.each([
  ["F1", "F1=C1:D1"],
  ["A1:D3", "C4=C1:C3 D4=D1:D3"],
])("next to sequential numbers and dates, the totals of %s are %s", async (selection, totals) => {
  const styles = '<cellXfs><xf/><xf numFmtId="14"/></cellXfs>';
  const rows = [1, 2, 3].map(
    (at) =>
      `<row><c><v>${at}</v></c><c s="1"><v>${45000 + at}</v></c><c><v>${at * at}</v></c><c><v>5</v></c><c s="1"><v>45000</v></c></row>`,
  );
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows.join("")}</sheetData>` }, styles });
  expect(describeTotals(findTotals(model, 0, fromA1Text(selection)!))).toBe(totals);
});

it("returns no totals after the last row of the sheet", async () => {
  // 1,048,576 is the last row that a sheet can have, so a total below it would lie outside the
  // grid.
  const model = await openWorkbook({ sheets: { A: `<sheetData>${row(1048576, "A")}</sheetData>` } });
  expect(findTotals(model, 0, fromA1Text("A:A")!)).toEqual([]);
});

// Headers may be numbers, such as the years 2024 to 2026, but 2050 above 700 and 80 is an amount.
// A row "1 2 3" below the header is skipped as column numbering if the next row starts with text,
// and kept if the first column continues with 2 and 3. A repeated header starts a new section, as
// in B7=B5:B6. In the last case, the VAT formula reads the total above it, so both are added:
// B6=B4:B5.
it.each([
  ["2024 2025 2026|5 7 6|8 9 4", "A4", "A4=A2:A3"],
  ["2024 2025 2026|5 7 6|8 9 4", "A1:D4", "A4=A2:A3 B4=B2:B3 C4=C2:C3 D2=A2:C2 D3=A3:C3 D4=A4:C4"],
  ["2021 5 6|2022 8 9|2023 7 4", "D1", "D1=B1:C1"],
  ["2021 5 6|2022 8 9|2023 7 4", "A1:D4", "B4=B1:B3 C4=C1:C3 D1=B1:C1 D2=B2:C2 D3=B3:C3 D4=B4:C4"],
  ["№ a b c|1 d 100 2|2 e 50 4|3 f 20 5", "A1:E5", "C5=C2:C4 D5=D2:D4 E2=C2:D2 E3=C3:D3 E4=C4:D4 E5=C5:D5"],
  ["a b|c d", "A1:B3", "A3=A1:A2 B3=B1:B2"],
  ["a b c|d 5 6|e 8 9", "A1:D4", "B4=B2:B3 C4=C2:C3 D2=B2:C2 D3=B3:C3 D4=B4:C4"],
  ["150 20|30 40|50 70", "A4", "A4=A1:A3"],
  ["a b c|d 5 6|e ill 9|f 7 ill", "B5", "B5=B2:B4"],
  ["a b c|d 5 6|e ill 9|f 7 ill", "D4", "D4=B4:C4"],
  ["a b c|d 5 6|e ill ill|f 7 8", "B5:C5", "B5=B2:B4 C5=C2:C4"],
  ["a b|d 5|e ill|f 7", "B5", "B5=B2:B4"],
  ["a b c|d _ 6|e 8 9", "B4:C4", "B4=B2:B3 C4=C2:C3"],
  ["a b c|d _ _|e 8 9", "B4:C4", "B4=B2:B3 C4=C2:C3"],
  ["a b c|1 2 3|d 5 6|e 8 9", "B5:C5", "B5=B3:B4 C5=C3:C4"],
  ["a b c|1 2 3|2 5 6|3 8 9", "B5:C5", "B5=B2:B4 C5=C2:C4"],
  ["a b|c 5|d 6|e b|f 7|g 8", "B7", "B7=B5:B6"],
  ["a b c|1 2 3|d 5 6|a b c|1 2 3|e 8 9|f 4 2", "B8:C8", "B8=B6:B7 C8=C6:C7"],
  ["a b|c 2050|d 700|e 80", "B2:B4", "B5=B2:B4"],
  ["a 2050|b 700|c 80", "A1:B4", "B4=B1:B3"],
  ["a b c d|e 5 _ 7|f _ _ 8|g _ _ 9|h 6 _ _|i _ _ 3", "B7", "B7=B2:B6"],
  ["a b _ c|d 1 _ 5|e 2 _ _|f 3 _ 6", "D5", "D5=D2:D4"],
  ["a _ b _ c|d _ _ _ 5|e _ _ _ _|f _ _ _ 6", "E5", "E5=E2:E4"],
  ["a b c Total|d 5 6 _|e 7 8 _|Total _ _ _", "A1:D4", "B4=B2:B3 C4=C2:C3 D2=B2:C2 D3=B3:C3 D4=B4:C4"],
  ["a b c Total|d 5 6 _|e 7 8 _|Total _ _ _", "A4:C4", "B4=B2:B3 C4=C2:C3"],
  ["a 1 2 3 4|b 8 off 8 8|c 7 off 8 8", "F2", "F2=B2:E2"],
  ["a b|c 5|d 6", "C2", ""],
  ["a _ _ a|b c _ d|e 5 _ 6|f 7 _ _|_ _ _ 8|g _ _ 9|b c _ _|h 1 _ _|i 2 x _|j 3 _ _", "B11", "B11=B8:B10"],
  ["a _ a|b c d|e 5 6|f 7 x|g _ 9|b c 8|h 1 _|i 2 _", "B9", "B9=B7:B8"],
  ["a b|c 5|d 7|Total =SUM(B2:B3)|VAT =B4*0.2", "B6", "B6=B4:B5"],
])("in the data %s, the totals of %s exclude headers: %s", async (list, selection, totals) => {
  // Anything with a digit becomes a number, "_" a cell without a value, and "=" starts a formula
  // with the stored result 1. Other words become text.
  const toCell = (text: string) =>
    text.startsWith("=")
      ? `<c><f>${text.slice(1)}</f><v>1</v></c>`
      : /[\d_]/.test(text)
        ? `<c><v>${text.replace("_", "")}</v></c>`
        : `<c t="inlineStr"><is><t>${text}</t></is></c>`;
  const rows = list.split("|").map((line) => `<row>${line.split(" ").map(toCell).join("")}</row>`);
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows.join("")}</sheetData>` } });
  expect(describeTotals(findTotals(model, 0, fromA1Text(selection)!))).toBe(totals);
});

// Rows 3 and 4 are the visible ones. The selection B3:B4 is extended by the hidden row 2 above and
// the hidden rows 5 and 6 below, so the total goes to B7 and reads B2:B6.
it.each([
  ["B3:B4", "B7=B2:B6"],
  ["B7", "B7=B2:B6"],
])("totals all rows of a filtered list if the visible ones are selected: %s", async (selection, totals) => {
  const heading = '<row r="1"><c r="B1" t="inlineStr"><is><t>Sum</t></is></c></row>';
  const rows = [2, 3, 4, 5, 6].map((at) => {
    const isHidden = [2, 5, 6].includes(at);
    return row(at, "AB").replace("<row", `<row${isHidden ? ' hidden="1"' : ""}`);
  });
  const filter = `<autoFilter ref="A1:B6"><filterColumn colId="0"><filters><filter val="1"/></filters></filterColumn></autoFilter>`;
  const model = await openWorkbook({ sheets: { A: `<sheetData>${heading}${rows.join("")}</sheetData>${filter}` } });
  expect(describeTotals(findTotals(model, 0, fromA1Text(selection)!))).toBe(totals);
});

// The tables A1:B3 and A4:B6 have no empty row between them. B6 belongs to the second one, so the
// total starts below its header "Expenses" and leaves out 5 and 6.
it("totals only the table above, although another one touches it", async () => {
  const text = (content: string) => `<c t="inlineStr"><is><t>${content}</t></is></c>`;
  const rows = ["Income", 5, 6, "Expenses", 7, 8].map((value, at) => {
    return `<row>${text(`Item ${at}`)}${typeof value === "string" ? text(value) : `<c><v>${value}</v></c>`}</row>`;
  });
  const tables = ["A1:B3", "A4:B6"].map((ref, at) => {
    const content = `<table id="${at + 1}" name="T${at}" displayName="T${at}" ref="${ref}"/>`;
    const part = { content, type: "table", from: "xl/worksheets/sheet1.xml", id: `rId${at + 1}` } as const;
    // The ids rId1 and rId2 must match those in `tableParts` below, which link the sheet to its
    // tables.
    return [`xl/tables/table${at + 1}.xml`, part];
  });
  const parts = '<tableParts><tablePart r:id="rId1"/><tablePart r:id="rId2"/></tableParts>';
  const model = await openWorkbook({
    sheets: { A: `<sheetData>${rows.join("")}</sheetData>${parts}` },
    parts: Object.fromEntries(tables),
  });
  expect(describeTotals(findTotals(model, 0, fromA1Text("B7")!))).toBe("B7=B5:B6");
});
