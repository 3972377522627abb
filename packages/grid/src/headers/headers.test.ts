/*
 * Checks what headers show for a selection, their fill colours, whether a name fits, and the
 * markers of hidden rows. The functions get plain ranges and sizes, so nothing is painted.
 */
import { MAX_ROWS, type Range } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { LineOffsets } from "../geometry/LineOffsets.ts";
import { headerStateFinder, type RowsOrColumns } from "./headerStateFinder.ts";
import { hiddenMarkers } from "./hiddenMarkers.ts";
import { canShowName, headerFill } from "./paintHeaders.ts";

// In a range, -1 marks whole columns or rows. A whole column crosses all rows, so their headers
// are active, not selected.
test.each<[string, Range[], string, string]>([
  ["a cell", [[1, 1, 1, 1]], ".a..", ".a.."],
  ["a whole column", [[-1, 1, -1, 1]], ".s..", "aaaa"],
  ["a whole row", [[2, -1, 2, -1]], "aaaa", "..s."],
  ["everything", [[-1, -1, -1, -1]], "ssss", "ssss"],
  [
    "a column and a range",
    [
      [-1, 0, -1, 0],
      [0, 0, 1, 2],
    ],
    "saa.",
    "aaaa",
  ],
])("the headers show %s that is selected", (_, ranges, columns, rows) => {
  const show = (kind: RowsOrColumns) =>
    [0, 1, 2, 3].map((line) => headerStateFinder(ranges, kind)(line)?.[0] ?? ".").join("");
  expect([show("columns"), show("rows")]).toEqual([columns, rows]);
});

test("a dark theme only changes the headers of the selection", () => {
  const states = [undefined, "active", "selected"] as const;
  const fills = (isDark: boolean) =>
    states.flatMap((state) => [false, true].map((at) => headerFill(state, at, isDark)));
  const [light, dark] = [fills(false), fills(true)];
  // The first two fills belong to headers without a state, which ignore the theme.
  expect(dark.map((color, at) => color === light[at])).toEqual([true, true, false, false, false, false]);
});

// One pixel is set aside, so two letters of 10 pixels need 21. Rows need 8 usable pixels, however
// long the number is.
test.each<[RowsOrColumns, number, string, boolean]>([
  ["columns", 10, "A", false],
  ["columns", 11, "A", true],
  ["columns", 20, "AA", false],
  ["columns", 21, "AA", true],
  ["rows", 8, "1000", false],
  ["rows", 9, "1000", true],
])("in the headers of %s, one of %d pixels has space for %s: %s", (kind, size, name, shows) => {
  expect(canShowName(kind, size, name)).toBe(shows);
});

test("each span of hidden rows has one marker, which says whether a filter hides it", () => {
  const sizes = [20, 0, 20, 0, 20, 0, 20].map((size, at) => ({ first: at * 10, size }));
  const rows = new LineOffsets(sizes, MAX_ROWS);
  const markers = hiddenMarkers(
    rows,
    [0, 45],
    [
      [10, 19],
      [35, 36],
    ],
  );
  // The filter hides 2 of the 10 rows from 30, hence "composition". The hidden rows from 50 are
  // too far from row 45 to get a marker.
  expect(markers.map(({ startIndex, endIndex, type, pos }) => [startIndex, endIndex, type, pos])).toEqual([
    [10, 19, "filter", 200],
    [30, 39, "composition", 400],
  ]);
});
