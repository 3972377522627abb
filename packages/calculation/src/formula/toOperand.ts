import { ArrayValue } from "../values/ArrayValue.ts";
import { CALC_ERROR, FormulaError, NA_ERROR, VALUE_ERROR } from "../values/FormulaError.ts";
import { FunctionValue } from "../values/FunctionValue.ts";
import { isGrid, usedSize } from "../values/grids.ts";
import { Reference } from "../values/Reference.ts";
import { ReferenceUnion } from "../values/ReferenceUnion.ts";
import type { Scalar, Value, ValueGrid } from "../values/Value.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";

/** Converts a value for an operator, which needs a plain value or an array that it can process item by item. */
export function toOperand(value: Value, scope: EvaluationScope, isArray: boolean): Scalar | ValueGrid {
  if (typeof value !== "object" || value === null || value instanceof FormulaError) return value;
  if (value instanceof FunctionValue) return CALC_ERROR;
  if (value instanceof ReferenceUnion)
    return value.areas.length === 1 ? toOperand(value.areas[0]!, scope, isArray) : VALUE_ERROR;
  if (value.rows === 1 && value.columns === 1) return value.at(0, 0);
  return value instanceof Reference && !isArray ? intersectWithCell(value, scope) : value;
}

/** Returns the cell of a single row or column that is in the formula's own column or row. */
export function intersectWithCell(cells: Reference, scope: EvaluationScope): Scalar {
  const [top, left, bottom, right] = cells.range;
  if (left === right && scope.row >= top && scope.row <= bottom) return cells.at(scope.row - top, 0);
  if (top === bottom && scope.column >= left && scope.column <= right) return cells.at(0, scope.column - left);
  return top === bottom && left === right ? cells.at(0, 0) : VALUE_ERROR;
}

/** Returns the size of the result when several arrays are processed together. */
export function commonArraySize(values: readonly unknown[]): [rows: number, columns: number] {
  let [rows, columns] = [1, 1];
  for (const value of values) {
    if (!isGrid(value as Value)) continue;
    const size = usedSize(value as ValueGrid);
    rows = Math.max(rows, size[0]);
    columns = Math.max(columns, size[1]);
  }
  return [rows, columns];
}

/** Returns the item of an array at a position of a larger one. A single row or column is repeated. */
export function itemInLargerArray(value: Scalar | ValueGrid, row: number, column: number): Scalar {
  if (!isGrid(value)) return value;
  const r = value.rows === 1 ? 0 : row;
  const c = value.columns === 1 ? 0 : column;
  return r < value.rows && c < value.columns ? value.at(r, c) : NA_ERROR;
}

/** Calls `work` for each item of several arrays that are processed together. */
export function mapArrays(
  values: readonly (Scalar | ValueGrid)[],
  work: (items: Scalar[], row: number, column: number) => Value,
): ArrayValue {
  const [rows, columns] = commonArraySize(values);
  return ArrayValue.from(rows, columns, (row, column) => {
    const value = work(
      values.map((item) => itemInLargerArray(item, row, column)),
      row,
      column,
    );
    if (value instanceof FunctionValue) return CALC_ERROR;
    return isGrid(value) ? value.at(0, 0) : value;
  });
}
