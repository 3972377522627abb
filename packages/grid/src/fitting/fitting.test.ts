/*
 * Checks the sizes that rows and columns get from their contents: heights for rows that are too
 * low, widths fitted on request, and widths that grow after an edit. Small sheets are built from
 * XML, measured or edited, and compared in pixels. Column widths are stored in digits, so they are
 * multiplied by 7, the digit width of the default font. The font ruler is replaced before anything
 * is measured, because the expected numbers depend on it.
 */
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import {
  columnSpans,
  InstructionContext,
  setColumnWidth,
  setNumberFormat,
  writeCellText,
} from "@zorvy/sheet-operations";
import { createDataValidation, testHost } from "@zorvy/sheet-operations/testing";
import { service } from "@zorvy/signals";
import { runToEnd } from "@zorvy/utils";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterAll, beforeAll, expect, it } from "vitest";
import { computeSheetRowHeights } from "./computeSheetRowHeights.ts";
import { fitColumnWidthsToContent } from "./fitColumnWidthsToContent.ts";
import { growColumnsToNumbers } from "./growColumnsToNumbers.ts";

beforeAll(() => void service.override(fontRuler, FileRuler));
afterAll(() => service.destroy());

const styles = `<fonts><font><sz val="11"/><name val="Calibri"/></font><font><sz val="22"/><name val="Calibri"/></font></fonts>
  <cellXfs><xf/><xf fontId="1"/><xf><alignment wrapText="1"/></xf></cellXfs>`;
const cell = (place: string, style: number, text: string) => `<c r="${place}" s="${style}" t="str"><v>${text}</v></c>`;

it("returns the rows whose contents need more height than the file gives them", async () => {
  const text = "one two three four";
  const rows = ["", 'ht="15"', 'ht="15" customHeight="1"', 'hidden="1"', 'ht="60"']
    .map((more, at) => `<row r="${at + 1}" ${more}>${cell(`A${at + 1}`, 2, text)}</row>`)
    .join("");
  const more = `<row r="6">${cell("A6", 0, text)}</row><row r="7">${cell("A7", 1, "a")}</row>`;
  const model = await openWorkbook({ styles, sheets: { A: `<sheetData>${rows}${more}</sheetData>` } });
  // Rows count from 0. A height of 15 points is 20 pixels, or 23 with the tolerance, so the second
  // row grows to 56. The fifth already has 80, the third has a custom height and the fourth is
  // hidden.
  expect([...runToEnd(computeSheetRowHeights(model, 0, [0, 9]))]).toEqual([
    [0, 56],
    [1, 56],
    [6, 38],
  ]);
});

it("makes columns as wide as their contents", async () => {
  const sheetData = `<row r="1">${cell("A1", 0, "WWWWWWWWWWWW")}${cell("B1", 0, "i")}${cell("D1", 0, "merged and long")}</row>
    <row r="2" hidden="1">${cell("B2", 0, "hidden and long")}</row><row r="3"><c r="E3"><v>123456789012</v></c></row>`;
  const model = await openWorkbook({
    styles,
    sheets: { A: `<sheetData>${sheetData}</sheetData><mergeCells><mergeCell ref="D1:E1"/></mergeCells>` },
  });
  const context = new InstructionContext(model, testHost);
  fitColumnWidthsToContent(context, 0, [0, 9]);
  const width = () => columnSpans(context.worksheet(0), [1, 1])[0]!.column!.width! * 7;
  const plain = width();
  createDataValidation(context, { type: "list", sheetIndex: 0, seqRef: ["B1"], value: '"i"', viewType: "chip" });
  fitColumnWidthsToContent(context, 0, [1, 1]);
  // The chip adds 24 pixels of margin to the same text, which takes the column from 11 to the 35
  // expected below.
  expect(Math.round(width() - plain)).toBe(24);
  const after = context.finish()!.model.worksheet[0]!;
  const pixels = [0, 1, 2, 3, 4].map((col) => Math.round((columnSpans(after, [col, col])[0]!.column?.width ?? 0) * 7));
  // C is empty and D has just a text that is merged across columns, so neither gets a width, which
  // reads as 0. E is fitted to the number below the merge.
  expect(pixels).toEqual([164, 35, 0, 0, 85]);
});

it("widens columns without a custom width for numbers that an edit adds", async () => {
  const context = new InstructionContext(await openWorkbook({ styles, sheets: { A: "<sheetData/>" } }), testHost);
  const widths = () =>
    [0, 1, 2, 3, 4, 5].map((col) =>
      Math.round((columnSpans(context.worksheet(0), [col, col])[0]!.column?.width ?? 0) * 7),
    );
  setColumnWidth(context, 0, [1, 1], 5);
  for (const [col, text] of [
    "15.03.2026",
    "15.03.2026",
    "a long text",
    "3,14159265358979",
    "1234567,5",
    "12345678901",
  ].entries())
    writeCellText(context, [0, 0, col], text);
  setNumberFormat(context, [[0, 0, 4, 0, 4]], '#,##0.00" р."');
  growColumnsToNumbers(context);
  const grown = widths();
  // B keeps its custom width of 5 * 7 = 35. C holds text, and the decimals in D can be rounded
  // away, so neither grows.
  expect(grown).toEqual([74, 35, 0, 0, 99, 89]);
  // A fitted width doesn't count as custom, so a column that has grown once can grow again.
  writeCellText(context, [0, 1, 0], "1.1.2026 12:00:00");
  growColumnsToNumbers(context);
  expect(widths()[0]).toBeGreaterThan(grown[0]!);
});
