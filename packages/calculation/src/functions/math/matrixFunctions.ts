/*
 * Calculates determinants, inverses, products and unit matrices. Grids are first copied into rows
 * of floating-point numbers, which the elimination may then overwrite freely, and results are
 * turned back into array values. Determinant and inverse share one solver and differ only in the
 * right-hand side they pass.
 */
import { ArrayValue } from "../../values/ArrayValue.ts";
import { FormulaError, NUM_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import type { Value, ValueGrid } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

/** A matrix as rows of numbers. */
export type Matrix = Float64Array[];

/** Larger matrices would take minutes, or too much memory. */
const MAX_ITEMS = 10_000_000;

/** Returns the numbers of a range or an array. Strings, booleans and empty cells are errors. */
export function matrixOf(grid: ValueGrid): Matrix | FormulaError {
  // Checked before the rows are allocated.
  if (grid.rows * grid.columns > MAX_ITEMS) return VALUE_ERROR;
  const matrix = Array.from({ length: grid.rows }, () => new Float64Array(grid.columns));
  let count = 0;
  let error: FormulaError | undefined;
  grid.walk((item, row, column) => {
    if (typeof item === "number") matrix[row]![column] = item;
    else error = item instanceof FormulaError ? item : VALUE_ERROR;
    count++;
    return error !== undefined;
  });
  // A count below the size of the grid means that the walk passed over empty cells. They would
  // otherwise stay 0 in the matrix unnoticed.
  return error ?? (count < grid.rows * grid.columns ? VALUE_ERROR : matrix);
}

/**
 * Needs at least one row, because the width is taken from the first one.
 */
export function arrayOfMatrix(matrix: Matrix): ArrayValue {
  return new ArrayValue(
    matrix.length,
    matrix[0]!.length,
    matrix.flatMap((row) => [...row]),
  );
}

/**
 * Solves a system of linear equations for each column of `wanted`, which is overwritten with the solution. Returns the
 * determinant; 0 means that there is no solution.
 */
function solve(matrix: Matrix, wanted: Matrix): number {
  let determinant = 1;
  for (let at = 0; at < matrix.length; at++) {
    // The entry with the greatest magnitude becomes the pivot, which limits rounding errors and
    // avoids a zero as long as the column has another number.
    let best = at;
    for (let row = at + 1; row < matrix.length; row++) {
      if (Math.abs(matrix[row]![at]!) > Math.abs(matrix[best]![at]!)) best = row;
    }
    if (best !== at) {
      [matrix[at], matrix[best]] = [matrix[best]!, matrix[at]!];
      [wanted[at], wanted[best]] = [wanted[best]!, wanted[at]!];
      // Each swap of two rows flips the sign of the determinant.
      determinant = -determinant;
    }
    const pivot = matrix[at]![at]!;
    determinant *= pivot;
    if (pivot === 0) return 0;
    for (let row = at + 1; row < matrix.length; row++) {
      const factor = matrix[row]![at]! / pivot;
      if (factor === 0) continue;
      // Columns before `at` are already zero in both rows, so they are left out.
      subtractRow(matrix[row]!, matrix[at]!, factor, at);
      subtractRow(wanted[row]!, wanted[at]!, factor);
    }
  }
  // Goes from the last row up, because each solved row is needed to clear its column in the rows
  // above. Only `wanted` changes here.
  for (let at = matrix.length - 1; at >= 0; at--) {
    wanted[at] = wanted[at]!.map((item) => item / matrix[at]![at]!);
    for (let row = 0; row < at; row++) subtractRow(wanted[row]!, wanted[at]!, matrix[row]![at]!);
  }
  return determinant;
}

function subtractRow(row: Float64Array, other: Float64Array, factor: number, from = 0): void {
  for (let column = from; column < row.length; column++) row[column]! -= factor * other[column]!;
}

const unit = (size: number): Matrix =>
  Array.from({ length: size }, (_, row) => new Float64Array(size).fill(1, row, row + 1));

const ofSquare = (work: (matrix: Matrix) => Value) => (grid: ValueGrid) => {
  const matrix = matrixOf(grid);
  if (matrix instanceof FormulaError) return matrix;
  return matrix.length === matrix[0]!.length ? work(matrix) : VALUE_ERROR;
};

export const matrixFunctions: FunctionGroup = {
  plain: {
    MDETERM: ofSquare((matrix) =>
      solve(
        matrix,
        matrix.map(() => new Float64Array(0)),
      ),
    ),
    MINVERSE: ofSquare((matrix) => {
      const inverse = unit(matrix.length);
      return solve(matrix, inverse) === 0 ? NUM_ERROR : arrayOfMatrix(inverse);
    }),
    MMULT: (first: ValueGrid, second: ValueGrid) => {
      const [left, right] = [matrixOf(first), matrixOf(second)];
      if (left instanceof FormulaError) return left;
      if (right instanceof FormulaError) return right;
      const columns = right[0]!.length;
      // The size of the product is checked too, since small factors can have a huge one: 5,000
      // rows by 5,000 columns from two vectors.
      if (left[0]!.length !== right.length || left.length * columns > MAX_ITEMS) return VALUE_ERROR;
      return arrayOfMatrix(
        left.map((row) => {
          const product = new Float64Array(columns);
          // Subtracting with a negative factor adds the row. The first row of {1,3;7,2} times
          // {2,0;0,2} is 1 * {2,0} + 3 * {0,2} = {2,6}.
          right.forEach((other, at) => subtractRow(product, other, -row[at]!));
          return product;
        }),
      );
    },
    MUNIT: (size: number) => {
      const count = Math.trunc(size);
      return count >= 1 && count * count <= MAX_ITEMS ? arrayOfMatrix(unit(count)) : VALUE_ERROR;
    },
  },
};
