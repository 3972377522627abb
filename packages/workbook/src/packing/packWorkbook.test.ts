/*
 * Sends workbooks read from generated files through `packWorkbook` and `unpackWorkbook` in one
 * process, and compares the result with the input.
 */
import { ArchiveReader } from "@zorvy/core-contracts";
import { runToEnd, unwrap } from "@zorvy/utils";
import { expect, it } from "vitest";
import { readSpreadsheetPackage } from "../package/readSpreadsheetPackage.ts";
import { workbookFile } from "../testing/openWorkbook.ts";
import { packWorkbook, unpackWorkbook } from "./packWorkbook.ts";

const read = async (...made: Parameters<typeof workbookFile>) =>
  unwrap(await readSpreadsheetPackage(unwrap(ArchiveReader.open(await workbookFile(...made)))));

it("a workbook is transferred completely, with its long arrays in small pieces", async () => {
  // A link weighs over 3, one for the object and more than one for each of its two strings, so
  // 12,000 links exceed the 20,000 of a piece and the list is cut.
  const links = Array.from({ length: 12_000 }, (_, row) => `<hyperlink ref="A${row + 1}" location="B${row + 1}"/>`);
  const cells = '<sheetData><row r="2"><c r="B2" t="s"><v>0</v></c><c r="C2"><f>1+1</f><v>2</v></c></row></sheetData>';
  const { model, source } = await read({
    sheets: { Links: `${cells}<hyperlinks>${links.join("")}</hyperlinks>`, Empty: "<sheetData/>" },
    strings: ["текст"],
  });
  const workbook = { model: { ...model, worksheet: [undefined, ...model.worksheet] }, source };
  const pieces = packWorkbook(workbook);
  const unpacked = runToEnd(unpackWorkbook(pieces));
  expect(JSON.stringify(unpacked)).toBe(JSON.stringify(workbook));
  // JSON writes `undefined` in an array as `null`, so the comparison of texts can't tell them
  // apart. Row and column count from 0, which makes C2 (1, 2).
  expect([unpacked.model.worksheet[0], unpacked.model.worksheet[1]!.sheetData.numberAt(1, 2)]).toEqual([undefined, 2]);
  expect(Math.max(...pieces.map(({ bytes }) => bytes.length))).toBeLessThan(JSON.stringify(model).length / 1.5);
});

it("an empty string list can still grow after the transfer", async () => {
  const unpacked = runToEnd(
    unpackWorkbook(packWorkbook(await read({ sheets: { Empty: "<sheetData/>" }, strings: [] }))),
  );
  expect([...unpacked.model.sst.si]).toEqual([]);
});
