/*
 * Builds small workbooks from XML and checks the row heights computed for them, first for rows
 * with text, then for blank cells. Expected heights are in points and depend on the ruler
 * installed before the tests.
 */
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterAll, beforeAll, expect, it } from "vitest";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { neededRowHeight } from "./neededRowHeight.ts";

beforeAll(() => void service.override(fontRuler, FileRuler));
afterAll(() => service.destroy());

/**
 * Cells refer to the `xf` entries by index: 1 has the 22-point font, 2 wraps, 3 is rotated and 4
 * has the huge font.
 */
const STYLES = `<fonts><font><sz val="11"/><name val="Calibri"/></font><font><sz val="22"/><name val="Calibri"/></font>
  <font><sz val="1e30"/><name val="Calibri"/></font></fonts>
  <cellXfs><xf/><xf fontId="1"/><xf><alignment wrapText="1"/></xf><xf><alignment textRotation="90"/></xf><xf fontId="2"/></cellXfs>`;

it("returns the height that a row needs for its contents", async () => {
  const cell = (style: number, text = "one two three four") => `<c s="${style}" t="str"><v>${text}</v></c>`;
  // The index is zero-based, so entry 6 is row 7, where the merge A7:A9 starts.
  const rows = [
    cell(0),
    cell(1),
    cell(2),
    cell(3),
    "",
    `${cell(0)}${cell(2)}`,
    cell(2),
    "",
    "",
    cell(1),
    cell(2),
    cell(4),
  ];
  const model = await openWorkbook({
    styles: STYLES,
    sheets: {
      A: `<cols><col min="2" max="2" hidden="1"/></cols>
        <sheetData>${rows.map((row) => `<row>${row}</row>`).join("")}</sheetData>
        <mergeCells><mergeCell ref="A7:A9"/><mergeCell ref="A10:C10"/><mergeCell ref="A11:C11"/></mergeCells>`,
    },
  });
  const heights = rows.map((_, row) => neededRowHeight(model, 0, row));
  // Entry 5 stays at 15 because its wrapping cell is in the hidden column B. Entry 10 wraps too,
  // but its merge across columns counts as one line.
  expect(heights).toEqual([15, 28.5, 42, expect.any(Number), 0, 15, 0, 0, 0, 28.5, 15, expect.any(Number)]);
  const cells = '<c s="1"/><c s="2"/>';
  const blank = await openWorkbook({ styles: STYLES, sheets: { A: `<sheetData><row>${cells}</row></sheetData>` } });
  expect([true, false].map((countsBlank) => neededRowHeight(blank, 0, 0, countsBlank))).toEqual([28.5, 0]);
  // At 90 degrees, the width of the text becomes the height.
  expect(heights[3]).toBeGreaterThan(80);
  // The largest font size that a sheet supports.
  expect(heights[11]).toBeLessThan(600);
  expect(fontUnitsOf({ sz: 1e30 })).toEqual(fontUnitsOf({ sz: 409 }));
});
