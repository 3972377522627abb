import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { LineOffsets } from "../geometry/LineOffsets.ts";
import { buildPrintPages } from "./buildPrintPages.ts";
import type { PageSetup, PrintScale } from "./PageSetup.ts";
import type { PrintPage } from "./PrintPage.ts";
import { printAreaOf } from "./printAreaOf.ts";
import { splitIntoPageBands } from "./splitIntoPageBands.ts";
import { trimTrailingPages } from "./trimTrailingPages.ts";

const offsetsOf = (...sizes: number[]) =>
  new LineOffsets(
    sizes.map((size, first) => ({ first, size })),
    sizes.length,
  );
const bandsOf = (sizes: number[], last = sizes.length - 1) =>
  splitIntoPageBands(offsetsOf(...sizes), 100, 0, last).map(({ first, last, offset, length }) => [
    first,
    last,
    offset,
    length,
  ]);

test.each([
  [
    "stays whole, and moves on if it must",
    [60, 60, 40],
    [
      [0, 0, 0, 60],
      [1, 2, 0, 100],
    ],
  ],
  [
    "is divided when it is longer than a page",
    [50, 230],
    [
      [0, 1, 0, 100],
      [1, 1, 50, 100],
      [1, 1, 150, 80],
    ],
  ],
  [
    "takes no room while it is hidden",
    [0, 100, 0, 0, 100, 0],
    [
      [1, 1, 0, 100],
      [4, 4, 0, 100],
    ],
  ],
])("a column %s", (_, sizes, bands) => {
  expect(bandsOf(sizes)).toEqual(bands);
});

const setup: PageSetup = {
  width: 120,
  height: 120,
  margins: { left: 10, right: 10, top: 10, bottom: 10 },
  scale: "Regular",
  showsGridLines: false,
};
const always = () => true;
/** Three pages across and two down. */
const geometry = { cs: offsetsOf(100, 100, 100), rs: offsetsOf(100, 100) };

test.each<[PrintScale, string, number]>([
  ["Regular", "A1 A2 B1 B2 C1 C2", 1],
  ["AllColsOnPage", "A1:C2", 1 / 3],
  ["AllRowsOnPage", "A1:B2 C1:C2", 1 / 2],
  ["WholeSheetOnPage", "A1:C2", 1 / 3],
])("the scale %s gives the pages %s", (scale, expected, factor) => {
  const pages = buildPrintPages(0, [0, 0, 1, 2], geometry, { ...setup, scale }, always);
  const name = (row: number, col: number) => `${"ABC"[col]}${row + 1}`;
  const names = pages.map(({ path: [, top, left, bottom, right] }) =>
    [...new Set([name(top, left), name(bottom, right)])].join(":"),
  );
  expect([names.join(" "), pages[0]!.scaleFactor]).toEqual([expected, factor]);
});

test("a small sheet isn't enlarged, and a cell in the last corner costs no millions of pages", () => {
  const [small] = buildPrintPages(
    0,
    [0, 0, 0, 0],
    { cs: offsetsOf(9), rs: offsetsOf(9) },
    { ...setup, scale: "WholeSheetOnPage" },
    always,
  );
  expect(small!.scaleFactor).toBe(1);
  const lines = (count: number) => new LineOffsets([{ first: 0, size: 50 }], count);
  const corner = [999_999, 16_000] as const;
  const pages = buildPrintPages(
    0,
    [0, 0, ...corner],
    { cs: lines(16_384), rs: lines(1_048_576) },
    setup,
    ([top, left, bottom, right]) => (top === 0 && left === 0) || (bottom >= corner[0] && right >= corner[1]),
  );
  expect(pages.map(({ path }) => path.slice(3))).toEqual([[1, 1], [...corner]]);
});

test("empty pages are left out behind and below the others, but not between them", () => {
  const pageAt = (x: number, y: number) => ({ box: { x, y } }) as PrintPage;
  const pages = [0, 1, 2].flatMap((x) => [0, 1, 2].map((y) => pageAt(x, y)));
  const keptWith = (...full: string[]) =>
    trimTrailingPages(pages, ({ box }) => full.includes(`${box.x}${box.y}`)).map(({ box }) => `${box.x}${box.y}`);
  expect(keptWith("10")).toEqual(["00", "10"]);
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
])("the author's print area %s", async (reference, expected) => {
  const model = await openWorkbook({
    sheets: { "Мой лист": "<sheetData/>", Другой: "<sheetData/>" },
    workbook: `<definedNames><definedName name="_xlnm.Print_Area" localSheetId="0">${reference}</definedName></definedNames>`,
  });
  expect([printAreaOf(model, 0), printAreaOf(model, 1)]).toEqual([expected, []]);
});
