/*
 * Implements the binary operators on single values, as a table from operator to function.
 * Arithmetic and "&" convert both sides first, whereas comparisons take the values as they are.
 * Errors are returned, not thrown, and the left one wins.
 */
import { compareValues } from "../values/compareValues.ts";
import { toNumber, toText } from "../values/convert.ts";
import { DIV_ERROR, FormulaError, NUM_ERROR } from "../values/FormulaError.ts";
import { subtractExactly } from "../values/fifteenDigits.ts";
import { raiseToPower } from "../values/raiseToPower.ts";
import type { Scalar } from "../values/Value.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { BinaryOperator } from "./FormulaNode.ts";

export type OperatorFunction = (left: Scalar, right: Scalar, scope: EvaluationScope) => Scalar;

/**
 * The left side is converted and checked first, so 1/0+#N/A stays #DIV/0!. An error from the
 * calculation passes through, and a result that isn't finite, as in 1E308*10, becomes #NUM!.
 */
function arithmetic(calculate: (left: number, right: number) => number | FormulaError): OperatorFunction {
  return (left, right, scope) => {
    const a = toNumber(left, scope);
    if (a instanceof FormulaError) return a;
    const b = toNumber(right, scope);
    if (b instanceof FormulaError) return b;
    const result = calculate(a, b);
    return typeof result === "number" && !Number.isFinite(result) ? NUM_ERROR : result;
  };
}

/**
 * `compareValues` gives a negative number, zero or a positive one, and each operator only tests
 * that sign.
 */
function comparison(isTrue: (order: number) => boolean): OperatorFunction {
  return (left, right) => {
    if (left instanceof FormulaError) return left;
    return right instanceof FormulaError ? right : isTrue(compareValues(left, right));
  };
}

/** Returns 0 if two numbers cancel out except for their last digits, as in 0.1 + 0.2 - 0.3. */
export function add(a: number, b: number): number {
  const sum = a + b;
  // 0.1 + 0.2 - 0.3 leaves about 5.6E-17, far below the limit of 3E-15 for a = 0.3, so the exact
  // subtraction decides. It subtracts, hence the changed sign of b.
  return Math.abs(sum) < Math.abs(a) * 1e-14 ? subtractExactly(a, -b) : sum;
}

export const subtract = (a: number, b: number): number => add(a, -b);

export const operators: Readonly<Record<BinaryOperator, OperatorFunction>> = {
  "+": arithmetic(add),
  "-": arithmetic(subtract),
  "*": arithmetic((a, b) => a * b),
  "/": arithmetic((a, b) => (b === 0 ? DIV_ERROR : a / b)),
  "^": arithmetic(raiseToPower),
  "&": (left, right, scope) => {
    const a = toText(left, scope);
    if (a instanceof FormulaError) return a;
    const b = toText(right, scope);
    return b instanceof FormulaError ? b : a + b;
  },
  "=": comparison((order) => order === 0),
  "<>": comparison((order) => order !== 0),
  "<": comparison((order) => order < 0),
  "<=": comparison((order) => order <= 0),
  ">": comparison((order) => order > 0),
  ">=": comparison((order) => order >= 0),
};
