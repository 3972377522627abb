/*
 * Runs `truncateSheet` on generated sheets and checks which rows survive, which parts after the
 * cells are kept, and when it gives up. Expected `rows` count from zero with an exclusive end,
 * while the row numbers in the XML count from one.
 */
import { expect, test } from "vitest";
import { truncateSheet } from "./truncateSheet.ts";

/** Every fourth row is missing. */
const numbers = Array.from({ length: 9000 }, (_, row) => row).filter((row) => row % 4);
const rows = numbers.map((row) => `<row r="${row}" ht="9"><c r="A${row}"/></row>`).join("");
const merges = `<mergeCells count="1"><mergeCell ref="A1:B2"/></mergeCells>`;
const sheet = (view: string, tail: string) =>
  Buffer.from(`<worksheet><sheetViews>${view}</sheetViews><sheetData>${rows}</sheetData>${tail}</worksheet>`);
/**
 * Row 4002 is 4001 from zero, so the scrolling part spans 3901 up to 4401, which are the numbers
 * 3902 to 4401.
 */
const frozen = `<pane ySplit="2" topLeftCell="B4002" state="frozen"/><selection activeCell="C7001" sqref="C7001"/>`;

test.each([
  ["at its first row", "<sheetView/>", [0, 400], [[1, 400]]],
  [
    "at its last position",
    `<sheetView topLeftCell="A1002"><selection activeCell="B1001"/></sheetView>`,
    [901, 1401],
    [[902, 1401]],
  ],
  [
    "under frozen rows, with the active cell far away",
    `<sheetView>${frozen}</sheetView>`,
    [3901, 4401],
    [
      [1, 100],
      [3902, 4401],
      [7001, 7001],
    ],
  ],
])("of a sheet that opens %s, the rows around that position and the last one are kept", (_, view, seen, stretches) => {
  const { xml, rows } = truncateSheet(sheet(view, `${merges}<drawing/>`))!;
  expect(rows).toEqual(seen);
  // The last row, 8999, is expected in each case, though it lies outside the listed stretches.
  const isKept = (row: number) =>
    row === numbers.at(-1) || stretches.some(([first, last]) => row >= first! && row <= last!);
  expect(Array.from(xml.matchAll(/<row r="(\d+)"/g), ([, row]) => Number(row))).toEqual(numbers.filter(isKept));
  // The merged cells affect the first screen and stay, while the drawing is dropped.
  expect(xml.endsWith(`</row></sheetData>${merges}</worksheet>`)).toBe(true);
});

// Row 7 is among the first 400 rows, so its `hidden` attribute is found in the kept XML.
test.each([
  ["colours depend on all values", sheet("", "<conditionalFormatting/>")],
  ["rows are filtered", Buffer.from(`${sheet("", "")}`.replace('<row r="7"', '<row r="7" hidden="1"'))],
])("a sheet whose %s isn't shortened", (_, whole) => {
  expect(truncateSheet(whole)).toBeUndefined();
});

test("only the last row is kept without its texts, unless it is visible", () => {
  const text = (row: number) => `<row r="${row}"><c r="A${row}" t="s"><v>${row}</v></c></row>`;
  // Returns the highest row whose cell still refers to a shared string. With 300 rows the last one
  // is already in the visible stretch; with 5000 it is added separately and loses `t="s"`, which
  // leaves 400.
  const textsIn = (last: number) => {
    const cells = Array.from({ length: last }, (_, index) => text(index + 1)).join("");
    const { xml } = truncateSheet(Buffer.from(`<worksheet><sheetData>${cells}</sheetData></worksheet>`))!;
    return Array.from(xml.matchAll(/t="s"><v>(\d+)/g), ([, index]) => Number(index)).at(-1);
  };
  expect([textsIn(300), textsIn(5000)]).toEqual([300, 400]);
});
