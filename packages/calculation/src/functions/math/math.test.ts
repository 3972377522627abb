/*
 * Evaluates formulas as a user would enter them and compares the results with expected values. The
 * first table works on constants only, while the second one reads a small shared block of cells.
 * Arrays are expected as nested rows, and errors as their text.
 */
import { expect, it } from "vitest";
import { calculate } from "../../testing/calculate.ts";

// Many rows pin down edge cases, such as signs, halves, limits and sizes. `FACT(171)` is the first
// factorial too large for a number, and `HEX2BIN(200)` is 512, one more than ten signed binary
// digits can hold.
it.each<[string, unknown]>([
  // Numbers are compared in 15 digits.
  ["ROUND(1.005,2)", 1.01],
  ["ROUND(-2.5,0)", -3],
  ["ROUND(1250,-2)", 1300],
  ["ROUNDDOWN(-5.6789,3)", -5.678],
  ["ROUNDUP(31415.92654,-2)", 31500],
  ["INT(19.99*100)", 1999],
  ["TRUNC(-8.9)", -8],
  ["MOD(-3,2)", 1],
  ["MOD(1.1,0.1)", 0],
  ["MOD(3,0)", "#DIV/0!"],
  ["CEILING(-2.5,2)", -2],
  ["CEILING(2.5,-2)", "#NUM!"],
  ["CEILING.MATH(-5.5,2,-1)", -6],
  ["FLOOR(-2.5,-2)", -2],
  ["ODD(-2)", -3],
  ["EVEN(1.5)", 2],
  ["MROUND(-10,-3)", -9],
  ["MROUND(6.05,0.1)&MROUND(-7.05,-0.1)", "6-7.1"],
  ["COMBIN(8,2)", 28],
  ["COMBIN(2,8)", "#NUM!"],
  ["FACTDOUBLE(7)", 105],
  ["FACT(171)", "#NUM!"],
  ["MULTINOMIAL(2,3,4)", 1260],
  ["GCD(24,36,-1)", "#NUM!"],
  ["LCM(24,36)", 72],
  ["POWER(0,-1)", "#DIV/0!"],
  ["ROMAN(499)&ROMAN(499,1)&ROMAN(499,4)", "CDXCIXLDVLIVID"],
  ['ARABIC("mcmxii")', 1912],
  ["BASE(15,2,10)", "0000001111"],
  ['DECIMAL("zap",36)', 45745],
  ["HEX2DEC(DEC2HEX(-54))", -54],
  ["BIN2HEX(11111011,4)", "00FB"],
  ["HEX2BIN(200)", "#NUM!"],
  [
    "MMULT({1,3;7,2},{2,0;0,2})",
    [
      [2, 6],
      [14, 4],
    ],
  ],
  [
    "MINVERSE({4,-1;2,0})",
    [
      [0, 0.5],
      [-1, 2],
    ],
  ],
  ["MINVERSE({1,2;2,4})", "#NUM!"],
  [
    "SEQUENCE(2,3,5,5)",
    [
      [5, 10, 15],
      [20, 25, 30],
    ],
  ],
  ["SEQUENCE(1E9)", "#NUM!"],
])("%s returns the right value", (formula, result) => expect(calculate(`=${formula}`)).toEqual(result));

/**
 * Each key is the top left cell of its block. Column B mixes types and has an empty cell at B3,
 * and H1 holds a subtotal of 16, which shows whether nested subtotals are counted again.
 */
const cells = {
  A1: [
    [3, "a", 2],
    [1, true, 4],
    [5, null, 6],
    [7, "8", -1],
  ],
  E1: [
    [1, "#N/A"],
    [2, 5],
  ],
  H1: "=SUBTOTAL(9,A1:A4)",
};

// `SUBTOTAL` skips H1 and gives 16, whereas option 4 of `AGGREGATE` includes it and gives 32. With
// option 6, the division by FALSE in the second row is dropped, so the two largest of 3, 5 and 7
// remain.
it.each<[string, unknown]>([
  // Strings and booleans count as direct arguments, but are ignored in ranges.
  ['SUM("5",15,TRUE)', 21],
  ["SUM(A1:C4)", 27],
  ["PRODUCT(B1:B4)", 0],
  ["SUMPRODUCT(A1:A4,C1:C4)", 33],
  ["SUMPRODUCT((A1:A4>2)*C1:C4)", 7],
  ["SUMPRODUCT(A1:A4,C1:C3)", "#VALUE!"],
  ["SUMXMY2(A1:A4,B1:B4)", "#DIV/0!"],
  ["SUBTOTAL(9,A1:A4,H1)", 16],
  ["SUBTOTAL(3,A1:C4)", 11],
  ["AGGREGATE(9,4,A1:A4,H1)", 32],
  ["AGGREGATE(14,6,A1:A4/(A1:A4>2),{1,2})", [[7, 5]]],
  ["AGGREGATE(20,6,A1:A4)", "#VALUE!"],
])("%s returns the right value for these cells", (formula, result) =>
  expect(calculate(`=${formula}`, cells)).toEqual(result),
);
