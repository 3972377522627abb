/*
 * Provides the descriptive statistics of the formula language, from sums and extremes to kurtosis,
 * as a table from function name to implementation. Pure functions on number arrays do the
 * calculating and hand back either a number or a FormulaError. Wrapping them with
 * functionOfNumbers or functionOfAllValues decides how formula arguments become that array, so one
 * calculation can serve two names, such as MAX and MAXA. Counting and the single-value check of
 * MODE need the raw arguments and therefore work on grids directly.
 */
import { sum } from "@zorvy/utils";
import { ArrayValue } from "../../values/ArrayValue.ts";
import { toNumber } from "../../values/convert.ts";
import { DIV_ERROR, FormulaError, NA_ERROR, NUM_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import { isGrid, toGrid } from "../../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { ContextualImplementation, FunctionGroup } from "../FunctionImplementation.ts";
import { functionOfAllValues, functionOfNumbers } from "../numberArguments.ts";

/** Calculates a single value from many numbers. */
export type SummaryFunction = (numbers: readonly number[]) => number | FormulaError;

/**
 * The length check yields a proper error where 0 / 0 would yield NaN.
 */
export const average: SummaryFunction = (numbers) => (numbers.length ? sum(numbers) / numbers.length : DIV_ERROR);
/**
 * The first number serves as the start value, which an empty array lacks; reduce would throw
 * there.
 */
export const product: SummaryFunction = (numbers) =>
  numbers.length ? numbers.reduce((total, number) => total * number) : 0;
/**
 * An empty list gives 0 rather than the -Infinity of Math.max without arguments, so MAX({"a"}) is
 * 0.
 */
export const greatest: SummaryFunction = (numbers) =>
  numbers.length ? numbers.reduce((best, number) => Math.max(best, number)) : 0;
export const smallest: SummaryFunction = (numbers) =>
  numbers.length ? numbers.reduce((best, number) => Math.min(best, number)) : 0;

/** Returns the sum of the squared deviations from the average. */
export function sumOfSquaredDeviations(numbers: readonly number[]): number {
  // Calculated once, before the second pass over the numbers. For {1,2,3} it is 2, and the squares
  // add up to 1 + 0 + 1 = 2. An empty list ends up as 0, not as an error.
  const middle = sum(numbers) / numbers.length;
  return numbers.reduce((total, number) => total + (number - middle) ** 2, 0);
}

/**
 * Divides by the full count, so a single number has a variance of 0. The sample variance below
 * divides by one less and needs at least two numbers.
 */
export const populationVariance: SummaryFunction = (numbers) =>
  numbers.length ? sumOfSquaredDeviations(numbers) / numbers.length : DIV_ERROR;
export const sampleVariance: SummaryFunction = (numbers) =>
  numbers.length > 1 ? sumOfSquaredDeviations(numbers) / (numbers.length - 1) : DIV_ERROR;

/**
 * Turns a variance into a deviation by wrapping it, so the rules for too few numbers stay in the
 * variance alone.
 */
const rootOf =
  (summary: SummaryFunction): SummaryFunction =>
  (numbers) => {
    const result = summary(numbers);
    return result instanceof FormulaError ? result : Math.sqrt(result);
  };
/**
 * These calls happen at load time and need the variance constants above to be initialised already.
 */
export const populationDeviation = rootOf(populationVariance);
export const sampleDeviation = rootOf(sampleVariance);

export const median: SummaryFunction = (numbers) => {
  if (numbers.length === 0) return NUM_ERROR;
  // Copying into a Float64Array leaves the read-only input alone and sorts by value; the default
  // sort of a plain array would put 10 before 9.
  const sorted = Float64Array.from(numbers).sort();
  // Halves the length, rounding down: 2 for both four and five numbers. This is the middle index
  // for an odd length and the upper of the two middle ones for an even length.
  const middle = sorted.length >> 1;
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2;
};

/** Returns the most frequent numbers in their original order, or an empty array if all numbers are unique. */
function modes(numbers: readonly number[]): number[] {
  const counts = new Map<number, number>();
  // The first occurrence fixes a number's place among the keys; later ones only raise its count.
  for (const number of numbers) counts.set(number, (counts.get(number) ?? 0) + 1);
  const most = greatest([...counts.values()]);
  // A highest count of 1 means that nothing repeats. An empty list has a highest count of 0 and no
  // keys, so it gives an empty array as well.
  return most === 1 ? [] : [...counts.keys()].filter((number) => counts.get(number) === most);
}

/**
 * Without a repeated number there is no first item, and MODE({1,2}) becomes #N/A.
 */
export const mode: SummaryFunction = (numbers) => modes(numbers)[0] ?? NA_ERROR;

/** Returns a standardised central moment. */
function moment(numbers: readonly number[], power: number, deviation: number | FormulaError): number {
  const middle = sum(numbers) / numbers.length;
  // Number only satisfies the type here: skewness and kurtosis call this after excluding the
  // inputs for which the deviation is an error or zero.
  return sum(numbers.map((number) => ((number - middle) / Number(deviation)) ** power));
}

function skewness(numbers: readonly number[], isSample: boolean): number | FormulaError {
  const count = numbers.length;
  // The count is tested first, so the squares are only summed for lists of three or more.
  if (count < 3 || sumOfSquaredDeviations(numbers) === 0) return DIV_ERROR;
  if (!isSample) return moment(numbers, 3, populationDeviation(numbers)) / count;
  // Scales the sum by count / ((count - 1) * (count - 2)), the correction for a sample. The
  // population form above divides by the count alone.
  return (moment(numbers, 3, sampleDeviation(numbers)) * count) / (count - 1) / (count - 2);
}

const kurtosis: SummaryFunction = (numbers) => {
  const n = numbers.length;
  // Fewer than four numbers would bring a zero into the divisor below, and equal numbers would
  // make the deviation zero.
  if (n < 4 || sumOfSquaredDeviations(numbers) === 0) return DIV_ERROR;
  const sumOfFourths = moment(numbers, 4, sampleDeviation(numbers));
  return (n * (n + 1) * sumOfFourths - 3 * (n - 1) ** 3) / ((n - 1) * (n - 2) * (n - 3));
};

/**
 * Wraps the geometric and harmonic means, whose logarithms and reciprocals need numbers above
 * zero. One zero is enough for an error, as in GEOMEAN({4,0}).
 */
const positive =
  (summary: SummaryFunction): SummaryFunction =>
  (numbers) =>
    numbers.length && numbers.every((number) => number > 0) ? summary(numbers) : NUM_ERROR;

/** Returns the most frequent number. Single values must be numbers. */
const modeOfLists: ContextualImplementation = (context, ...values: (Scalar | ValueGrid)[]) => {
  for (const value of values) {
    const grid = toGrid(value);
    // The 0 is a placeholder that passes the check for anything larger than one cell. The contents
    // of such grids are left to functionOfNumbers.
    const lone = grid.rows * grid.columns === 1 ? grid.at(0, 0) : 0;
    // An error in a single value is returned as it is; other values that are not numbers give the
    // value error, including TRUE and numeric text.
    if (typeof lone !== "number") return lone instanceof FormulaError ? lone : VALUE_ERROR;
  }
  return functionOfNumbers(mode)(context, ...values);
};

/** Counts matching items of ranges and arrays, and matching direct arguments. */
function count(values: readonly Value[], counts: (value: Scalar, isItem: boolean) => boolean): number {
  let total = 0;
  for (const value of values) {
    // The callback adds to the total as a side effect, and void keeps it from returning that total
    // to walk.
    if (isGrid(value)) value.walk((item) => void (total += item !== null && counts(item, true) ? 1 : 0));
    else total += counts(value as Scalar, false) ? 1 : 0;
  }
  return total;
}

/**
 * Cells with empty text are not counted as filled, so they are blank like null cells. Of five
 * cells with one null and one empty text, three are filled and two are blank.
 */
const countBlank = (cells: ValueGrid) => cells.rows * cells.columns - count([cells], (item) => item !== "");

const isNumber = (value: Scalar) => typeof value === "number";

export const summaryFunctions: FunctionGroup = {
  plain: {
    COUNTA: (...values: Value[]) => count(values, () => true),
    COUNTBLANK: countBlank,
  },
  contextual: {
    AVEDEV: functionOfNumbers((numbers) => {
      // The error has to be handled before the subtraction below, and is replaced by a number
      // error.
      const middle = average(numbers);
      if (middle instanceof FormulaError) return NUM_ERROR;
      return average(numbers.map((number) => Math.abs(number - middle)));
    }),
    AVERAGE: functionOfNumbers(average),
    AVERAGEA: functionOfAllValues(average),
    // The flag separates items, which are tested as they stand, from direct arguments, which
    // toNumber converts. Numeric text therefore counts only when written directly into the call.
    COUNT: (context, ...values: Value[]) =>
      count(values, (value, isItem) => isNumber(isItem ? value : toNumber(value, context))),
    DEVSQ: functionOfNumbers((numbers) => (numbers.length ? sumOfSquaredDeviations(numbers) : NUM_ERROR)),
    GEOMEAN: functionOfNumbers(positive((numbers) => Math.exp(sum(numbers.map(Math.log)) / numbers.length))),
    HARMEAN: functionOfNumbers(positive((numbers) => numbers.length / sum(numbers.map((number) => 1 / number)))),
    KURT: functionOfNumbers(kurtosis),
    MAX: functionOfNumbers(greatest),
    MAXA: functionOfAllValues(greatest),
    MEDIAN: functionOfNumbers(median),
    MIN: functionOfNumbers(smallest),
    MINA: functionOfAllValues(smallest),
    MODE: modeOfLists,
    "MODE.MULT": functionOfNumbers((numbers) => {
      // The array is given as rows, columns and items, so several modes fill one column. No modes
      // at all must become an error instead of an array without rows.
      const all = modes(numbers);
      return all.length ? new ArrayValue(all.length, 1, all) : NA_ERROR;
    }),
    "MODE.SNGL": modeOfLists,
    SKEW: functionOfNumbers((numbers) => skewness(numbers, true)),
    "SKEW.P": functionOfNumbers((numbers) => skewness(numbers, false)),
    STDEV: functionOfNumbers(sampleDeviation),
    "STDEV.P": functionOfNumbers(populationDeviation),
    "STDEV.S": functionOfNumbers(sampleDeviation),
    STDEVA: functionOfAllValues(sampleDeviation),
    STDEVP: functionOfNumbers(populationDeviation),
    STDEVPA: functionOfAllValues(populationDeviation),
    VAR: functionOfNumbers(sampleVariance),
    "VAR.P": functionOfNumbers(populationVariance),
    "VAR.S": functionOfNumbers(sampleVariance),
    VARA: functionOfAllValues(sampleVariance),
    VARP: functionOfNumbers(populationVariance),
    VARPA: functionOfAllValues(populationVariance),
  },
};
