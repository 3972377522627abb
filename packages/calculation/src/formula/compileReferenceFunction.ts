/*
 * Compiles calls of the functions that examine or return references into closures. A table gives
 * each function its argument limits and its work; the compile function looks the name up once, and
 * the closure evaluates the arguments and hands them to that work each time it runs. The first
 * argument normally stays a reference, while the others become plain values. When one of those
 * values is an array, the work runs for each item and the references are gathered in a
 * ReferenceArray.
 */
import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { toBoolean, toNumber, toText } from "../values/convert.ts";
import { FormulaError, REF_ERROR, VALUE_ERROR } from "../values/FormulaError.ts";
import { FunctionValue } from "../values/FunctionValue.ts";
import { isGrid } from "../values/grids.ts";
import { Reference } from "../values/Reference.ts";
import { ReferenceArray } from "../values/ReferenceArray.ts";
import { ReferenceUnion } from "../values/ReferenceUnion.ts";
import type { Scalar, Value, ValueGrid } from "../values/Value.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { CompiledExpression, FormulaCompiler } from "./FormulaCompiler.ts";
import type { CallNode } from "./FormulaNode.ts";
import { commonArraySize, intersectWithCell, itemInLargerArray, toOperand } from "./toOperand.ts";

interface ReferenceForm {
  readonly min: number;
  readonly max: number;
  /** Whether the function returns a reference for each item of an array argument. */
  readonly findsEach?: true;
  /** Gets the first argument unchanged, and a plain value for each of the others. */
  readonly work: (scope: EvaluationScope, first: Value, ...others: (Scalar | undefined)[]) => Value;
}

/** The functions that examine or return references. */
const forms: Readonly<Record<string, ReferenceForm>> = {
  ISREF: { min: 1, max: 1, work: (_scope, value) => isReference(value) },
  TYPE: {
    min: 1,
    max: 1,
    // Reads a reference as an array formula would, so a range stays a grid and TYPE(A1:B2) is 64
    // whatever cell the formula is in.
    work: (scope, value) => typeNumber(value instanceof Reference ? toOperand(value, scope, true) : value),
  },
  SINGLE: {
    min: 1,
    max: 1,
    work: (scope, value) => {
      if (value instanceof Reference) return intersectWithCell(value, scope);
      return isGrid(value) ? value.at(0, 0) : value;
    },
  },
  ANCHORARRAY: {
    min: 1,
    max: 1,
    work: ({ workbook }, value) => {
      if (!(value instanceof Reference)) return REF_ERROR;
      // Calculates the formula of the first cell, which determines the size of its array.
      value.at(0, 0);
      // Only the top left cell of the reference is looked up, so the rest of a larger range makes
      // no difference.
      const range = workbook.spillRange(value.sheet, value.range[0], value.range[1]);
      return range ? followed(value.sheet, range, workbook) : REF_ERROR;
    },
  },
  OFFSET: {
    min: 3,
    max: 5,
    findsEach: true,
    work: (scope, base, ...numbers) => {
      if (base instanceof FormulaError) return base;
      if (!(base instanceof Reference)) return VALUE_ERROR;
      // A missing or empty height or width keeps the size of the base. Turning it into 0 instead
      // would end in the #REF! below.
      const [rows, columns, height = base.rows, width = base.columns] = numbers.map((value) =>
        value === undefined || value === null ? undefined : toNumber(value, scope),
      );
      // The first error in argument order wins.
      for (const number of [rows, columns, height, width]) if (number instanceof FormulaError) return number;
      // Fractions are cut towards zero, so -1.5 moves up by one row.
      const top = base.range[0] + Math.trunc(Number(rows ?? 0));
      const left = base.range[1] + Math.trunc(Number(columns ?? 0));
      const [tall, wide] = [Math.trunc(Number(height)), Math.trunc(Number(width))];
      if (tall === 0 || wide === 0) return REF_ERROR;
      // A negative size extends upwards or to the left.
      const [bottom, right] = [top + tall - Math.sign(tall), left + wide - Math.sign(wide)];
      // OFFSET(B2,0,0,-2,-2) has top 1 and tall -2, so bottom is 1 - 2 + 1 = 0. Sorting the
      // corners then gives rows 0 to 1, and likewise columns 0 to 1, which is A1:B2.
      const range = [
        Math.min(top, bottom),
        Math.min(left, right),
        Math.max(top, bottom),
        Math.max(left, right),
      ] as const;
      if (range[0] < 0 || range[1] < 0 || range[2] >= MAX_ROWS || range[3] >= MAX_COLUMNS) return REF_ERROR;
      return followed(base.sheet, range, scope.workbook);
    },
  },
  INDIRECT: {
    min: 1,
    max: 2,
    findsEach: true,
    work: (scope, value, isA1 = true) => {
      const text = toText(value as Scalar, scope);
      if (text instanceof FormulaError) return text;
      // An empty second argument means false, but one that is left out means true.
      const notation = isA1 === null ? false : toBoolean(isA1);
      if (notation instanceof FormulaError) return notation;
      const cells = scope.workbook.resolve(text, notation);
      if (!cells) return REF_ERROR;
      scope.workbook.follow(cells);
      return cells;
    },
  },
};

/**
 * The formula's text doesn't say which cells these are, so the workbook learns of them here,
 * before anything reads the reference.
 */
function followed(
  sheet: number,
  range: readonly [number, number, number, number],
  workbook: EvaluationScope["workbook"],
): Reference {
  const cells = new Reference(workbook.reader, sheet, range);
  workbook.follow(cells);
  return cells;
}

function isReference(value: Value): boolean {
  return value instanceof Reference || value instanceof ReferenceUnion;
}

/**
 * Numbers and empty values both fall through to 1.
 */
function typeNumber(value: Value): number {
  if (value instanceof FunctionValue) return 128;
  if (isGrid(value)) return 64;
  if (value instanceof FormulaError) return 16;
  return typeof value === "string" ? 2 : typeof value === "boolean" ? 4 : 1;
}

/** Returns `undefined` for all other functions. */
export function compileReferenceFunction(
  { name, values }: CallNode,
  compiler: FormulaCompiler,
): CompiledExpression | undefined {
  // Ignores properties that the table inherits from Object.prototype.
  const form = Object.hasOwn(forms, name) ? forms[name]! : undefined;
  if (!form) return undefined;
  // The caller takes `undefined` for "another function", so a wrong number of arguments must still
  // compile, to an error.
  if (values.length < form.min || values.length > form.max) return () => VALUE_ERROR;
  // INDIRECT needs the text inside a cell, as in INDIRECT(A1). The other functions need the
  // reference itself.
  const takesCells = name !== "INDIRECT";
  const first: CompiledExpression = takesCells ? compiler.expression(values[0]) : compiler.operand(values[0]);
  const others = values.slice(1).map((value) => compiler.operand(value));
  return (scope) => {
    const base = first(scope);
    const given = others.map((operand) => operand(scope));
    // A base range such as A1:B2 is left out here, because it is one argument and not a list of
    // items to work through.
    const items = takesCells ? given : [base as Scalar | ValueGrid, ...given];
    if (!items.some(isGrid)) return form.work(scope, base, ...(given as Scalar[]));
    const workAt = (row: number, column: number) => {
      const own = items.map((value) => itemInLargerArray(value, row, column));
      return takesCells ? form.work(scope, base, ...own) : form.work(scope, ...(own as [Scalar]));
    };
    if (!form.findsEach) return workAt(0, 0);
    // OFFSET(A1,{0,1},1) has one row and two columns of items, and finds B1 and B2.
    const [rows, columns] = commonArraySize(items);
    // Runs row by row: with three columns, index 5 is row 1, column 2.
    const found = Array.from(
      { length: rows * columns },
      (_, at) => workAt(Math.floor(at / columns), at % columns) as Reference | FormulaError,
    );
    return new ReferenceArray(rows, columns, found);
  };
}
