/*
 * Checks both counts for the same source and destination, each as an `[x, y]` pair.
 */
import { expect, test } from "vitest";
import { at } from "../testing/sheetFixtures.ts";
import { getFillRepeatCount, getPasteRepeatCount } from "./repeatCount.ts";

// On D1:D5, 5 rows / 2 is 2.5: two full copies, but one paste due to the remainder.
test.each([
  ["A1:B2", "D1:G4", false, [2, 2], [2, 2]],
  ["A1:B2", "D1:D5", false, [1, 2], [1, 1]],
  ["A1:A2", "A3:A7", true, [1, 3], [1, 3]],
  ["B6:B7", "B1:B5", true, [1, -3], [1, -3]],
  ["A:A", "C:E", false, [3, 1], [3, 1]],
])("the repetitions of %s on %s (as a fill: %s) are counted", (from, to, isFill, fill, paste) => {
  expect(Object.values(getFillRepeatCount(at(from), at(to), isFill))).toEqual(fill);
  expect(Object.values(getPasteRepeatCount(at(from), at(to), isFill))).toEqual(paste);
});
