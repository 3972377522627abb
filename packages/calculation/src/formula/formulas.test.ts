/*
 * Calculates formulas against a small set of cells and compares the results, from operators and
 * errors to lambdas, references and limits. The first table uses the default mode, in which a
 * formula can return an array, written as a list of rows. The second one turns arrays off, so the
 * position of the formula's cell matters.
 */
import { expect, it } from "vitest";
import { calculate } from "../testing/calculate.ts";

/**
 * The nested list fills A1:C3. A3 is empty and equals both 0 and "", C3 is text that converts to a
 * number, and E5 is a formula whose result is 10.
 */
const CELLS = {
  A1: [
    [1, 2, "x"],
    [3, 4, true],
    [null, 5, "7"],
  ],
  E5: "=A1*10",
  E1: "#text",
};

// In the SUMPRODUCT case, OFFSET finds A1:B1 and A2:B2, whose subtotals 3 and 7 give 3*1 + 7*10 =
// 73. The COUNTIF case counts three numbers above 2 in A1:B3 and three in A2:B3, so 6.
it.each([
  ["=1+2*3^2", 19],
  ["=-2^2", 4],
  ["=2^-1", 0.5],
  ["=50%^2*-50%", -0.125],
  ["=2^3^2", 64],
  ['="a"&1/4&TRUE&A3', "a0.25TRUE"],
  ["=0.1+0.2-0.3&1.1-1-0.1", "00"],
  ['=1="1"', false],
  ["=A1<>B1", true],
  ["=A1>=B1", false],
  ["=A3=0", true],
  ['=A3=""', true],
  ["=C3*2", 14],
  ["=C1*2", "#VALUE!"],
  ["=1/0+#N/A", "#DIV/0!"],
  ["=E5+1", 11],
  ["=1E308*10", "#NUM!"],
  ["=0^0", "#NUM!"],
  ["=G9", 0],
  ["=XYZ(1)", "#NAME?"],
  ["=Nothing", "#NAME?"],
  ["=SIGN(-3)", -1],
  ["=SIGN()", "#VALUE!"],
  ["=SIGN(1,2)", "#VALUE!"],
  [
    "=A1:A2*{10,20}",
    [
      [10, 20],
      [30, 60],
    ],
  ],
  [
    "=A1:B2+A1:A3",
    [
      [2, 3],
      [6, 7],
      ["#N/A", "#N/A"],
    ],
  ],
  ["=INT({1.5,-1.5})", [[1, -2]]],
  ["=IF(A1:A2>1,B1:B2,0)", [[0], [4]]],
  ["=IF(FALSE,1)", false],
  ["=IF(1,,2)", 0],
  ["=IFERROR(#REF!,0)", 0],
  ["=IFERROR(1/A1:A3,9)", [[1], [1 / 3], [9]]],
  ["=IFS(A1>5,1,TRUE,2)", 2],
  ['=SWITCH(A2,1,"a",3,"b","c")', "b"],
  ["=SWITCH(9,1,2)", "#N/A"],
  ["=CHOOSE(2,1/0,B2)", 4],
  ["=CHOOSE(9,1)", "#VALUE!"],
  ["=LET(x,A1,y,x+1,x*y)", 2],
  ["=LET(f,LAMBDA(a,[b],IF(ISOMITTED(b),a,a*b)),f(4)+f(2,3))", 10],
  ["=LAMBDA(x,x+1)(2)", 3],
  ["=LAMBDA(x,x)", "#CALC!"],
  [
    "=MAP(A1:B2,LAMBDA(x,x*x))",
    [
      [1, 4],
      [9, 16],
    ],
  ],
  ["=REDUCE(100,A1:B2,LAMBDA(a,b,a+b))", 110],
  ["=SCAN(,A1:B1,LAMBDA(a,b,a+b))", [[1, 3]]],
  ["=BYROW(A1:B2,LAMBDA(r,SIGN(REDUCE(0,r,LAMBDA(a,b,a+b)))))", [[1], [1]]],
  [
    "=MAKEARRAY(2,2,LAMBDA(r,c,r*10+c))",
    [
      [11, 12],
      [21, 22],
    ],
  ],
  ["=MAKEARRAY(1E5,1E5,LAMBDA(r,c,1))", "#NUM!"],
  ["=OFFSET(A1,1,1)", 4],
  [
    "=OFFSET(B2,0,0,-2,-2)",
    [
      [1, 2],
      [3, 4],
    ],
  ],
  ["=OFFSET(A1,-1,0)", "#REF!"],
  ["=SUM(N(OFFSET(A1,{0,1},1)))", 6],
  ["=SUMPRODUCT(SUBTOTAL(9,OFFSET(A1,ROW(A1:A2)-1,0,1,2)),{1;10})", 73],
  ['=SUM(COUNTIF(INDIRECT("A"&{1,2}&":B3"),">2"))', 6],
  ["=SUM(N(OFFSET(A1,{0,-1},1)))", "#REF!"],
  ['=INDIRECT("B"&2)', 4],
  ["=ISREF(A1)+ISREF(5)", 1],
  ['=TYPE(A1:B2)+TYPE("a")', 66],
  ["=A1:B2 B1:C9", [[2], [4]]],
  ["=A1 B2", "#NULL!"],
  ["=Rate*2", 6],
  ["=Loop", "#NUM!"],
  [`=${"(".repeat(300)}1${")".repeat(300)}`, "#ERROR!"],
  [`=${"(".repeat(10_000)}1${")".repeat(10_000)}`, "#ERROR!"],
  [`=1${"+1".repeat(4000)}`, 4001],
  ["=SUM(SEQUENCE(1E9))", "#NUM!"],
  ["=LET(f,LAMBDA(g,n,g(g,n+1)),f(f,1))", "#NUM!"],
  ["=1+", "#ERROR!"],
])("%s returns the right value", (formula, value) => {
  // Rate is A2, which holds 3. Loop refers to itself and must end in an error instead of running
  // forever.
  expect(calculate(formula, CELLS, { names: { Rate: "Sheet1!$A$2", Loop: "Loop+1" } })).toEqual(value);
});

it.each([
  ["=A1:A9*2", 6],
  ["=A1:C1", "#VALUE!"],
  ["=A:A", 3],
  ["=@A:A", 3],
  ["=INT({1.5,2.5})", 1],
  ["=REDUCE(0,CHOOSE({1,2},B1:B3,A1:A3),LAMBDA(a,b,a+b))", 15],
])("in an ordinary formula of an old file, %s uses the cell in its own row or column", (formula, value) => {
  // From F2, A1:A9 means A2, so the first case is 3*2. A1:C1 has no cell in column F and gives an
  // error. CHOOSE still passes on both whole ranges: 11 + 4 = 15.
  expect(calculate(formula, CELLS, { isArray: false, cell: "F2" })).toEqual(value);
});
