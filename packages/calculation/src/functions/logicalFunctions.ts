import { toBoolean } from "../values/convert.ts";
import { FormulaError, VALUE_ERROR } from "../values/FormulaError.ts";
import { isGrid } from "../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../values/Value.ts";
import type { FunctionGroup } from "./FunctionImplementation.ts";

/**
 * Returns the implementation of a logical function, which depends on how many values are true. Text in cells and arrays
 * is ignored, and there must be at least one value.
 */
const counting =
  (judge: (trueCount: number, count: number) => boolean) =>
  (...values: (Scalar | ValueGrid)[]): Value => {
    let [trueCount, count] = [0, 0];
    let error: FormulaError | undefined;
    const add = (value: Scalar) => {
      if (value === null) return false;
      const truth = toBoolean(value);
      if (truth instanceof FormulaError) error = truth;
      else if (truth) trueCount++;
      count++;
      return error !== undefined;
    };
    for (const value of values) {
      if (isGrid(value)) value.walk((item) => typeof item !== "string" && add(item));
      else add(value);
      if (error) return error;
    }
    return count > 0 ? judge(trueCount, count) : VALUE_ERROR;
  };

export const logicalFunctions: FunctionGroup = {
  plain: {
    AND: counting((trueCount, count) => trueCount === count),
    FALSE: () => false,
    NOT: (value: boolean) => !value,
    OR: counting((trueCount) => trueCount > 0),
    TRUE: () => true,
    XOR: counting((trueCount) => trueCount % 2 === 1),
  },
};
