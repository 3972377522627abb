/*
 * Checks how a selection expands to its data region, follows Shift and an arrow key, and grows by
 * offsets, with ranges mostly written as A1 text.
 */
import { fromA1Text, rangeOf, toA1Text } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { at, openSheet } from "../testing/sheetFixtures.ts";
import { getRangeBounds } from "./getRangeBounds.ts";
import { extendRangeInDirection, growRangeByOffsets } from "./resizeSelection.ts";

test.each([
  ["C3", false, "A1:D4"],
  ["C3", true, "A1:D6"],
  ["B:B", false, "A:D"],
  ["F4", false, "F4"],
])("the data region around %s (ignoring hidden rows: %s) is %s", async (range, excludeHiddenCells, bounds) => {
  const cell = (r: string) => `<row><c r="${r}"><v>1</v></c></row>`;
  // E5 has a style but no content, so F4 finds no filled neighbour. Skipping hidden row 5 lets the
  // region reach B6.
  const rows = `${["A1", "B2", "C3", "D4"].map(cell).join("")}<row hidden="1"><c r="E5" s="0"/></row>${cell("B6")}`;
  expect(toA1Text(rangeOf(getRangeBounds(await openSheet(rows), at(range), { excludeHiddenCells })))).toBe(bounds);
});

test.each([
  ["B2:C3", "right", "B2:E3"],
  ["B2:E3", "left", "B2:C3"],
  ["A2:B3", "right", "B2:B3"],
  ["B1:B2", "up", "B1:B2"],
  ["B2:B6", "down", "B2:B6"],
  ["B:C", "down", "B:C"],
  ["2:2", "up", "1:2"],
] as const)("the selection %s with the active cell B2 is extended %s to %s", (selection, direction, result) => {
  // Column D and row 4 are hidden (index 3), so C jumps to E. Index 5 is the limit, which stops
  // B2:B6.
  expect(toA1Text(extendRangeInDirection([1, 1], fromA1Text(selection)!, direction, 5, new Set([3])))).toBe(result);
});

test("a range grows within the grid, and sides that would cross don't move", () => {
  const grid = { maxRows: 10, maxColumns: 5 };
  expect(growRangeByOffsets([2, 2, 3, 3], [5, 0, 0, 9], grid)).toEqual([0, 2, 3, 4]);
  // The leading 7 is the sheet. Columns 1 to 2 would become 2 to 1, so they stay.
  expect(growRangeByOffsets([7, -1, 1, -1, 2], [1, -1, 1, -1], grid)).toEqual([7, -1, 1, -1, 2]);
});
