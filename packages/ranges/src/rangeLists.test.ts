/*
 * Exercises the range list functions and the ring iteration with literal cases and one
 * pseudo-random comparison. The tables parse text with `fromSqref` and format the result with
 * `text`, so their expected strings fix the order of the rectangles as well as their cells.
 */
import { runToEnd } from "@zorvy/utils";
import { expect, test } from "vitest";
import { toA1Text } from "./a1Text.ts";
import { iterateNeighbourTiles } from "./iterateNeighbourTiles.ts";
import { containsCell, type Range, type RangePath } from "./Range.ts";
import {
  fromSqref,
  groupPathsBySheet,
  groupPathsBySheetDeferred,
  mergeRanges,
  subtractRanges,
  toSqref,
} from "./rangeLists.ts";

const text = (ranges: Range[]) => ranges.map(toA1Text).join(" ");

// In the first case A1:B2 sorts first and stays whole, so B2:C3 loses B2 and is left as C2 and
// B3:C3.
test.each([
  ["B2:C3 A1:B2", "A1:B2 C2 B3:C3"],
  ["A1:C3 B2 A1:C3", "A1:C3"],
  ["A1 B2 B1 A2 C1:C2", "A1:C2"],
  ["A1:A10 B5", "A1:A10 B5"],
  ["B:B C1:C9 C10:C1048576", "B:C"],
  ["", ""],
])("%j is merged to %j", (ranges, united) => {
  expect(text(mergeRanges(fromSqref(ranges)))).toBe(united);
});

test.each([
  ["C3:C10", "B2:D4", "C5:C10"],
  ["A1:C3 E5", "B2", "A1:C1 A2 C2 A3:C3 E5"],
  ["A:C", "B:B", "A:A C:C"],
  ["B2:C3", "2:3", ""],
])("%j without %j is %j", (ranges, removed, left) => {
  expect(text(subtractRanges(fromSqref(ranges), fromSqref(removed)))).toBe(left);
});

test("merging and subtracting ranges covers exactly the expected cells, each once", () => {
  let state = 1;
  // The fixed start value gives the same ranges in every run, and the products stay far below
  // 2^53, so the arithmetic is exact.
  const below = (limit: number) => (state = (state * 48_271) % 2_147_483_647) % limit;
  const someRanges = () =>
    Array.from({ length: below(7) }, (): Range => {
      const [top, left] = [below(6), below(6)];
      // Rows and columns reach at most 5 + 3 = 8, which fits the 9 by 9 cells that `cover` counts.
      return [top, left, top + below(4), left + below(4)];
    });
  const cover = (ranges: Range[]) =>
    Array.from(
      { length: 81 },
      (_, at) => ranges.filter((range) => containsCell(range, Math.floor(at / 9), at % 9)).length,
    );
  for (let round = 0; round < 200; round++) {
    const [ranges, removed] = [someRanges(), someRanges()];
    const holes = cover(removed);
    // Overlapping results would count a cell twice and fail against this 1.
    const wanted = cover(ranges).map((count, at) => (count && !holes[at] ? 1 : 0));
    expect(cover(subtractRanges(mergeRanges(ranges), removed))).toEqual(wanted);
  }
});

test("merges paths for each sheet, in the order in which the sheets first occur", () => {
  const paths: RangePath[] = [
    [1, 0, 0, 0, 0],
    [0, 0, 1, 0, 1],
    [1, 0, 1, 0, 1],
  ];
  const united = groupPathsBySheet(paths);
  expect(united).toEqual([
    [1, 0, 0, 0, 1],
    [0, 0, 1, 0, 1],
  ]);
  // With a step of 2, the second path of sheet 1 already causes a pause.
  const task = groupPathsBySheetDeferred(paths, 2);
  expect(task.next().done).toBe(false);
  expect(runToEnd(task)).toEqual(united);
});

test("writes both corners of whole columns, and ignores invalid ranges in a file's list", () => {
  expect(toSqref(fromSqref(" B:B  #REF! C3"))).toEqual(["B1:B1048576", "C3"]);
});

test("yields the cells around a range ring by ring, each once and only within the grid", () => {
  // Both callbacks share this list. C1:C2 counts as processed from the start, so the first tile,
  // C1:D2, yields only D1:D2.
  const done = fromSqref("C1:C2");
  const handedOut = iterateNeighbourTiles(
    [0, 0, 1, 1],
    { maxRows: 5, maxColumns: 4 },
    {
      getUnprocessed: (area) => subtractRanges([area], done),
      markProcessed: (area) => done.push(area),
    },
  );
  expect(Array.from(handedOut, (ranges) => text([...ranges]))).toEqual(["D1:D2", "A3:B4", "C3:D4", "A5:B5", "C5:D5"]);
});
