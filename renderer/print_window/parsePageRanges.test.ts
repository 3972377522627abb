/*
 * Checks how `parsePageRanges` reads, sorts and joins ranges, and which error it gives for the
 * rest.
 */
import { expect, test } from "vitest";
import { parsePageRanges } from "./parsePageRanges.ts";

test.each([
  [" ", "1-9"],
  ["2 – 3", "2-3"],
  ["7; 1-3,2-4 5", "1-5 7-7"],
  ["-2, 8-", "1-2 8-9"],
  ["9-10", "beyond"],
  ["10-", "beyond"],
  ["0", "beyond"],
  ["3-2", "unreadable"],
  ["1-2-3", "unreadable"],
  ["все", "unreadable"],
  ["-", "unreadable"],
])("of nine pages, %j means %s", (text, meaning) => {
  const ranges = parsePageRanges(text, 9);
  // Writes ranges back as text, such as [1, 5] and [7, 7] as "1-5 7-7".
  expect(ranges.ok ? ranges.payload.map((range) => range.join("-")).join(" ") : ranges.error).toBe(meaning);
});
