/*
 * Runs whole formulas through `calculate` on small grids and compares the results, so argument
 * handling, criterion parsing and the searches are tested together. Texts that start with "=" in a
 * grid are formulas, which is how error values and criteria with a leading "=" get into cells.
 */
import { expect, it } from "vitest";
import { calculate } from "../../testing/calculate.ts";

/**
 * F2 evaluates to the text "=apple", which matches whole titles only: `DSUM` gives 105 + 75 = 180
 * and leaves out "Apple tree".
 */
const orchard = {
  A1: [
    ["Tree", "Height", "Age", "Profit"],
    ["Apple", 18, 20, 105],
    ["Pear", 12, 12, 96],
    ["Cherry", 13, 14, 105],
    ["apple", 14, "15", 75],
    ["Pear", 9, null, 77],
    ["Apple tree", 8, "", 45],
  ],
  F1: [
    ["Tree", "Height", "Height"],
    ['="=apple"', ">10", "<16"],
    ["Pear", null, null],
  ],
  J1: [[true, "TRUE", 0, null, "=1/0", "*"]],
};

it.each<[string, unknown]>([
  ['SUMIF(A2:A7,"apple",D2:D7)', 180],
  ['SUMIF(A2:A7,"apple",D2)', 180],
  ['SUMIF(D2:D7,">=105")', 210],
  ['SUMIFS(D2:D7,A2:A7,"apple",B2:B7,">14")', 105],
  ['SUMIFS(D2:D6,A2:A7,"apple")', "#VALUE!"],
  ['COUNTIF(A2:A7,"*e*")', 6],
  ['COUNTIF(A2:A7,"<>*r*")', 2],
  // "=" also matches numbers stored as text, but "<>" doesn't exclude them.
  ["COUNTIF(C2:C7,15)", 1],
  ['COUNTIF(C2:C7,"<>15")', 6],
  ['COUNTIF(C2:C7,">13")', 2],
  ['COUNTIF(C2:C7,"")', 2],
  ['COUNTIF(C2:C7,"=")', 1],
  ['COUNTIF(C2:C7,"<>")', 5],
  ['COUNTIFS(C2:C7,"",A2:A7,"<>Pear")', 1],
  ['COUNTIFS(C2:C7,"<>12",A2:A7,"<>Pear")', 4],
  ["COUNTIF(J1:O1,TRUE)", 1],
  ["COUNTIF(J1:O1,M1)", 1],
  ['COUNTIF(J1:O1,"#DIV/0!")', 1],
  ["COUNTIF(J1:O1,N1)", 1],
  ['COUNTIF(J1:O1,"~*")', 1],
  ['AVERAGEIF(B2:B7,">20")', "#DIV/0!"],
  ['MAXIFS(D2:D7,A2:A7,"Pear")', 96],
  ['DSUM(A1:D7,"profit",F1:F2)', 180],
  ["DCOUNT(A1:D7,3,F1:H2)", 0],
  ["DCOUNT(A1:D7,,F1:H3)", 3],
  ['DMAX(A1:D7,"Height",F1:F3)', 18],
  ['DGET(A1:D7,"Age",F1:H2)', "15"],
  ['DGET(A1:D7,"Age",F1:F3)', "#NUM!"],
  ['DSUM(A1:D7,"Colour",F1:F2)', "#VALUE!"],
])("%s returns the right value", (formula, result) => expect(calculate(`=${formula}`, orchard)).toEqual(result));

it("searches return the same with an index, which is created after some searches", () => {
  const cells = { A1: [[3], [8], ["5"], [5], [null], [1], [5], ["x"]] };
  // The array constant searches the same cells nine times. Comparisons skip the text "5", so ">=5"
  // with "<6" finds two cells.
  const counts = calculate('=COUNTIFS(A1:A8,">="&{1,2,3,4,5,6,7,8,9},A1:A8,"<6")', cells);
  expect(counts).toEqual([[4, 3, 3, 2, 2, 0, 0, 0, 0]]);
  // Equality also finds the text "5", which makes three. The empty cell doesn't equal 0.
  expect(calculate("=COUNTIF(A1:A8,{5,5,5,5,5,5,1,0})", cells)).toEqual([[3, 3, 3, 3, 3, 3, 1, 0]]);
});

it("criteria are parsed in the user's language", () => {
  const cells = { A1: [[1.5], [45_000], ["1,5"]] };
  // In Russian, "1,5" matches both the number 1.5 and the same text, and 15.03.2023 is the serial
  // number 45000.
  const count = (criterion: string) => calculate(`=COUNTIF(A1:A3,"${criterion}")`, cells, { locale: "ru" });
  expect([count("1,5"), count(">=15.03.2023"), count(">15.03.2023")]).toEqual([2, 1, 0]);
});
