/*
 * Answers questions about values, formulas and sheets. The plain functions look at the type of a
 * value and accept errors as ordinary input, so that they can report on them. The contextual ones
 * ask the workbook about formulas and sheet names, using zero-based positions internally and
 * one-based sheet numbers in results.
 */
import { ArrayValue } from "../values/ArrayValue.ts";
import { ERROR_CODES, FormulaError, NA_ERROR } from "../values/FormulaError.ts";
import { isGrid } from "../values/grids.ts";
import { Reference } from "../values/Reference.ts";
import { ReferenceUnion } from "../values/ReferenceUnion.ts";
import type { Scalar, Value, ValueGrid } from "../values/Value.ts";
import type { CallContext, FunctionGroup } from "./FunctionImplementation.ts";

/**
 * Fractions are cut off first, so 2.5 counts as 2 and is even. Negative odd numbers leave -1,
 * which is not 0 either.
 */
const isEven = (number: number) => Math.trunc(number) % 2 === 0;

/** Returns the implementation of a function that uses only the first cell of a range, but every item of an array. */
const ofFirstCell =
  (convert: (value: Scalar) => Scalar) =>
  (value: Scalar | ValueGrid): Value => {
    if (!isGrid(value)) return convert(value);
    // Grids other than arrays are ranges here and give a single value.
    if (!(value instanceof ArrayValue)) return convert(value.at(0, 0));
    return ArrayValue.from(value.rows, value.columns, (row, column) => convert(value.at(row, column)));
  };

function sheetNumber({ cell, workbook }: CallContext, value?: () => Value): Value {
  // The argument arrives as a function, so that a reference can be told apart from a text with a
  // sheet name.
  const sheet = value?.();
  if (sheet === undefined) return cell[0] + 1;
  if (sheet instanceof Reference) return sheet.sheet + 1;
  if (sheet instanceof FormulaError) return sheet;
  const name = String(sheet).toLowerCase();
  // A missing name gives -1 + 1 = 0, which is falsy and becomes #N/A.
  return workbook.sheetNames.findIndex((other) => other.toLowerCase() === name) + 1 || NA_ERROR;
}

export const informationFunctions: FunctionGroup = {
  plain: {
    "ERROR.TYPE": (value: Scalar) => (value instanceof FormulaError ? ERROR_CODES.indexOf(value.code) + 1 : NA_ERROR),
    ISBLANK: (value: Scalar) => value === null,
    // Compares by identity, so #N/A must always be the shared `NA_ERROR` object.
    ISERR: (value: Scalar) => value instanceof FormulaError && value !== NA_ERROR,
    ISERROR: (value: Scalar) => value instanceof FormulaError,
    ISEVEN: isEven,
    ISLOGICAL: (value: Scalar) => typeof value === "boolean",
    ISNA: (value: Scalar) => value === NA_ERROR,
    ISNONTEXT: (value: Scalar) => typeof value !== "string",
    ISNUMBER: (value: Scalar) => typeof value === "number",
    ISODD: (number: number) => !isEven(number),
    ISTEXT: (value: Scalar) => typeof value === "string",
    N: ofFirstCell((value) => (typeof value === "string" ? 0 : value instanceof FormulaError ? value : Number(value))),
    NA: () => NA_ERROR,
    T: ofFirstCell((value) => (typeof value === "string" || value instanceof FormulaError ? value : "")),
  },
  contextual: {
    ISFORMULA: ({ workbook }, { sheet, range, rows, columns }: Reference) => {
      const isFormula = (row: number, column: number) =>
        workbook.formulaAt(sheet, range[0] + row, range[1] + column) !== undefined;
      // A single cell gives a plain boolean instead of an array with one item.
      return rows * columns === 1 ? isFormula(0, 0) : ArrayValue.from(rows, columns, isFormula);
    },
    SHEET: sheetNumber,
    SHEETS: ({ workbook }, cells?: Reference | ReferenceUnion) => {
      if (!cells) return workbook.sheetNames.length;
      // Areas on the same sheet count once.
      return cells instanceof ReferenceUnion ? new Set(cells.areas.map(({ sheet }) => sheet)).size : 1;
    },
  },
};
