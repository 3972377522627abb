/*
 * Checks how ranges follow inserted, deleted, cut and moved cells. Each table row names a change
 * and a string of cases, which `expectMoves` runs through the transformation and writes again in
 * the same notation.
 */
import { expect, test } from "vitest";
import { fromA1Text, toA1Text } from "./a1Text.ts";
import { ShiftAxis } from "./axes.ts";
import { type RangePath, rangeOf } from "./Range.ts";
import {
  type RangeTransform,
  transformRangeForCellShift,
  transformRangeForCut,
  transformRangeForLineMove,
} from "./transformRange.ts";

/** Parses a range; a leading "+" means the second sheet. */
const pathOf = (text: string): RangePath => [text.startsWith("+") ? 1 : 0, ...fromA1Text(text.replace("+", ""))!];

/** Each case is "A1>A2", or only the range if it must stay the same array. */
function expectMoves(cases: string, transform: RangeTransform): void {
  // Identity matters here: an equal but new array would be written as "B1>B1" and fail.
  const moves = cases.split(" ").map((move) => {
    const text = move.split(">")[0]!;
    const path = pathOf(text);
    const next = transform(path);
    return next === path ? text : `${text}>${next ? "+".repeat(next[0]) + toA1Text(rangeOf(next)) : "lost"}`;
  });
  expect(moves.join(" ")).toBe(cases);
}

// Deleting B2:C5 upwards doesn't span column D, so B3:D4 can't shift; it only loses columns B and
// C and becomes D3:D4.
test.each([
  ["ac", "3:4", "Y", "A2 A3>A5 A1:B2 A1:B3>A1:B5 3:3>5:5 B:B +A5 A2:A1048576 A3:A1048576>A5:A1048576 A1048576>lost"],
  ["dc", "3:4", "Y", "A3:C4>lost A5>A3 A1:A3>A1:A2 A4:A6>A3:A4 A1:A9>A1:A7 B:B 4:4>lost A5:A1048576>A3:A1048576"],
  ["ac", "B2:C3", "X", "B2>D2 A2:B3>A2:D3 B1 B1:B2 B2:D4 2:2"],
  ["dc", "B1:C1", "X", "A1:D1>A1:B1 B1>lost D1>B1 A1:D2 B1:C3>B2:C3 B:B"],
  ["dc", "B2:C5", "Y", "B3:D4>D3:D4 A3:B4>A3:A4 A3:D4 B3:D6 3:3"],
  ["dc", "B:C", "X", "C:E>B:C B:B>lost 1:1 A1:XFD1"],
] as const)("%s of %s along %s moves ranges as expected", (t, band, md, cases) => {
  expectMoves(cases, (path) => transformRangeForCellShift(path, { t, path: pathOf(band), md: ShiftAxis[md] }));
});

// Moving A9:A10 up by 5 shrinks A1:A10 to A1:A8, not A1:A5, because rows 1 to 8 haven't moved.
test.each([
  ["A1:B2", "+D4:E5", "B2>+E5 A1:B2>+D4:E5 A1:B3 D4 +D4 +D1:D4 +A1 +D:D"],
  ["A9:B10", "A12:B13", "A1:A10>A1:A13 A1:C10 A:A A12:A20"],
  ["A9:A10", "A4:A5", "A1:A10>A1:A8 A5:A10>A5:A8 A10:A15>A5:A15 A1:A20"],
  ["A5", "A10", "A1:A10 A5:A8>A6:A8 A5:A10>A6:A10"],
  ["B:C", "F:G", "C:C>G:G B2>F2 A1:C1>A1:G1 1:1 G:G"],
] as const)("moving cells from %s to %s adjusts ranges", (from, to, cases) => {
  expectMoves(cases, (path) => transformRangeForCut(path, { srcPath: pathOf(from), dstPath: pathOf(to) }));
});

// Rows 10:11 land inside A1:A5 and add two rows, but only one to A1:A10, which already held row
// 10.
test.each([
  ["10:11", "3:4", "A10>A3 A2 A3>A5 A12 A1:A5>A1:A7 A1:A12 A1:A10>A1:A11 A5:A12>A7:A12 A11:A15>A4:A15 A:A"],
  ["B:B", "E:E", "B1>E1 E1>D1 F1 C1:H1>B1:H1 A1:C1>A1:B1 A1:B1>A1:E1"],
] as const)("moving the rows or columns %s to %s adjusts ranges", (from, to, cases) => {
  expectMoves(cases, (path) => transformRangeForLineMove(path, { srcPath: pathOf(from), dstPath: pathOf(to) }));
});
