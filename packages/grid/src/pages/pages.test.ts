/*
 * Tests how a sheet is divided into printed pages, from single bands of columns up to the order,
 * scale and trimming of whole pages, and how print areas and header texts are read. The layout
 * tests share a page with 100 units of printable space in each direction and small line sizes, so
 * that the expected pages can be worked out by hand. `namesOf` turns pages into cell names to keep
 * the expectations short.
 */
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { LineOffsets } from "../geometry/LineOffsets.ts";
import { buildPrintPages, type PrintedArea } from "./buildPrintPages.ts";
import { readHeaderText } from "./headerText.ts";
import type { PageSetup } from "./PageSetup.ts";
import { trimTrailingPages } from "./PrintedWorkbook.ts";
import type { PrintPage } from "./PrintPage.ts";
import { printAreaOf } from "./printRanges.ts";
import { splitIntoPageBands } from "./splitIntoPageBands.ts";

const offsetsOf = (...sizes: number[]) =>
  new LineOffsets(
    sizes.map((size, first) => ({ first, size })),
    sizes.length,
  );
/**
 * Each band becomes first line, last line, offset into the first line, and length, for pages that
 * are 100 long.
 */
const bandsOf = (sizes: number[], last = sizes.length - 1) =>
  splitIntoPageBands(offsetsOf(...sizes), 100, 0, last).map(({ first, last, offset, length }) => [
    first,
    last,
    offset,
    length,
  ]);

// In the first case 60 + 60 exceeds 100, so the second column moves to the next page and fills it
// with the third. In the second case the column of 230 can't fit on any page, so it is cut after
// 50 and 150, which leaves 80.
test.each([
  [
    "isn't divided if it fits on the next page",
    [60, 60, 40],
    [
      [0, 0, 0, 60],
      [1, 2, 0, 100],
    ],
  ],
  [
    "is divided if it is longer than a page",
    [50, 230],
    [
      [0, 1, 0, 100],
      [1, 1, 50, 100],
      [1, 1, 150, 80],
    ],
  ],
  [
    "takes no space if it is hidden",
    [0, 100, 0, 0, 100, 0],
    [
      [1, 1, 0, 100],
      [4, 4, 0, 100],
    ],
  ],
])("a column %s", (_, sizes, bands) => {
  expect(bandsOf(sizes)).toEqual(bands);
});

/**
 * Margins of 10 on both sides leave 100 of the 120 units.
 */
const setup: PageSetup = {
  width: 120,
  height: 120,
  margins: { left: 10, right: 10, top: 10, bottom: 10 },
  scale: "Regular",
  showsGridLines: false,
};
/** A sheet with three pages from left to right, and two from top to bottom. */
const sheet: PrintedArea = {
  sheet: 0,
  area: [0, 0, 1, 2],
  geometry: { cs: offsetsOf(100, 100, 100), rs: offsetsOf(100, 100) },
  setup,
  hasContent: () => true,
};
/**
 * A page of one cell is named "A1" and not "A1:A1", because the set drops the repeated name.
 */
const namesOf = (changes: Partial<PrintedArea>) => {
  const name = (row: number, col: number) => `${"ABC"[col]}${row + 1}`;
  return buildPrintPages({ ...sheet, ...changes })
    .map(({ path: [, top, left, bottom, right] }) => [...new Set([name(top, left), name(bottom, right)])].join(":"))
    .join(" ");
};

// The sheet is 300 wide and 200 high. Fitting all rows gives 100 / 200, and at that scale a page
// holds 200 units, or two columns. For `pagesAcross: 2` the search ends at 50 percent, because at
// 51 a page holds only 196 units and three pages are needed. A `pagesDown` of 0 sets no limit.
test.each<[PageSetup["scale"], string, number]>([
  ["Regular", "A1 A2 B1 B2 C1 C2", 1],
  ["AllColsOnPage", "A1:C2", 1 / 3],
  ["AllRowsOnPage", "A1:B2 C1:C2", 1 / 2],
  ["WholeSheetOnPage", "A1:C2", 1 / 3],
  [{ factor: 0.6 }, "A1 A2 B1 B2 C1 C2", 0.6],
  [{ pagesAcross: 2, pagesDown: 0 }, "A1:B2 C1:C2", 0.5],
])("the scale %o gives the pages %s", (scale, expected, factor) => {
  const changes = { setup: { ...setup, scale } };
  expect([namesOf(changes), buildPrintPages({ ...sheet, ...changes })[0]!.scaleFactor]).toEqual([expected, factor]);
});

test("pages follow the page breaks and the page order of the file, and repeat titles on all later pages", () => {
  const lines = offsetsOf(20, 20, 20, 20, 20, 20, 20);
  const long: Partial<PrintedArea> = { area: [0, 0, 6, 0], geometry: { cs: lines, rs: lines } };
  const breaks = { rows: new Set([2]), columns: new Set<number>() };
  // Five rows of 20 fill a page. The break moves row 3 to a new page, and titles that are part of
  // the first page aren't repeated on it.
  expect([namesOf(long), namesOf({ ...long, breaks }), namesOf({ ...long, titles: { rows: [0, 1] } })]).toEqual([
    "A1:A5 A6:A7",
    "A1:A2 A3:A7",
    "A1:A5 A6:A7",
  ]);
  // Two of the five rows on each later page are titles.
  const rows = { ...long, area: [2, 0, 6, 0] as const, titles: { rows: [0, 1] as const } };
  expect(namesOf(rows)).toBe("A3:A5 A6:A7");
  // The titles count towards the height: 40 + 100 is scaled by 100 / 140, so all five rows fit
  // below them.
  const fitted = { ...rows, setup: { ...setup, scale: "AllRowsOnPage" as const } };
  expect(namesOf(fitted)).toBe("A3:A7");
  expect(namesOf({ runsAcross: true })).toBe("A1 B1 C1 A2 B2 C2");
  // The column headings take the height of a row.
  expect(namesOf({ ...long, headings: { width: 20, height: 20 } })).toBe("A1:A4 A5:A7");
});

test("a small sheet isn't enlarged, and a cell in the last corner doesn't create millions of pages", () => {
  const [small] = buildPrintPages({
    ...sheet,
    area: [0, 0, 0, 0],
    geometry: { cs: offsetsOf(9), rs: offsetsOf(9) },
    setup: { ...setup, scale: "WholeSheetOnPage" },
  });
  // Fitting 9 units to 100 would give a factor of about 11, which is capped at 1.
  expect(small!.scaleFactor).toBe(1);
  // A single record gives all lines the size 50, so a page holds two rows and two columns.
  const lines = (count: number) => new LineOffsets([{ first: 0, size: 50 }], count);
  const corner = [999_999, 16_000] as const;
  const pages = buildPrintPages({
    ...sheet,
    area: [0, 0, ...corner],
    geometry: { cs: lines(16_384), rs: lines(1_048_576) },
    // About 500,000 by 8,000 bands are far above the limit, so bands without contents are dropped
    // first. The first and last band remain in each direction, and of their four combinations only
    // two pages have contents.
    hasContent: ([top, left, bottom, right]) =>
      (top === 0 && left === 0) || (bottom >= corner[0] && right >= corner[1]),
  });
  expect(pages.map(({ path }) => path.slice(3))).toEqual([[1, 1], [...corner]]);
});

test("empty pages are left out to the right and below, but not between others", () => {
  const pageAt = (x: number, y: number) => ({ box: { x, y } }) as PrintPage;
  const pages = [0, 1, 2].flatMap((x) => [0, 1, 2].map((y) => pageAt(x, y)));
  // Pages are named by column and then row, so "10" is the second page of the top row.
  const keptWith = (...full: string[]) =>
    trimTrailingPages(pages, ({ box }) => full.includes(`${box.x}${box.y}`)).map(({ box }) => `${box.x}${box.y}`);
  expect(keptWith("10")).toEqual(["00", "10"]);
  // Page "00" is empty but stays, since filled pages follow to the right and below. Page "11"
  // goes, as nothing beyond it is filled.
  expect(keptWith("01", "10")).toEqual(["00", "01", "10"]);
  expect(keptWith()).toEqual([]);
});

test.each([
  [
    "'Мой лист'!$A$1:$B$2,'Мой лист'!$D:$D",
    [
      [0, 0, 1, 1],
      [-1, 3, -1, 3],
    ],
  ],
  ["#REF!", []],
  ["Нет!$A$1", []],
])("the print area %s is read", async (reference, expected) => {
  const model = await openWorkbook({
    sheets: { "Мой лист": "<sheetData/>", Другой: "<sheetData/>" },
    workbook: `<definedNames><definedName name="_xlnm.Print_Area" localSheetId="0">${reference}</definedName></definedNames>`,
  });
  // The name belongs to the first sheet through its `localSheetId`, so the second has no print
  // area. A whole column has -1 for both rows, and a broken reference or unknown sheet gives an
  // empty list.
  expect([printAreaOf(model, 0), printAreaOf(model, 1)]).toEqual([expected, []]);
});

test("the text of a header is divided into sections, fonts and fields", () => {
  const fields = { page: 3, pageCount: 9, date: "1.2.26", time: "10:00", fileName: "план.xlsx", sheetName: "Q&A" };
  const read = (text: string) => readHeaderText(text, fields);
  // Text before any section code goes to the center. The "&A" in the inserted sheet name isn't
  // read as a code again, and `&P+1` adds 1 to page 3.
  expect(read("Лист &A&R&P+1 из &N")).toEqual({
    left: [],
    center: [{ text: "Лист " }, { text: "Q&A" }],
    right: [{ text: "4" }, { text: " из " }, { text: "9" }],
  });
  // The "&&" prints an ampersand, so the "D" after it is plain text and not the date. `&B`
  // switches off the bold that the font code switched on, and the underlined date goes to the
  // center, so it isn't among these runs.
  expect(read('&L&"Arial,Bold"&14R&&D &B&Kff0000&F&C&U&D').left).toEqual([
    { text: "R", fontFamily: "Arial", fontSize: 14, isBold: true, isItalic: false },
    { text: "&", fontFamily: "Arial", fontSize: 14, isBold: true, isItalic: false },
    { text: "D ", fontFamily: "Arial", fontSize: 14, isBold: true, isItalic: false },
    { text: "план.xlsx", fontFamily: "Arial", fontSize: 14, isBold: false, isItalic: false, color: "#ff0000" },
  ]);
});
