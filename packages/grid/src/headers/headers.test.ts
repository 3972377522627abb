import type { Range } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { type LineKind, lineStates } from "./lineStates.ts";
import { showsName } from "./paintHeaders.ts";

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
  const show = (kind: LineKind) => [0, 1, 2, 3].map((line) => lineStates(ranges, kind)(line)?.[0] ?? ".").join("");
  expect([show("columns"), show("rows")]).toEqual([columns, rows]);
});

test.each<[LineKind, number, string, boolean]>([
  ["columns", 10, "A", false],
  ["columns", 11, "A", true],
  ["columns", 20, "AA", false],
  ["columns", 21, "AA", true],
  ["rows", 8, "1000", false],
  ["rows", 9, "1000", true],
])("of %s, one of %d pixels shows %s: %s", (kind, size, name, shows) => {
  expect(showsName(kind, size, name)).toBe(shows);
});
