/*
 * Calculates how likely samples are under an assumption, such as equal means or variances. Each
 * test reads its numbers from grids, reduces them to one statistic, and looks up its tail in the
 * matching distribution. Errors are values here: each helper result is checked and passed on
 * before it is used. PROB and CONFIDENCE.T share the same input checks and error style, but return
 * a sum of chances and a distance.
 */
import { sum } from "@zorvy/utils";
import { isSameNumber } from "../../values/compareValues.ts";
import { DIV_ERROR, FormulaError, NA_ERROR, NUM_ERROR } from "../../values/FormulaError.ts";
import { toGrid } from "../../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { numberPairsOf, numbersIn } from "../numberArguments.ts";
import { sampleDeviation, sumOfSquaredDeviations } from "../statistics/summaryFunctions.ts";
import { fProbability } from "./fisher.ts";
import { chiSquaredRightTail } from "./gammaFunctions.ts";
import { cumulativeNormal } from "./normal.ts";
import { studentInverse, studentRightTail } from "./student.ts";

function chiSquaredTest(actual: ValueGrid, expected: ValueGrid): Value {
  const { rows, columns } = actual;
  // A single cell would leave zero degrees of freedom.
  if (rows !== expected.rows || columns !== expected.columns || rows * columns === 1) return NA_ERROR;
  const pairs = numberPairsOf(actual, expected);
  if (pairs instanceof FormulaError) return pairs;
  const [observed, wanted] = pairs;
  // Expected values are divisors below. Zero is checked first, so it decides the error if there
  // are negative values too.
  if (wanted.some((number) => number === 0)) return DIV_ERROR;
  if (wanted.some((number) => number < 0)) return NUM_ERROR;
  const total = sum(observed.map((number, at) => (number - wanted[at]!) ** 2 / wanted[at]!));
  // A single row or column loses one degree, so 1 by 4 has 3. A table loses one per direction, so
  // 3 by 2 has 2 * 1 = 2.
  return chiSquaredRightTail(total, rows === 1 || columns === 1 ? rows * columns - 1 : (rows - 1) * (columns - 1));
}

/** Returns the numbers of two samples, which must have at least two each. */
function samplesOf(first: ValueGrid, second: ValueGrid): [number[], number[]] | FormulaError {
  const [a, b] = [numbersIn(first), numbersIn(second)];
  if (a instanceof FormulaError) return a;
  if (b instanceof FormulaError) return b;
  return a.length < 2 || b.length < 2 ? DIV_ERROR : [a, b];
}

function fisherTest(first: ValueGrid, second: ValueGrid): Value {
  const samples = samplesOf(first, second);
  if (samples instanceof FormulaError) return samples;
  // Dividing by one less than the size gives the sample variance, which is why `samplesOf` demands
  // two numbers.
  const [a, b] = samples.map((numbers) => sumOfSquaredDeviations(numbers) / (numbers.length - 1)) as [number, number];
  if (a === 0 || b === 0) return DIV_ERROR;
  const chance = (isAbove: boolean) => fProbability(a / b, samples[0].length - 1, samples[1].length - 1, isAbove);
  // Doubles the smaller tail, so a ratio far from 1 in either direction counts, and swapping the
  // samples gives the same result.
  return 2 * Math.min(chance(true), chance(false));
}

/** Returns the t statistic of two samples, and its degrees of freedom. */
function distanceOf(first: ValueGrid, second: ValueGrid, type: number): [number, number] | FormulaError {
  if (type === 1) {
    const pairs = numberPairsOf(first, second);
    if (pairs instanceof FormulaError) return pairs;
    // Type 1 compares pairs, so the test is about one sample of differences.
    const differences = pairs[0].map((number, at) => number - pairs[1][at]!);
    const count = differences.length;
    if (count < 2) return DIV_ERROR;
    // The standard error of the mean difference. It is 0 if all differences are equal, so the
    // statistic is then infinite or `NaN`, which `studentTest` turns into an error.
    const deviation = Math.sqrt(sumOfSquaredDeviations(differences) / (count - 1) / count);
    return [sum(differences) / count / deviation, count - 1];
  }
  const samples = samplesOf(first, second);
  if (samples instanceof FormulaError) return samples;
  const [n, m] = [samples[0].length, samples[1].length];
  const [a, b] = [sumOfSquaredDeviations(samples[0]), sumOfSquaredDeviations(samples[1])];
  const distance = sum(samples[0]) / n - sum(samples[1]) / m;
  // Type 2 assumes equal variances, so both samples are pooled into one estimate.
  if (type === 2) return [distance / Math.sqrt(((a + b) / (n + m - 2)) * (1 / n + 1 / m)), n + m - 2];
  const [s, t] = [a / (n - 1) / n, b / (m - 1) / m];
  // Type 3 allows different variances. The degrees are usually not whole and are used as they are:
  // for two samples of 2 with s = t, they are (2s)² / (2s²) = 2.
  return [distance / Math.sqrt(s + t), (s + t) ** 2 / (s ** 2 / (n - 1) + t ** 2 / (m - 1))];
}

function studentTest(first: ValueGrid, second: ValueGrid, tails: number, type: number): Value {
  const [sides, kind] = [Math.trunc(tails), Math.trunc(type)];
  if (sides < 1 || sides > 2 || kind < 1 || kind > 3) return NUM_ERROR;
  const found = distanceOf(first, second, kind);
  if (found instanceof FormulaError) return found;
  const [distance, degrees] = found;
  // The absolute distance makes the order of the samples irrelevant, and the tail is doubled for a
  // test in both directions.
  return Number.isFinite(distance) ? sides * studentRightTail(Math.abs(distance), degrees) : DIV_ERROR;
}

function normalTest(values: Scalar | ValueGrid, x: number, sigma?: number): Value {
  const numbers = numbersIn(toGrid(values));
  if (numbers instanceof FormulaError) return numbers;
  if (numbers.length === 0) return NA_ERROR;
  const deviation = sigma ?? sampleDeviation(numbers);
  if (deviation instanceof FormulaError) return deviation;
  if (deviation === 0) return DIV_ERROR;
  if (deviation < 0) return NUM_ERROR;
  // The deviation of a mean shrinks with the root of the size. The result is the chance of a
  // sample mean at least this high if the true mean is `x`, so it is 0.5 if both are equal.
  return cumulativeNormal(((x - sum(numbers) / numbers.length) / deviation) * Math.sqrt(numbers.length));
}

function probability(x: ValueGrid, chances: ValueGrid, lower: number, upper = lower): Value {
  const pairs = numberPairsOf(x, chances);
  if (pairs instanceof FormulaError) return pairs;
  // The chances must form a complete distribution, even if only some of them are added up below.
  if (pairs[1].some((chance) => chance <= 0 || chance > 1) || !isSameNumber(sum(pairs[1]), 1)) return NUM_ERROR;
  // Both bounds are included. Without `upper`, just the values equal to `lower` count.
  return sum(pairs[1].filter((_, at) => pairs[0][at]! >= lower && pairs[0][at]! <= upper));
}

export const significanceTests: FunctionGroup = {
  plain: {
    "CHISQ.TEST": chiSquaredTest,
    CHITEST: chiSquaredTest,
    "CONFIDENCE.T": (alpha: number, deviation: number, size: number) => {
      const count = Math.trunc(size);
      if (alpha <= 0 || alpha >= 1 || deviation <= 0 || count < 1) return NUM_ERROR;
      // `studentInverse` already splits the chance between both directions, so `alpha` is not
      // halved. One value has zero degrees of freedom.
      return count === 1 ? DIV_ERROR : (studentInverse(alpha, count - 1) * deviation) / Math.sqrt(count);
    },
    "F.TEST": fisherTest,
    FTEST: fisherTest,
    PROB: probability,
    "T.TEST": studentTest,
    TTEST: studentTest,
    "Z.TEST": normalTest,
    ZTEST: normalTest,
  },
};
