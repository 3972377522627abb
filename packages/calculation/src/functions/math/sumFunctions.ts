/*
 * Adds, multiplies and combines the numbers in function arguments. Many implementations come from
 * small factories that take just the arithmetic, while visitNumbers or functionOfPairs decides
 * which items count and passes on the first error in place of a result. A sum over a range takes
 * another path if the range can be split: each block is summed on its own, and that part is
 * cached. Products of arrays and power series read their grids cell by cell, with their own rules
 * for text and empty cells.
 */
import { DIV_ERROR, FormulaError, NUM_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import { haveSameColumns, haveSameRows, toGrid } from "../../values/grids.ts";
import { Reference } from "../../values/Reference.ts";
import { raiseToPower as powerOf } from "../../values/raiseToPower.ts";
import { cachedForBlock, splitIntoBlocks } from "../../values/splitIntoBlocks.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { ContextualImplementation, FunctionGroup } from "../FunctionImplementation.ts";
import { firstErrorIn, functionOfNumbers, functionOfPairs, visitNumbers } from "../numberArguments.ts";
import { countCombinations } from "./countCombinations.ts";

/** Returns the implementation of a function that adds up a value for each number, without creating an array. */
const adding =
  (itemOf: (number: number) => number): ContextualImplementation =>
  (context, ...values: Value[]) => {
    let sum = 0;
    // visitNumbers returns undefined on success, so the sum is read only after all arguments were
    // visited.
    return visitNumbers(context, values, (number) => void (sum += itemOf(number))) ?? sum;
  };

function sumOf(cells: Reference): number | FormulaError {
  let sum = 0;
  let error: FormulaError | undefined;
  cells.walk((item) => {
    if (typeof item === "number") sum += item;
    else if (item instanceof FormulaError) error = item;
    // Returning true ends the walk, so the first error is the one that is reported.
    return error !== undefined;
  });
  return error ?? sum;
}

const addUp: ContextualImplementation = (context, ...values: Value[]) => {
  let sum = 0;
  for (const value of values) {
    // Without blocks, as for all values that aren't references, the numbers are visited one by
    // one.
    const blocks = value instanceof Reference ? splitIntoBlocks(value) : undefined;
    if (!blocks) {
      const error = visitNumbers(context, [value], (number) => void (sum += number));
      if (error) return error;
    }
    for (const block of blocks ?? []) {
      // The part is cached for the block, so sumOf must depend on nothing but its cells.
      const part = cachedForBlock(block, sumOf);
      if (part instanceof FormulaError) return part;
      sum += part;
    }
  }
  return sum;
};

/**
 * Having no pairs at all is an error here, not a sum of 0.
 */
const addingPairs = (itemOf: (x: number, y: number) => number) =>
  functionOfPairs((xs, ys) => (xs.length === 0 ? DIV_ERROR : xs.reduce((sum, x, at) => sum + itemOf(x, ys[at]!), 0)));

/**
 * Multiplies the corresponding items of arrays and adds up the products. Items that aren't numbers count as zero, but a
 * single string is an error.
 */
function sumOfProducts(first: ValueGrid, ...others: ValueGrid[]): Value {
  const { rows, columns } = first;
  // All grids need the shape of the first, because the walk below reads them at its rows and
  // columns.
  if (others.some((grid) => !haveSameRows(first, grid) || !haveSameColumns(first, grid))) return VALUE_ERROR;
  for (const grid of [first, ...others]) {
    const error = firstErrorIn(grid);
    if (error) return error;
    if (rows * columns === 1 && typeof grid.at(0, 0) === "string") return VALUE_ERROR;
  }
  let sum = 0;
  first.walk((item, row, column) => {
    let product = typeof item === "number" ? item : 0;
    for (const grid of others) {
      // A product of 0 stays 0, so the remaining factors needn't be read. No error is missed, as
      // all grids were searched before.
      if (product === 0) return;
      const factor = grid.at(row, column);
      product *= typeof factor === "number" ? factor : 0;
    }
    sum += product;
  });
  return sum;
}

/**
 * Returns the implementation of a function of integers that must not be negative. Decimals are truncated. Text in a
 * range is an error.
 */
const ofWholeNumbers =
  (work: (numbers: number[]) => Value): ContextualImplementation =>
  (context, ...values: Value[]) => {
    const numbers: number[] = [];
    // Text that is a direct argument is still converted by visitNumbers. Empty cells become
    // undefined and are ignored.
    const error = visitNumbers(
      context,
      values,
      (number) => numbers.push(Math.trunc(number)),
      (item) => (typeof item === "string" || typeof item === "boolean" ? VALUE_ERROR : (item ?? undefined)),
    );
    // The negated comparison also rejects NaN. From 2 ** 53 on, a number can't represent every
    // integer, so remainders would lose their meaning.
    return error ?? (numbers.some((number) => !(number >= 0 && number < 2 ** 53)) ? NUM_ERROR : work(numbers));
  };

function greatestCommonDivisor(first: number, second: number): number {
  let [a, b] = [first, second];
  // For 12 and 18 the pairs are 18 and 12, 12 and 6, then 6 and 0, which gives 6. If one number is
  // 0, the result is the other.
  while (b !== 0) [a, b] = [b, a % b];
  return a;
}

export const sumFunctions: FunctionGroup = {
  plain: {
    SERIESSUM: (x: number, from: number, step: number, coefficients: Scalar | ValueGrid) => {
      let sum = 0;
      let power = from;
      const grid = toGrid(coefficients);
      for (let row = 0; row < grid.rows; row++) {
        // The power grows with each cell, even an empty one. With x = 2, from = 1, step = 2 and
        // the coefficients 3, empty and 5, the sum is 3 * 2 + 0 * 8 + 5 * 32 = 166.
        for (let column = 0; column < grid.columns; column++, power += step) {
          const coefficient = grid.at(row, column);
          if (coefficient instanceof FormulaError) return coefficient;
          if (typeof coefficient !== "number" && coefficient !== null) return VALUE_ERROR;
          const term = powerOf(x, power);
          if (term instanceof FormulaError) return term;
          sum += (coefficient ?? 0) * term;
        }
      }
      return sum;
    },
    SUMPRODUCT: sumOfProducts,
    SUMX2MY2: addingPairs((x, y) => x * x - y * y),
    SUMX2PY2: addingPairs((x, y) => x * x + y * y),
    SUMXMY2: addingPairs((x, y) => (x - y) ** 2),
  },
  contextual: {
    GCD: ofWholeNumbers((numbers) => numbers.reduce(greatestCommonDivisor, 0)),
    LCM: ofWholeNumbers((numbers) =>
      numbers.reduce((multiple, number) => {
        // Dividing first keeps the intermediate value small: 4 and 6 give 4 / 2 * 6 = 12. Once the
        // multiple is 0, it stays 0.
        return number === 0 ? 0 : (multiple / greatestCommonDivisor(multiple, number)) * number;
      }, 1),
    ),
    MULTINOMIAL: ofWholeNumbers((numbers) => {
      let sum = 0;
      // The sum includes the current number before the combinations are counted: 2, 3 and 4 give 1
      // * 10 * 126 = 1260.
      return numbers.reduce((ways, number) => ways * countCombinations((sum += number), number), 1);
    }),
    PRODUCT: functionOfNumbers((numbers) =>
      numbers.length === 0 ? 0 : numbers.reduce((product, number) => product * number),
    ),
    SUM: addUp,
    SUMSQ: adding((number) => number * number),
  },
};
