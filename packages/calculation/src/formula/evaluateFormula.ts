import { ArrayValue } from "../values/ArrayValue.ts";
import { CALC_ERROR, FormulaError, NUM_ERROR, VALUE_ERROR } from "../values/FormulaError.ts";
import { FunctionValue } from "../values/FunctionValue.ts";
import { ReferenceUnion } from "../values/ReferenceUnion.ts";
import type { Scalar } from "../values/Value.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { Formula } from "./Formula.ts";
import { mapArrays, toOperand } from "./toOperand.ts";

/** The maximum length of a cell's text. */
const MAX_TEXT_LENGTH = 32_767;

/** Returns the result of a formula for the scope's cell: a single value or an array. */
export function evaluateFormula(formula: Formula, scope: EvaluationScope, isArray: boolean): Scalar | ArrayValue {
  const { external } = formula.description;
  if (external === "among-others") {
    // Another program may have stored a result in the file. With this flag, the calculation keeps that result.
    scope.lacks = true;
    return FormulaError.of("#VALUE!", "with-other-function");
  }
  try {
    const value = formula.evaluate(scope, isArray);
    // Keeps the reason of the error, which only matters for this cell.
    if (external && value instanceof FormulaError) return value;
    if (value instanceof FunctionValue) return CALC_ERROR;
    if (value instanceof ReferenceUnion && value.areas.length > 1) return VALUE_ERROR;
    // An array with one item stays an array, because it could have more items.
    if (isArray && value instanceof ArrayValue) return mapArrays([value], ([item]) => toResult(item!));
    const settled = toOperand(value, scope, isArray);
    if (typeof settled !== "object" || settled === null || settled instanceof FormulaError) return toResult(settled);
    return isArray ? mapArrays([settled], ([item]) => toResult(item!)) : toResult(settled.at(0, 0));
  } catch (error) {
    // Thrown when the formula exceeds the stack or the memory limit for arrays.
    if (error instanceof RangeError) return NUM_ERROR;
    throw error;
  }
}

/** The result of a formula is never empty. */
function toResult(value: Scalar): Scalar {
  if (value === null) return 0;
  if (typeof value === "number" && !Number.isFinite(value)) return NUM_ERROR;
  return typeof value === "string" && value.length > MAX_TEXT_LENGTH ? VALUE_ERROR : value;
}
