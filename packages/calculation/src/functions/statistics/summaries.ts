/*
 * Reduces lists of numbers to single statistics and registers them under their spreadsheet names.
 * The calculations take bare numbers and return a FormulaError as an ordinary value instead of
 * throwing it, so a result must be checked before calculating on with it. They build on each
 * other: deviations are roots of variances, and skewness and kurtosis are scaled sums of
 * standardised powers. The wrappers ofNumbers and ofAllValues adapt them to formula arguments,
 * whereas the counting functions go through their arguments themselves.
 */
import { sum } from "@zorvy/utils";
import { ArrayValue } from "../../values/ArrayValue.ts";
import { toNumber } from "../../values/convert.ts";
import { DIVISION_BY_ZERO, FormulaError, NOT_AVAILABLE, WRONG_NUMBER, WRONG_VALUE } from "../../values/FormulaError.ts";
import { isGrid, toGrid } from "../../values/grids.ts";
import type { Grid, Scalar, Value } from "../../values/Value.ts";
import type { ContextualBody, FunctionFamily } from "../FunctionBody.ts";
import { ofAllValues, ofNumbers } from "../numberArguments.ts";

/** Calculates a single value from many numbers. */
export type Summary = (numbers: readonly number[]) => number | FormulaError;

export const average: Summary = (numbers) => (numbers.length ? sum(numbers) / numbers.length : DIVISION_BY_ZERO);
/**
 * Without a start value, reduce throws on an empty array, so the length is checked first. An empty
 * product is 0 here, not 1.
 */
export const product: Summary = (numbers) => (numbers.length ? numbers.reduce((total, number) => total * number) : 0);
/**
 * Comparing pairwise avoids spreading a long list into the arguments of Math.max, which can exceed
 * the engine's limit. The 0 for an empty list is also what modes gets when there is nothing to
 * count.
 */
export const greatest: Summary = (numbers) =>
  numbers.length ? numbers.reduce((best, number) => Math.max(best, number)) : 0;
export const smallest: Summary = (numbers) =>
  numbers.length ? numbers.reduce((best, number) => Math.min(best, number)) : 0;

/** Returns the sum of the squared deviations from the average. */
export function squaresOf(numbers: readonly number[]): number {
  // An empty list yields 0, because the reduction below starts at 0 and never uses this quotient.
  // Callers that need an error must check the length themselves.
  const middle = sum(numbers) / numbers.length;
  return numbers.reduce((total, number) => total + (number - middle) ** 2, 0);
}

export const populationVariance: Summary = (numbers) =>
  numbers.length ? squaresOf(numbers) / numbers.length : DIVISION_BY_ZERO;
/**
 * Dividing by one less than the count needs two numbers, which is why STDEV(5) is a division
 * error.
 */
export const sampleVariance: Summary = (numbers) =>
  numbers.length > 1 ? squaresOf(numbers) / (numbers.length - 1) : DIVISION_BY_ZERO;

const rootOf =
  (summary: Summary): Summary =>
  (numbers) => {
    // An error has to pass through untouched, since its square root would be NaN.
    const result = summary(numbers);
    return result instanceof FormulaError ? result : Math.sqrt(result);
  };
/**
 * rootOf runs while the module loads, so both variances must be defined above these lines.
 */
export const populationDeviation = rootOf(populationVariance);
export const sampleDeviation = rootOf(sampleVariance);

export const median: Summary = (numbers) => {
  if (numbers.length === 0) return WRONG_NUMBER;
  // The typed array sorts numerically, where a plain array would compare its items as text. It is
  // also a copy, so the caller's list keeps its order.
  const sorted = Float64Array.from(numbers).sort();
  const middle = sorted.length >> 1;
  // For {5,1,4,2} the sorted list is 1, 2, 4, 5 and middle is 2, giving (2 + 4) / 2 = 3.
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2;
};

/** Returns the most frequent numbers in their original order, or an empty array if all numbers are unique. */
function modes(numbers: readonly number[]): number[] {
  // A Map iterates its keys in the order they were first added, which gives the result its order:
  // {3,1,1,3} gives 3, then 1.
  const counts = new Map<number, number>();
  for (const number of numbers) counts.set(number, (counts.get(number) ?? 0) + 1);
  const most = greatest([...counts.values()]);
  return most === 1 ? [] : [...counts.keys()].filter((number) => counts.get(number) === most);
}

/**
 * The ?? operator keeps a mode of 0, which || would turn into an error.
 */
export const mode: Summary = (numbers) => modes(numbers)[0] ?? NOT_AVAILABLE;

/** Returns a standardised central moment. */
function moment(numbers: readonly number[], power: number, deviation: number | FormulaError): number {
  // The result is a plain sum, left for the callers to scale. They rule out an error as the
  // deviation, and a deviation of zero, beforehand.
  const middle = sum(numbers) / numbers.length;
  return sum(numbers.map((number) => ((number - middle) / Number(deviation)) ** power));
}

function skewness(numbers: readonly number[], isSample: boolean): number | FormulaError {
  const count = numbers.length;
  // Two numbers would make the last divisor below zero, and equal numbers have no deviation to
  // divide by.
  if (count < 3 || squaresOf(numbers) === 0) return DIVISION_BY_ZERO;
  if (!isSample) return moment(numbers, 3, populationDeviation(numbers)) / count;
  return (moment(numbers, 3, sampleDeviation(numbers)) * count) / (count - 1) / (count - 2);
}

const kurtosis: Summary = (numbers) => {
  const n = numbers.length;
  if (n < 4 || squaresOf(numbers) === 0) return DIVISION_BY_ZERO;
  const sumOfFourths = moment(numbers, 4, sampleDeviation(numbers));
  // With ten numbers this is (110 * sumOfFourths - 2187) / 504. The divisor n - 3 is why four
  // numbers are needed.
  return (n * (n + 1) * sumOfFourths - 3 * (n - 1) ** 3) / ((n - 1) * (n - 2) * (n - 3));
};

/**
 * The length is tested separately because every is true for an empty list.
 */
const positive =
  (summary: Summary): Summary =>
  (numbers) =>
    numbers.length && numbers.every((number) => number > 0) ? summary(numbers) : WRONG_NUMBER;

/** Returns the most frequent number. Single values must be numbers. */
const modeOfLists: ContextualBody = (context, ...values: (Scalar | Grid)[]) => {
  for (const value of values) {
    const grid = toGrid(value);
    // Larger ranges and arrays get the harmless 0, so only single values are tested. In
    // MODE(1,1,"1") the third argument is text and fails the whole call.
    const lone = grid.rows * grid.columns === 1 ? grid.at(0, 0) : 0;
    if (typeof lone !== "number") return lone instanceof FormulaError ? lone : WRONG_VALUE;
  }
  return ofNumbers(mode)(context, ...values);
};

/** Counts matching items of ranges and arrays, and matching direct arguments. */
function count(values: readonly Value[], counts: (value: Scalar, isItem: boolean) => boolean): number {
  let total = 0;
  for (const value of values) {
    // Null items of a grid are never counted, whatever the test says. Direct arguments reach the
    // test even if null.
    if (isGrid(value)) value.walk((item) => void (total += item !== null && counts(item, true) ? 1 : 0));
    else total += counts(value as Scalar, false) ? 1 : 0;
  }
  return total;
}

/**
 * Subtracting the filled cells makes both null and empty text count as blank.
 */
const countBlank = (cells: Grid) => cells.rows * cells.columns - count([cells], (item) => item !== "");

const isNumber = (value: Scalar) => typeof value === "number";

export const summaries: FunctionFamily = {
  plain: {
    COUNTA: (...values: Value[]) => count(values, () => true),
    COUNTBLANK: countBlank,
  },
  contextual: {
    AVEDEV: ofNumbers((numbers) => {
      // An empty list gives a division error here, which this function reports as a wrong number
      // instead.
      const middle = average(numbers);
      if (middle instanceof FormulaError) return WRONG_NUMBER;
      return average(numbers.map((number) => Math.abs(number - middle)));
    }),
    AVERAGE: ofNumbers(average),
    AVERAGEA: ofAllValues(average),
    // Items count only if they are numbers already, but direct arguments are converted first:
    // COUNT(1,"2",TRUE,"x") is 3 and COUNT({1,"2",TRUE}) is 1. A failed conversion is just not
    // counted.
    COUNT: (context, ...values: Value[]) =>
      count(values, (value, isItem) => isNumber(isItem ? value : toNumber(value, context))),
    DEVSQ: ofNumbers((numbers) => (numbers.length ? squaresOf(numbers) : WRONG_NUMBER)),
    GEOMEAN: ofNumbers(positive((numbers) => Math.exp(sum(numbers.map(Math.log)) / numbers.length))),
    HARMEAN: ofNumbers(positive((numbers) => numbers.length / sum(numbers.map((number) => 1 / number)))),
    KURT: ofNumbers(kurtosis),
    MAX: ofNumbers(greatest),
    MAXA: ofAllValues(greatest),
    MEDIAN: ofNumbers(median),
    MIN: ofNumbers(smallest),
    MINA: ofAllValues(smallest),
    MODE: modeOfLists,
    "MODE.MULT": ofNumbers((numbers) => {
      // The modes form one column, so {1,2,2,3,3} gives the rows 2 and 3.
      const all = modes(numbers);
      return all.length ? new ArrayValue(all.length, 1, all) : NOT_AVAILABLE;
    }),
    "MODE.SNGL": modeOfLists,
    SKEW: ofNumbers((numbers) => skewness(numbers, true)),
    "SKEW.P": ofNumbers((numbers) => skewness(numbers, false)),
    STDEV: ofNumbers(sampleDeviation),
    "STDEV.P": ofNumbers(populationDeviation),
    "STDEV.S": ofNumbers(sampleDeviation),
    STDEVA: ofAllValues(sampleDeviation),
    STDEVP: ofNumbers(populationDeviation),
    STDEVPA: ofAllValues(populationDeviation),
    VAR: ofNumbers(sampleVariance),
    "VAR.P": ofNumbers(populationVariance),
    "VAR.S": ofNumbers(sampleVariance),
    VARA: ofAllValues(sampleVariance),
    VARP: ofNumbers(populationVariance),
    VARPA: ofAllValues(populationVariance),
  },
};
