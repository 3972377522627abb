/*
 * Answers questions about the order of numbers: percentiles, ranks, the k-th number, counts per
 * bin and a trimmed average. The functions work on an ascending array from sortedNumbers, so
 * positions are found by halving or by index instead of a full search. ofSorted supplies this
 * array and turns errors into the result before any calculation starts. Positions count from 0
 * inside, while k and ranks count from 1.
 */
import { ArrayValue } from "../../values/ArrayValue.ts";
import { toNumber } from "../../values/convert.ts";
import { FormulaError, NA_ERROR, NUM_ERROR } from "../../values/FormulaError.ts";
import { ceilExactly, floorExactly } from "../../values/fifteenDigits.ts";
import { isGrid } from "../../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { ContextualImplementation, FunctionGroup } from "../FunctionImplementation.ts";
import { numbersIn, sortedNumbers } from "../numberArguments.ts";
import { average } from "./summaryFunctions.ts";

type Sorted = readonly number[];

/** Returns the number at a position counted from 0, which is interpolated if it isn't an integer. */
function between(sorted: Sorted, place: number): number | FormulaError {
  const below = floorExactly(place);
  // The upper neighbour is limited to the last number, so that the greatest one can be asked for.
  // An empty array finds undefined, which becomes an error.
  const [lower, upper] = [sorted[below], sorted[Math.min(below + 1, sorted.length - 1)]];
  if (lower === undefined || upper === undefined) return NUM_ERROR;
  // For 10, 20, 40 and a share of 0.75, the place is 1.5 and the result 20 + 0.5 * 20 = 30. If
  // floorExactly returns a position above place, the number there is used unchanged.
  return place > below ? lower + (place - below) * (upper - lower) : lower;
}

/** A share of 0 returns the smallest number, and 1 the greatest. */
export const percentile = (sorted: Sorted, share: number) => between(sorted, share * (sorted.length - 1));

/** Returns the exclusive percentile, for shares between 1/(n+1) and n/(n+1). */
export function exclusivePercentile(sorted: Sorted, share: number): number | FormulaError {
  const place = share * (sorted.length + 1) - 1;
  // Without this check, between would return the greatest number for a place just beyond the end.
  return place > sorted.length - 1 ? NUM_ERROR : between(sorted, place);
}

export const quartile = (sorted: Sorted, quart: number) => percentile(sorted, Math.trunc(quart) / 4);

export function exclusiveQuartile(sorted: Sorted, quart: number): number | FormulaError {
  return quart < 1 || quart >= 4 ? NUM_ERROR : exclusivePercentile(sorted, Math.trunc(quart) / 4);
}

/**
 * Decimals of k are rounded up. An index outside the array finds undefined, and so gives the
 * error.
 */
export const smallestOf = (sorted: Sorted, k: number) => sorted[ceilExactly(k) - 1] ?? NUM_ERROR;
/**
 * Zero and negative k must be excluded first, as at() would then count from the smallest number.
 */
export const largestOf = (sorted: Sorted, k: number) => (k > 0 ? (sorted.at(-ceilExactly(k)) ?? NUM_ERROR) : NUM_ERROR);

/** Returns how many numbers are smaller than `number`. */
function countBelow(sorted: Sorted, number: number): number {
  // All numbers before from are smaller, and none starting at to is. With duplicates, the result
  // is therefore the position of the first.
  let [from, to] = [0, sorted.length];
  while (from < to) {
    const middle = (from + to) >> 1;
    if (sorted[middle]! < number) from = middle + 1;
    else to = middle;
  }
  return from;
}

/** Returns the percentage rank of `x`: inclusive if `added` is 0, and exclusive if it is 1. */
function rankShare(sorted: Sorted, x: number, digits: number, added: 0 | 1): Value {
  const places = Math.trunc(digits);
  if (sorted.length === 0 || places < 1) return NUM_ERROR;
  if (x < sorted[0]! || x > sorted.at(-1)!) return NA_ERROR;
  // The division below would be 0 / 0 for a single number.
  if (sorted.length === 1 && !added) return 1;
  const below = countBelow(sorted, x);
  const [lower, upper] = [sorted[below - 1]!, sorted[below]!];
  // For 30 in 10, 20, 40 the place is 1 + 10 / 20 = 1.5. That gives 1.5 / 2 = 0.75 inclusive, and
  // 2.5 / 4 = 0.625 exclusive.
  const place = upper === x ? below : below - 1 + (x - lower) / (upper - lower);
  const power = 10 ** places;
  return floorExactly(((place + added) / (sorted.length - 1 + 2 * added)) * power) / power;
}

function rank(sorted: Sorted, number: number, isAscending: boolean, isAverage: boolean): Value {
  const below = countBelow(sorted, number);
  // Beyond the end this finds undefined, so a number greater than all others is reported as
  // missing too.
  if (sorted[below] !== number) return NA_ERROR;
  let equal = 1;
  while (sorted[below + equal] === number) equal++;
  // In 10, 20, 20, 40 the number 20 has rank 2 in both directions, and rank 2.5 as an average.
  const first = isAscending ? below + 1 : sorted.length - below - equal + 1;
  return isAverage ? first + (equal - 1) / 2 : first;
}

const ofSorted =
  (work: (sorted: Sorted, ...others: any[]) => Value): ContextualImplementation =>
  (context, values: Scalar | ValueGrid, ...others) => {
    // The array of a range is shared between formulas, so work must not change it.
    const sorted = sortedNumbers(isGrid(values) ? values : toNumber(values, context));
    return sorted instanceof FormulaError ? sorted : work(sorted, ...others);
  };

const rankWith =
  (isAverage: boolean): ContextualImplementation =>
  (context, number: number, cells: ValueGrid, order = 0) =>
    ofSorted((sorted) => rank(sorted, number, order !== 0, isAverage))(context, cells);

function frequency(data: ValueGrid, bins: ValueGrid): Value {
  const sorted = sortedNumbers(data);
  if (sorted instanceof FormulaError) return sorted;
  const limits = numbersIn(bins);
  if (limits instanceof FormulaError) return limits;
  // The additional count is for numbers above the greatest limit.
  const counts = new Array<number>(limits.length + 1).fill(0);
  let before = 0;
  // Limits are handled in ascending order, but each count goes to the original place of its limit.
  // Of equal limits, the first gets the count and the others 0.
  const inOrder = limits.map((limit, at) => [limit, at] as const).sort((a, b) => a[0] - b[0] || a[1] - b[1]);
  for (const [limit, at] of inOrder) {
    let upTo = countBelow(sorted, limit);
    while (sorted[upTo] === limit) upTo++;
    // The data 1, 2, 3, 5 with the limits 3 and 1 gives the counts 2 and 1, and 1 for the rest.
    counts[at] = upTo - before;
    before = upTo;
  }
  counts[limits.length] = sorted.length - before;
  return new ArrayValue(counts.length, 1, counts);
}

export const rankFunctions: FunctionGroup = {
  plain: {
    FREQUENCY: frequency,
  },
  contextual: {
    LARGE: ofSorted(largestOf),
    PERCENTILE: ofSorted(percentile),
    "PERCENTILE.EXC": ofSorted(exclusivePercentile),
    "PERCENTILE.INC": ofSorted(percentile),
    PERCENTRANK: ofSorted((sorted, x, digits = 3) => rankShare(sorted, x, digits, 0)),
    "PERCENTRANK.EXC": ofSorted((sorted, x, digits = 3) => rankShare(sorted, x, digits, 1)),
    "PERCENTRANK.INC": ofSorted((sorted, x, digits = 3) => rankShare(sorted, x, digits, 0)),
    QUARTILE: ofSorted(quartile),
    "QUARTILE.EXC": ofSorted(exclusiveQuartile),
    "QUARTILE.INC": ofSorted(quartile),
    RANK: rankWith(false),
    "RANK.AVG": rankWith(true),
    "RANK.EQ": rankWith(false),
    SMALL: ofSorted(smallestOf),
    TRIMMEAN: ofSorted((sorted, share) => {
      if (share < 0 || share >= 1 || sorted.length === 0) return NUM_ERROR;
      // Half of the share is cut off at each end: for 10 numbers and 0.3, 1.5 is rounded down to
      // 1, so 8 numbers remain.
      const cut = floorExactly((sorted.length * share) / 2);
      return average(sorted.slice(cut, sorted.length - cut));
    }),
  },
};
