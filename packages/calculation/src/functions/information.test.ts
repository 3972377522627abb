/*
 * Checks logical and information functions by calculating formulas against one small set of cells.
 */
import { expect, it } from "vitest";
import { calculate } from "../testing/calculate.ts";

/**
 * Covers a number, an empty text, a text, a boolean, a blank cell and an error. B1 and B2 differ
 * on purpose: ISBLANK is true for `null` but not for an empty text.
 */
const CELLS = {
  A1: [
    [1, "", "x"],
    [true, null, "=A1/0"],
  ],
};

it.each([
  ["=AND(A1:C2)", "#DIV/0!"],
  ["=AND(A1:C1,TRUE)&OR(A1:C1,0)&XOR(1,1,1)", "TRUETRUETRUE"],
  ["=AND(B1:C1)", "#VALUE!"],
  ['=AND("x")', "#VALUE!"],
  ['=OR("true",FALSE)', true],
  ["=NOT(A1)", false],
  ["=ISBLANK(B2)&ISBLANK(B1)", "TRUEFALSE"],
  ["=ISERROR(C2)&ISERR(NA())&ISNA(NA())", "TRUEFALSETRUE"],
  ["=ISTEXT(B1)&ISNONTEXT(B2)&ISNUMBER(A2)&ISLOGICAL(A2)", "TRUETRUEFALSETRUE"],
  ["=ISEVEN(2.5)&ISODD(-1)", "TRUETRUE"],
  ["=N(A2)+N(C1)+N(7)", 8],
  ['=T(C1:A2)&T(A1)&SUM(N({1,TRUE,"a"}))', "2"],
  ["=ERROR.TYPE(C2)&ERROR.TYPE(#N/A)", "27"],
  ["=ERROR.TYPE(1)", "#N/A"],
  ["=ISFORMULA(B2:C2)", [[false, true]]],
  ['=SHEET()&SHEET(A1)&SHEET("sheet1")&SHEETS()', "1111"],
  ['=SHEET("none")', "#N/A"],
])("calculates %s", (formula, value) => {
  expect(calculate(formula, CELLS)).toEqual(value);
});
