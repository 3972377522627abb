/*
 * Compares the text that a pattern builds for a row with the result of shifting the formula there.
 */
import { expect, it } from "vitest";
import { RowPattern } from "./RowPattern.ts";
import { shiftFormulaRelative } from "./shiftFormulaRelative.ts";

it.each([
  ["D5*E5", true],
  ["SUM($A5:B5)/B$1+LOG10(C5)", true],
  ["INDEX(Люди1!B$1:B$300,MATCH(C5,Люди1!A:A,0))", true],
  ["F4+E5", false],
  ['Data!B5&"A5"', false],
  ["B5:C7", false],
])("%s has the same text in another row as its copy", (formula, isOfOwnRow) => {
  const pattern = RowPattern.of(formula, 4, 6)!;
  expect([pattern.textIn(4), pattern.textIn(99), pattern.isOfOwnRow]).toEqual([
    formula,
    shiftFormulaRelative(formula, [4, 6], [99, 6]),
    isOfOwnRow,
  ]);
});

// From row 4, `A4` has the distance -1, which row 0 can't apply. In `A$2:A5` only the second end
// moves, so it could pass the first.
it("there is no text for references beyond the sheet, or whose ends could change their order", () => {
  expect(RowPattern.of("A4", 4, 6)!.textIn(0)).toBeUndefined();
  expect(RowPattern.of("SUM(A$2:A5)", 4, 6)).toBeUndefined();
});
