import { ArrayValue } from "../values/ArrayValue.ts";
import { EMPTY_ARRAY, FormulaError, WRONG_NUMBER, WRONG_VALUE } from "../values/FormulaError.ts";
import { FunctionValue } from "../values/FunctionValue.ts";
import { ReferenceUnion } from "../values/ReferenceUnion.ts";
import type { Scalar } from "../values/Value.ts";
import type { Formula } from "./Formula.ts";
import type { Scope } from "./Scope.ts";
import { lift, settle } from "./settle.ts";

/** The most characters that a cell holds. */
const LONGEST_TEXT = 32_767;

/** What a formula gives its cell, where the scope stands: one value, or an array of them. */
export function evaluate(formula: Formula, scope: Scope, isArray: boolean): Scalar | ArrayValue {
  const { external } = formula.description;
  if (external === "among-others") {
    // Another program may have worked it out.
    scope.lacks = true;
    return FormulaError.of("#VALUE!", "with-other-function");
  }
  try {
    const value = formula.evaluate(scope, isArray);
    // It says why, which matters to this cell alone.
    if (external && value instanceof FormulaError) return value;
    if (value instanceof FunctionValue) return EMPTY_ARRAY;
    if (value instanceof ReferenceUnion && value.areas.length > 1) return WRONG_VALUE;
    // An array with one item is one that could have more.
    if (isArray && value instanceof ArrayValue) return lift([value], ([item]) => toResult(item!));
    const settled = settle(value, scope, isArray);
    if (typeof settled !== "object" || settled === null || settled instanceof FormulaError) return toResult(settled);
    return isArray ? lift([settled], ([item]) => toResult(item!)) : toResult(settled.at(0, 0));
  } catch (error) {
    // The stack or the memory that one formula may take is full.
    if (error instanceof RangeError) return WRONG_NUMBER;
    throw error;
  }
}

/** No formula leaves its cell empty. */
function toResult(value: Scalar): Scalar {
  if (value === null) return 0;
  if (typeof value === "number" && !Number.isFinite(value)) return WRONG_NUMBER;
  return typeof value === "string" && value.length > LONGEST_TEXT ? WRONG_VALUE : value;
}
