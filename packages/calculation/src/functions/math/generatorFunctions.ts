/*
 * Builds arrays of sequential or random numbers and single random numbers. Arrays go through one
 * helper that checks the size before anything is allocated, and random numbers come from the call
 * context.
 */
import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { ArrayValue } from "../../values/ArrayValue.ts";
import { CALC_ERROR, NUM_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import type { Scalar, Value } from "../../values/Value.ts";
import type { CallContext, FunctionGroup } from "../FunctionImplementation.ts";

/** Larger arrays would exceed the memory. */
const MAX_ITEMS = 10_000_000;

function fill(rows: number, columns: number, itemAt: (row: number, column: number) => Scalar): Value {
  const [height, width] = [Math.trunc(rows), Math.trunc(columns)];
  // Each kind of bad size has its own error, and sizes below 1 such as 0.5 count as zero after
  // truncation.
  if (height < 0 || width < 0) return VALUE_ERROR;
  if (height === 0 || width === 0) return CALC_ERROR;
  if (height > MAX_ROWS || width > MAX_COLUMNS || height * width > MAX_ITEMS) return NUM_ERROR;
  return ArrayValue.from(height, width, itemAt);
}

/**
 * Both ends are included: from 1 to 6, a random number below 1 is multiplied by 6 and floored to 0
 * to 5, then shifted by 1.
 */
const wholeBetween = (context: CallContext, bottom: number, top: number) =>
  bottom + Math.floor(context.random() * (top - bottom + 1));

/** Functions that generate arrays and random numbers. */
export const generatorFunctions: FunctionGroup = {
  plain: {
    // Counts row by row. `columns` is truncated as in `fill`, so that rows join up: in
    // `SEQUENCE(2,3,5,5)` the second row starts with 5 + 3 * 5 = 20.
    SEQUENCE: (rows: number, columns = 1, start = 1, step = 1) =>
      fill(rows, columns, (row, column) => start + (row * Math.trunc(columns) + column) * step),
  },
  contextual: {
    RAND: (context) => context.random(),
    RANDARRAY: (context, rows = 1, columns = 1, min = 0, max = 1, isWhole = false) => {
      if (min > max || (isWhole && !(Number.isInteger(min) && Number.isInteger(max)))) return VALUE_ERROR;
      return fill(rows, columns, () =>
        isWhole ? wholeBetween(context, min, max) : min + context.random() * (max - min),
      );
    },
    RANDBETWEEN: (context, bottom: number, top: number) =>
      bottom > top ? NUM_ERROR : wholeBetween(context, Math.ceil(bottom), Math.floor(top)),
  },
};
