import { type TextOptions, toNumber } from "../values/convert.ts";
import { FormulaError, NA_ERROR, VALUE_ERROR } from "../values/FormulaError.ts";
import { FunctionValue } from "../values/FunctionValue.ts";
import { isGrid, usedSize } from "../values/grids.ts";
import { Reference } from "../values/Reference.ts";
import type { Scalar, Value, ValueGrid } from "../values/Value.ts";
import type { ContextualImplementation, FunctionImplementation } from "./FunctionImplementation.ts";

/** Returns the number that an item of a range or an array counts as, or `undefined` to ignore it. */
type Counting = (item: Scalar) => number | FormulaError | undefined;

/** Most functions use only the numbers of a range. Errors become the result. */
const onlyNumbers: Counting = (item) => (typeof item === "number" || item instanceof FormulaError ? item : undefined);

/** Functions whose names end in "A" count text and FALSE as 0, and TRUE as 1. */
const allValues: Counting = (item) => {
  if (typeof item === "number" || item instanceof FormulaError) return item;
  return item === null ? undefined : item === true ? 1 : 0;
};

/**
 * Visits the numbers in the arguments of a function such as SUM. Returns the first error. Strings and booleans are
 * converted if they are direct arguments, but not in ranges and arrays.
 */
export function visitNumbers(
  context: TextOptions,
  values: readonly Value[],
  visit: (number: number) => void,
  count: Counting = onlyNumbers,
): FormulaError | undefined {
  let error: FormulaError | undefined;
  const take = (number: number | FormulaError | undefined) => {
    if (typeof number === "number") visit(number);
    else error = number;
    return error !== undefined;
  };
  for (const value of values) {
    if (isGrid(value)) value.walk((item) => take(count(item)));
    else take(value instanceof FunctionValue ? VALUE_ERROR : toNumber(value, context));
    if (error) return error;
  }
  return undefined;
}

const bodyOf =
  (count: Counting) =>
  (work: (numbers: number[]) => Value): ContextualImplementation =>
  (context, ...values: Value[]) => {
    const numbers: number[] = [];
    return visitNumbers(context, values, (number) => numbers.push(number), count) ?? work(numbers);
  };

/** Returns the implementation of a function of all numbers in its arguments. */
export const functionOfNumbers = bodyOf(onlyNumbers);

/** Returns the implementation of a function that also counts text and booleans in ranges. */
export const functionOfAllValues = bodyOf(allValues);

/** Returns the numbers of a range or an array in ascending order. Those of a range are sorted once for all formulas. */
export function sortedNumbers(value: Scalar | ValueGrid): readonly number[] | FormulaError {
  if (value instanceof Reference) return value.reader.derived(value, collectSorted);
  return isGrid(value) ? collectSorted(value) : typeof value === "number" ? [value] : VALUE_ERROR;
}

function collectSorted(grid: ValueGrid): readonly number[] | FormulaError {
  const numbers = numbersIn(grid);
  return numbers instanceof FormulaError ? numbers : numbers.sort((a, b) => a - b);
}

/** Returns the numbers of a range or an array in their original order, or its first error. */
export function numbersIn(grid: ValueGrid): number[] | FormulaError {
  const numbers: number[] = [];
  let error: FormulaError | undefined;
  grid.walk((item) => {
    if (typeof item === "number") numbers.push(item);
    else if (item instanceof FormulaError) error = item;
    return error !== undefined;
  });
  return error ?? numbers;
}

export function firstErrorIn(grid: ValueGrid): FormulaError | undefined {
  let error: FormulaError | undefined;
  grid.walk((item) => {
    if (item instanceof FormulaError) error = item;
    return error !== undefined;
  });
  return error;
}

function usedCount(grid: ValueGrid): number {
  const [rows, columns] = usedSize(grid);
  return rows * columns;
}

/**
 * Returns the pairs of numbers from two ranges or arrays. Pairs with another type of value are omitted. The shapes may
 * differ, but not the number of items.
 */
export function numberPairsOf(first: ValueGrid, second: ValueGrid): [number[], number[]] | FormulaError {
  const hasSameSize = first.rows * first.columns === second.rows * second.columns;
  if (!hasSameSize && usedCount(first) !== usedCount(second)) return NA_ERROR;
  const error = firstErrorIn(first) ?? firstErrorIn(second);
  if (error) return error;
  const pairs: [number[], number[]] = [[], []];
  first.walk((item, row, column) => {
    const place = row * first.columns + column;
    const other = second.at(Math.floor(place / second.columns), place % second.columns);
    if (typeof item !== "number" || typeof other !== "number") return;
    pairs[0].push(item);
    pairs[1].push(other);
  });
  return pairs;
}

/** Returns the implementation of a function of such pairs. */
export function functionOfPairs(
  work: (first: readonly number[], second: readonly number[]) => Value,
): FunctionImplementation {
  return (first: ValueGrid, second: ValueGrid) => {
    const pairs = numberPairsOf(first, second);
    return pairs instanceof FormulaError ? pairs : work(...pairs);
  };
}
