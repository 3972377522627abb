/*
 * Checks lookup, reference, array and sorting functions by calculating whole formulas and
 * comparing the results. The tables pair a formula with its expected value, where an array is a
 * list of rows and an error is its text. The first two tables share `CELLS`, so changing a cell
 * there can affect many cases. The later tests bring their own cells to cover whole and long
 * columns.
 */
import { expect, it } from "vitest";
import { calculate } from "../../testing/calculate.ts";

/**
 * Keys name the top left cell of each block. Column A has ascending numbers with a duplicate 3 and
 * ends with text, which searches for numbers have to skip. "plum*" contains a real asterisk, C5 is
 * text that looks like a number, and B4 is empty, which results show as 0.
 */
const CELLS = {
  A1: [
    [1, "apple", 10],
    [3, "Pear", 20],
    [3, "plum*", 30],
    [7, null, true],
    ["x", "pear", "7"],
  ],
  F1: [[5, "b", "B", 2]],
};

// Many cases join several results with `&`. "3241" stands for the last 3 at position 3, the first
// exact 3 at position 2, and the positions 4 and 1 in descending order. In the `ROW` and `COLUMN`
// case, the digits 10026 between 32 and 52 come from the formula's own cell.
it.each([
  ["=VLOOKUP(3,A1:C5,3,FALSE)", 20],
  ["=VLOOKUP(6.9,A:C,3)", 30],
  ["=VLOOKUP(0,A1:C5,2)", "#N/A"],
  ["=VLOOKUP(99,A1:C5,2)", 0],
  ["=VLOOKUP(3,A1:C5,4)", "#REF!"],
  ["=VLOOKUP(3,A1:C5,0)", "#VALUE!"],
  ['=VLOOKUP("PE?R",B1:C5,2,FALSE)', 20],
  ['=VLOOKUP("*~*",B1:C5,2,FALSE)', 30],
  ["=VLOOKUP(#N/A,A1:C5,2)", "#N/A"],
  ["=VLOOKUP({1,7},A1:C5,3,0)", [[10, true]]],
  ['=HLOOKUP("b",F1:I1,1,FALSE)', "b"],
  ["=MATCH(3,A1:A5)&MATCH(3,A1:A5,0)&MATCH(4,{7,5,4,4,1},-1)&MATCH(6,{7,5},-1)", "3241"],
  ["=MATCH(0.3,{0.1,0.30000000000000004},0)", 2],
  ['=MATCH("7",C1:C5,0)&MATCH(TRUE,C1:C5,0)', "54"],
  ["=MATCH(1,A1:B2,0)", "#N/A"],
  ["=MATCH(1E9,A:A)", 4],
  ['=LOOKUP(2,1/(B1:B5<>""),C1:C5)', "7"],
  ["=LOOKUP(6,A1:A4,C1:C4)&LOOKUP(3,A1:C4)", "3030"],
  ["=LOOKUP(5,{1,2,5,9,-4,-3})&MATCH(2,{1,2,2,2,2,2,3})", "56"],
  ["=LOOKUP(4,{1,4,9;10,40,90})", 40],
  ['=XLOOKUP("pear",B1:B5,C1:C5)&XLOOKUP("pear",B1:B5,C1:C5,,0,-1)', "207"],
  ["=XLOOKUP(9,A1:A5,A1:C5)", "#N/A"],
  ['=XLOOKUP(9,A1:A5,C1:C5,"none")', "none"],
  ["=XLOOKUP(5,A1:A5,C1:C5,,-1)&XLOOKUP(5,A1:A5,C1:C5,,1)", "20TRUE"],
  ["=XLOOKUP(5,A1:A5,C1:C5,,-1,-1)", 30],
  ["=XLOOKUP(5,{1,3,7,9},{1,3,7,9},,1,2)&XLOOKUP(5,{9,7,3,1},{9,7,3,1},,-1,-2)", "73"],
  ['=XLOOKUP("pl*",B1:B5,A1:C5,,2)', [[3, "plum*", 30]]],
  ["=COUNT(XLOOKUP(1,A1:A5,C1:C5):XLOOKUP(7,A1:A5,C1:C5))", 3],
  ['=XMATCH("p*",B1:B5,2,-1)', 5],
  ["=XLOOKUP(1,A1:A5,C1:C4)", "#VALUE!"],
  ["=INDEX(A1:C5,2,3)&INDEX(F1:I1,2)&INDEX(A1:A5,2)", "20b3"],
  ["=INDEX(A1:C2,0,3)", [[10], [20]]],
  ["=INDEX(A1:C2,3,1)", "#REF!"],
  ["=INDEX((A1:A2,F1:I1),1,2,2)", "b"],
  ["=INDEX({1,2;3,4},2,)", [[3, 4]]],
  ["=ROW(B3)&COLUMN(B3)&ROW()&COLUMN()&ROWS(A1:C5)&COLUMNS({1,2})", "321002652"],
  ["=ROW(A2:B3)", [[2], [3]]],
  ["=AREAS((A1:B2,C3))", 2],
  ["=ROWS(nothing)", "#NAME?"],
  ["=VLOOKUP(1,nothing,1,0)", "#NAME?"],
  ["=COUNTA(nothing,1)&COUNT(nothing,1)", "21"],
  ['=ADDRESS(2,3)&ADDRESS(2,3,2)&ADDRESS(2,3,3)&ADDRESS(2,3,4,,"My sheet")', "$C$2C$2$C2'My sheet'!C2"],
  ["=ADDRESS(2,3,2,FALSE)", "R2C[3]"],
  ["=ADDRESS(0,1)", "#VALUE!"],
  ['=HYPERLINK("a.b","c")&HYPERLINK("a.b")', "ca.b"],
])("%s returns the right value", (formula, value) => {
  expect(calculate(formula, CELLS)).toEqual(value);
});

// Single rows and columns stay nested arrays here. `SORTBY` shows how keys combine: the first key
// puts "b" and "c", both 1, before "a" with 2, and the second key, descending, puts "c" with 3
// before "b" with 2. `SORT(B3:B5,,-1)` keeps the empty cell last despite the descending order.
it.each([
  ["=CHOOSECOLS(A1:C1,-1,1)", [[10, 1]]],
  ["=CHOOSEROWS({1;2;3},{3,1})", [[3], [1]]],
  ["=CHOOSEROWS({1;2},3)", "#VALUE!"],
  ["=DROP({1,2;3,4;5,6},1,-1)", [[3], [5]]],
  ["=DROP({1,2},2)", "#CALC!"],
  [
    "=TAKE({1,2;3,4;5,6},-2)",
    [
      [3, 4],
      [5, 6],
    ],
  ],
  ["=TAKE({1,2;3,4},,1)", [[1], [3]]],
  [
    "=EXPAND({1,2},2,,0)",
    [
      [1, 2],
      [0, 0],
    ],
  ],
  ["=EXPAND({1,2},1,1)", "#VALUE!"],
  [
    "=FILTER(A1:C5,A1:A5=3)",
    [
      [3, "Pear", 20],
      [3, "plum*", 30],
    ],
  ],
  ["=FILTER(A1:C1,{1,0,1})", [[1, 10]]],
  ['=FILTER(A1:A5,A1:A5=9,"none")', "none"],
  ["=FILTER(A1:A5,A1:A5=9)", "#CALC!"],
  ["=FILTER(A1:A5,1/(A1:A5-1))", "#DIV/0!"],
  [
    "=HSTACK({1;2},3)",
    [
      [1, 3],
      [2, "#N/A"],
    ],
  ],
  [
    "=VSTACK({1,2},3)",
    [
      [1, 2],
      [3, "#N/A"],
    ],
  ],
  ['=SORT({3;TRUE;"b";1;"A"})', [[1], [3], ["A"], ["b"], [true]]],
  [
    "=SORT({1,2;3,1;2,1},{2,1},{1,-1})",
    [
      [3, 1],
      [2, 1],
      [1, 2],
    ],
  ],
  ["=SORT({2,3,1},,-1,TRUE)", [[3, 2, 1]]],
  ["=SORT(B3:B5,,-1)", [["plum*"], ["pear"], [0]]],
  ['=SORTBY({"a";"b";"c"},{2;1;1},1,{1;2;3},-1)', [["c"], ["b"], ["a"]]],
  ["=TOCOL(B3:C4,1)", [["plum*"], [30], [true]]],
  ["=TOROW({1,2;3,4},,TRUE)", [[1, 3, 2, 4]]],
  [
    "=TRANSPOSE({1,2;3,4})",
    [
      [1, 3],
      [2, 4],
    ],
  ],
  ['=UNIQUE({"a";"A";1;"1"})', [["a"], [1], ["1"]]],
  ["=UNIQUE({1,2,1,3},TRUE,TRUE)", [[2, 3]]],
  [
    "=WRAPROWS({1,2,3},2)",
    [
      [1, 2],
      [3, "#N/A"],
    ],
  ],
  [
    "=WRAPCOLS({1,2,3},2,0)",
    [
      [1, 3],
      [2, 0],
    ],
  ],
])("%s returns the right array", (formula, value) => {
  expect(calculate(formula, CELLS)).toEqual(value);
});

// The empty fourth row lies before the last used one, so `HSTACK` keeps it as zeros and stops
// after the fifth. `SUMXMY2` adds 1 for each of the four filled rows only.
it.each([
  ['=SUMPRODUCT(--(A:A="x"),B:B)', 5],
  ['=FILTER(B:B,A:A="x")', [[1], [4]]],
  ['=XLOOKUP(1,(A:A="x")*(B:B>1),B:B)', 4],
  ["=SORT(B:B,,-1)", [[9], [4], [2], [1], [0]]],
  [
    "=HSTACK(A:A,B:B)",
    [
      ["x", 1],
      ["y", 2],
      ["x", 4],
      [0, 0],
      ["z", 9],
    ],
  ],
  ["=SUMXMY2(B:B,B:B+1)", 4],
])("in %s, whole columns end with their last used cell", (formula, value) => {
  expect(
    calculate(formula, {
      A1: [
        ["x", 1],
        ["y", 2],
        ["x", 4],
        [null, null],
        ["z", 9],
      ],
    }),
  ).toEqual(value);
});

it("lookups in long columns return the right values", () => {
  // The numbers 0 to 999 appear three times, so all cells add up to 3 * 499,500 = 1,498,500.
  const cells = { A1: Array.from({ length: 3000 }, (_, row) => [row % 1000]) };
  const formulas = [
    "=SUM(A3:A2999)",
    "=COUNTIF(A3:A2999,0)",
    "=MATCH(1,A3:A2999,0)",
    "=SUM(A:A)",
    "=MATCH(-1,A3:A2999,0)",
  ];
  // A3:A2999 leaves out 0 and 1 at the start and 999 at the end, hence 1,497,500 and only two
  // zeros. Its first 1 is in A1002, the 1000th cell of the range.
  expect(formulas.map((formula) => calculate(formula, cells))).toEqual([1_497_500, 2, 1000, 1_498_500, "#N/A"]);
});
