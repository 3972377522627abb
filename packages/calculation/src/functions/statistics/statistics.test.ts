/*
 * Runs spreadsheet statistics formulas end to end: each formula text gets an equals sign in front,
 * is calculated, and is compared with a literal result. Arrays are expected as lists of rows, so a
 * column looks like [[2], [3]] and a row like [[5, 3]], while errors are expected as their codes.
 * The table of formulas needs no cells and is rounded before comparing; the rank test supplies
 * cells and compares exactly.
 */
import { expect, it } from "vitest";
import { calculate } from "../../testing/calculate.ts";

/** Rounds each number to nine digits. */
function rounded(value: unknown): unknown {
  // Recurses through rows down to the single values, so the shape of an array result is compared
  // too.
  if (Array.isArray(value)) return value.map(rounded);
  // Significant digits rather than decimals keep tiny results such as 4.90671393e-198 comparable.
  // Error codes and other values pass unchanged.
  return typeof value === "number" ? Number(value.toPrecision(9)) : value;
}

// Only the calculated side is rounded, so an expected number must have at most nine significant
// digits.
it.each<[string, unknown]>([
  ['AVERAGEA({1,TRUE,"a",4})', 1.5],
  ['COUNT(1,"2",TRUE,"x")', 3],
  ['COUNT({1,"2",TRUE})', 1],
  ['MAX({"a"})', 0],
  ["MEDIAN({5,1,4,2})", 3],
  ["MODE({3,1,1,3})", 3],
  ["MODE({1,2})", "#N/A"],
  ['MODE(1,1,"1")', "#VALUE!"],
  ['LARGE("2.3",1)+SMALL(TRUE,1)', 3.3],
  ["MODE.MULT({1,2,2,3,3})", [[2], [3]]],
  ["STDEV(5)", "#DIV/0!"],
  ["SKEW({3,4,5,2,3,4,5,6,4,7})", 0.359543071],
  ["KURT({3,4,5,2,3,4,5,6,4,7})", -0.151799637],
  ["GEOMEAN({4,0})", "#NUM!"],
  ["LARGE({3,5,4},{1,3})", [[5, 3]]],
  ["SMALL({3,5,4},4)", "#NUM!"],
  ["PERCENTILE({1,2,3,4},0.3)", 1.9],
  ["PERCENTILE.EXC({1,2,3,6,6,6,7,8,9},0.25)", 2.5],
  ["QUARTILE.EXC({1,2,3},4)", "#NUM!"],
  ["PERCENTRANK({13,12,11,8,4,3,2,1,1,1},2)", 0.333],
  ["PERCENTRANK.EXC({1,2,3,6,6,6,7,8,9},5.43)", 0.381],
  ["TRIMMEAN({4,5,6,7,2,3,4,5,1,2,3},0.2)", 3.77777778],
  ["FREQUENCY({79,85,78,85,50,81,95,88,97},{89,70,79})", [[4], [1], [2], [2]]],
  ["CORREL({1,2,3},{1,2})", "#N/A"],
  ["FORECAST(30,{6,7,9,15,21},{20,28,31,38,40})", 10.6072531],
  [
    "LINEST({1;9;5;7},{0;4;2;3},,TRUE)",
    [
      [2, 1],
      [0, 0],
      [1, 0],
      ["#NUM!", 2],
      [35, 0],
    ],
  ],
  // The second variable depends on the first.
  ["LINEST({1;3;4;8},{1,2;2,4;3,6;4,8})", [[0, 2.2, -1.5]]],
  ["TREND({1,3,5},,{4,5})", [[7, 9]]],
  ["GROWTH({1;2;4},{1;2;3},{4})", 8],
  ["NORM.S.INV(0.975)", 1.95996398],
  ["NORMSDIST(-30)", 4.90671393e-198],
  ["LOGNORM.DIST(4,3.5,1.2,TRUE)", 0.0390835557],
  ["T.DIST.2T(1.96,60)", 0.0546449297],
  ["T.INV(0.025,3)", -3.18244631],
  ["F.DIST.RT(15.2069,6,4)", 0.009999957],
  ["F.INV.RT(0.01,6,4)", 15.2068649],
  ["CHISQ.INV.RT(0.05,10)", 18.3070381],
  ["BETA.DIST(2,8,10,TRUE,1,3)", 0.685470581],
  ["GAMMA.INV(0.068094,9,2)", 10.0000112],
  ["CRITBINOM(6,0.5,0.34375)", 2],
  ["BINOM.DIST(6,10,0.5,FALSE)", 0.205078125],
  ["BINOM.DIST.RANGE(1000,0.01,60,70)", 1.84382798e-27],
  ["NEGBINOM.DIST(10,5,0.25,TRUE)", 0.313514058],
  ["HYPGEOM.DIST(1,4,8,20,TRUE)", 0.465428277],
  ["HYPGEOM.DIST(8000,10000,500000,1000000,TRUE)", 1],
  ["POISSON(2,5,TRUE)", 0.124652019],
  // Newer versions of the library's incomplete gamma function are wrong by a hundredth here.
  ["POISSON(1009,1000,TRUE)", 0.619895125],
  ["GAMMA.INV(0.9,1000,1)", 1040.73431],
  ["GAMMA(-2)", "#NUM!"],
  ["T.TEST({3,4,5,8,9,1,2,4,5},{6,19,3,2,14,4,5,17,1},2,1)", 0.196015785],
  ["T.TEST({3,4,5,8,9,1,2,4,5},{6,19,3,2,14,4,5,17,1},2,3)", 0.202293923],
  ["F.TEST({6,7,9,15,21},{20,28,31,38,40})", 0.648317847],
  ["CHISQ.TEST({58,35;11,25;10,23},{45.35,47.65;17.56,18.44;16.09,16.91})", 0.000308192017],
  ["Z.TEST({3,6,7,8,6,5,4,2,1,9},4)", 0.0905741969],
])("%s returns the right value", (formula, result) => expect(rounded(calculate(`=${formula}`))).toEqual(result));

it("the rank functions return the right ranks in a range", () => {
  const cells = { A1: [[7], [3.5], [3.5], ["x"], [1]] };
  const ranks = ["RANK(3.5,A1:A5)", "RANK.AVG(3.5,A1:A5)", "RANK(7,A1:A5,1)", "RANK(2,A1:A5)"];
  // In descending order 7 comes first and the two 3.5s take places 2 and 3, hence 2 for RANK and
  // the mean 2.5 for RANK.AVG. Ascending, 7 is fourth because the text is not ranked. 2 does not
  // occur in the range.
  expect(ranks.map((formula) => calculate(`=${formula}`, cells))).toEqual([2, 2.5, 4, "#N/A"]);
});
