import { fromA1Text, toA1Text } from "@zorvy/ranges";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { findTotals } from "./findTotals.ts";

const cell = (address: string) => `<c r="${address}"><v>1</v></c>`;
const row = (number: number, columns: string) =>
  `<row r="${number}">${[...columns].map((column) => cell(column + number)).join("")}</row>`;

it.each([
  ["A1:B3", "A5=A1:A3 B5=B1:B3"],
  ["A1:C1", "D1=A1:C1"],
  ["A1:B2", "A5=A1:A2 B5=B1:B2"],
  ["E1:G4", "E4=E1:E3 F4=F1:F3 G1=E1:F1 G2=E2:F2 G3=E3:F3 G4=E4:F4"],
  ["A1:B9", "A9=A1:A8 B9=B1:B8"],
  ["A:B", "A5=A1:A4 B5=B1:B4"],
  ["1:2", "G1=A1:F1 G2=A2:F2"],
  ["A5", "A5=A1:A4"],
  ["D2", "D2=A2:C2"],
  ["H9", ""],
  ["A5:C5", "A5=A1:A4 B5=B1:B4"],
  ["D1:D3", "D1=A1:C1 D2=A2:C2"],
])("totals of %s are %s", async (selection, totals) => {
  const rows = [row(1, "ABCEF"), row(2, "ABCE"), row(3, "ABE"), row(4, "AB")].join("");
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>` } });
  const found = findTotals(model.worksheet[0]!.sheetData, fromA1Text(selection)!);
  const text = found.map(({ cell: [at, column], range }) => `${toA1Text([at, column, at, column])}=${toA1Text(range)}`);
  expect(text.join(" ")).toBe(totals);
});

it.each([
  ["D2", "A2:C2"],
  ["F2", "F1"],
])("below the total of a row, %s sums up %s", async (address, range) => {
  const totals = `<c r="D1"><f>SUM(A1:C1)</f></c><c r="F1"><f>SUM(A1:E1)</f></c>`;
  const rows = row(1, "ABC").replace("</row>", `${totals}</row>`) + row(2, "ABC");
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>` } });
  const [total] = findTotals(model.worksheet[0]!.sheetData, fromA1Text(address)!);
  expect(toA1Text(total!.range)).toBe(range);
});

it("finds no place behind the last row", async () => {
  const model = await openWorkbook({ sheets: { A: `<sheetData>${row(1048576, "A")}</sheetData>` } });
  expect(findTotals(model.worksheet[0]!.sheetData, fromA1Text("A:A")!)).toEqual([]);
});
