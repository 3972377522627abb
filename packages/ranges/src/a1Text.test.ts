/*
 * Checks parsing and formatting against the same zero-based ranges, then parsing alone with
 * references it must reject.
 */
import { expect, test } from "vitest";
import { fromA1Text, toA1Text } from "./a1Text.ts";

test.each([
  ["B3", [2, 1, 2, 1], "B3"],
  ["$aa$10:z2", [1, 25, 9, 26], "Z2:AA10"],
  ["XFD1048576", [1_048_575, 16_383, 1_048_575, 16_383], "XFD1048576"],
  ["C:$B", [-1, 1, -1, 2], "B:C"],
  ["4:4", [3, -1, 3, -1], "4:4"],
] as const)("%s is parsed and formatted", (text, range, written) => {
  expect(fromA1Text(text)).toEqual(range);
  expect(toA1Text(range)).toBe(written);
});

// XFE and row 1048577 are one past the grid, and A1:B mixes a cell with a column.
test.each(["", "A", "7", "A0", "XFE1", "A1048577", "A1:B", "A1:B2:C3", "Sheet1!A1"])(
  "%j isn't a valid range",
  (text) => {
    expect(fromA1Text(text)).toBeUndefined();
  },
);
