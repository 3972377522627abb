/*
 * Checks how the sizes in a file become pixel offsets, and how those offsets place ranges and
 * window panes. The first two tests open small workbooks and read sizes from their XML, while the
 * later ones share one evenly spaced sheet, so their numbers can be worked out by hand. Indexes
 * count from 0 here, but from 1 in the XML.
 */
import { MAX_COLUMNS, MAX_ROWS, type Range, type Span } from "@zorvy/ranges";
import { openWorkbook } from "@zorvy/workbook/testing";
import { describe, expect, it, test } from "vitest";
import { getRangeRect } from "./getRangeRect.ts";
import { LineOffsets } from "./LineOffsets.ts";
import { layOutPanes } from "./layOutPanes.ts";
import { columnOffsets, rowOffsets } from "./SheetGeometry.ts";

const units = { digitWidth: 7, rowHeight: 20 };
const even = (size: number, count: number, start: number) => new LineOffsets([{ first: 0, size }], count, start);
const geometry = { cs: even(50, MAX_COLUMNS, 40), rs: even(20, MAX_ROWS, 19) };

test("columns and rows have the sizes of the file in pixels", async () => {
  const model = await openWorkbook({
    sheets: {
      A: `<sheetFormatPr defaultRowHeight="15"/>
        <cols><col min="2" max="2" width="20.7109375" customWidth="1"/><col min="4" max="16384" hidden="1"/></cols>
        <sheetData><row r="2" ht="30" customHeight="1"/><row r="3" hidden="1" ht="30"/><row r="4"/></sheetData>`,
    },
  });
  const worksheet = model.worksheet[0]!;
  const cs = columnOffsets(worksheet, units, 40);
  // The key 4 is a zero-based index, so 37 pixels go to the fifth row, which the XML doesn't
  // mention.
  const rs = rowOffsets(worksheet.sheetData, worksheet.sheetFormatPr, units, new Map([[4, 37]]));
  // The second column takes trunc(20.78125 * 7) = 145 pixels, from 104 to 249. Columns from index
  // 3 on are hidden, so the offset stays at 313.
  expect([0, 1, 2, 3, 4].map((col) => cs.at(col))).toEqual([40, 104, 249, 313, 313]);
  // 30 points become 40 pixels, but add nothing for the hidden row.
  expect([0, 1, 2, 3, 4, 5, 6].map((row) => rs.at(row))).toEqual([19, 39, 79, 79, 99, 136, 156]);
  expect(rs.at(MAX_ROWS)).toBe(156 + (MAX_ROWS - 6) * 20);
  // A point on the edge between two columns or rows belongs to the second one, but never to a hidden one.
  expect([0, 40, 103.9, 104, 1e9].map((x) => cs.indexAt(x))).toEqual([-1, 0, 0, 1, 2]);
  expect([18, 79, 1e9].map((y) => rs.indexAt(y))).toEqual([-1, 3, MAX_ROWS - 1]);
});

test("sizes in a file are limited to what a sheet can show", async () => {
  const sizesOf = async (size: number) => {
    const model = await openWorkbook({
      sheets: {
        A: `<sheetFormatPr defaultRowHeight="${size}"/><cols><col min="1" max="1" width="${size}"/></cols><sheetData/>`,
      },
    });
    const { sheetData, sheetFormatPr, cols } = model.worksheet[0]!;
    return [columnOffsets({ cols }, units, 0).sizeOf(0), rowOffsets(sheetData, sheetFormatPr, units).sizeOf(0)];
  };
  expect(await sizesOf(1e30)).toEqual(await sizesOf(409.5));
  // A negative width ends as 0, but a row height of 0 counts as missing and falls back to the 20
  // pixels of `units`.
  expect(await sizesOf(-1e30)).toEqual([0, 20]);
});

test.each<[Range, number[]]>([
  [
    [1, 2, 3, 2],
    [140, 39, 50, 60],
  ],
  [
    [-1, 1, -1, 2],
    [90, 19, 100, MAX_ROWS * 20],
  ],
  [
    [4, -1, 4, -1],
    [40, 99, MAX_COLUMNS * 50, 20],
  ],
])("the range %j has the box %j", (range, box) => {
  expect(Object.values(getRangeRect(range, geometry))).toEqual(box);
});

describe("panes", () => {
  const none: Span = [0, -1];
  const layOut = (frozenRows: Span, frozenColumns: Span, zoom = 1, pixelRatio = 1) =>
    layOutPanes({
      geometry,
      frozenRows,
      frozenColumns,
      scroll: { x: 25, y: 1_000_010 },
      size: { width: 500, height: 300 },
      zoom,
      pixelRatio,
    });

  it("include cells that are only partly visible", () => {
    // The pane starts 10 pixels into row 50,000 and is 281 high, so it ends 291 / 20 = 14 whole
    // rows further on.
    expect(layOut(none, none)).toMatchObject([
      { key: "topLeft", x: 40, y: 19, width: 460, height: 281, range: [50_000, 0, 50_014, 9] },
    ]);
  });

  it("with frozen rows and columns don't scroll, and the last pane continues after them", () => {
    // Rows 0 and 1 precede the frozen ones and appear in no pane. The lower panes scroll from row
    // 4, hence 50,004.
    const panes = layOut([2, 3], [0, 0]);
    expect(panes.map(({ key, x, y, range }) => [key, x, y, range])).toEqual([
      ["topLeft", 40, 19, [2, 0, 3, 0]],
      ["topRight", 90, 19, [2, 1, 3, 9]],
      ["bottomLeft", 40, 59, [50_004, 0, 50_016, 0]],
      ["bottomRight", 90, 59, [50_004, 1, 50_016, 9]],
    ]);
  });

  it.each([
    [0.5, 1],
    [1.1, 1],
    [1.1, 1.5],
    [2, 1.5],
  ])("begin on whole pixels of the screen and of the sheet at zoom %d and pixel ratio %d", (zoom, pixelRatio) => {
    for (const { x, y, origin } of layOut([0, 1], [0, 1], zoom, pixelRatio)) {
      // Origins are in pixels of the sheet, so they need the zoom as well as the pixel ratio.
      const places = [x * pixelRatio, y * pixelRatio, origin.x * zoom * pixelRatio, origin.y * zoom * pixelRatio];
      for (const place of places) expect(place).toBeCloseTo(Math.round(place), 5);
    }
  });
});
