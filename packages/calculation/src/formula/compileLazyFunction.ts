import { compareValues } from "../values/compareValues.ts";
import { toBoolean, toNumber } from "../values/convert.ts";
import { FormulaError, NA_ERROR, VALUE_ERROR } from "../values/FormulaError.ts";
import { isGrid } from "../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../values/Value.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { CompiledExpression, FormulaCompiler } from "./FormulaCompiler.ts";
import type { CallNode } from "./FormulaNode.ts";
import { mapArrays, toOperand } from "./toOperand.ts";

/** The arguments of a function that evaluates only those that it needs. */
interface LazyValues {
  readonly count: number;
  readonly scope: EvaluationScope;
  /** Evaluates an argument that the choice depends on. */
  test(at: number): Scalar;
  /** Evaluates an argument that can be the result, including references and arrays. */
  result(at: number): Value;
}

/** Thrown if a test is an array, so that the function must choose for each of its items. */
const NEEDS_LIFTING = Symbol("needs lifting");

const forms: Readonly<Record<string, { min: number; max?: number; choose(values: LazyValues): Value }>> = {
  IF: {
    min: 2,
    max: 3,
    choose: (values) => {
      const condition = toBoolean(values.test(0));
      if (condition instanceof FormulaError) return condition;
      if (condition) return values.result(1);
      return values.count > 2 ? values.result(2) : false;
    },
  },
  IFERROR: {
    min: 2,
    max: 2,
    choose: (values) => {
      const value = values.test(0);
      return value instanceof FormulaError ? values.result(1) : value;
    },
  },
  IFNA: {
    min: 2,
    max: 2,
    choose: (values) => {
      const value = values.test(0);
      return value === NA_ERROR ? values.result(1) : value;
    },
  },
  IFS: {
    min: 2,
    choose: (values) => {
      for (let at = 0; at + 1 < values.count; at += 2) {
        const condition = toBoolean(values.test(at));
        if (condition instanceof FormulaError) return condition;
        if (condition) return values.result(at + 1);
      }
      return NA_ERROR;
    },
  },
  SWITCH: {
    min: 3,
    choose: (values) => {
      const value = values.test(0);
      if (value instanceof FormulaError) return value;
      let at = 1;
      for (; at + 1 < values.count; at += 2) {
        const other = values.test(at);
        if (other instanceof FormulaError) return other;
        if (compareValues(value, other) === 0) return values.result(at + 1);
      }
      return at < values.count ? values.result(at) : NA_ERROR;
    },
  },
  CHOOSE: {
    min: 2,
    choose: (values) => {
      const index = toNumber(values.test(0), values.scope);
      if (index instanceof FormulaError) return index;
      return index >= 1 && index < values.count ? values.result(Math.trunc(index)) : VALUE_ERROR;
    },
  },
};

/** Compiles the functions that choose between their arguments. Returns `undefined` for all others. */
export function compileLazyFunction(node: CallNode, compiler: FormulaCompiler): CompiledExpression | undefined {
  const form = Object.hasOwn(forms, node.name) ? forms[node.name]! : undefined;
  if (!form) return undefined;
  const { min, max = 255, choose } = form;
  const count = node.values.length;
  if (count < min || count > max) return () => VALUE_ERROR;
  const values = node.values.map((value) => compiler.expression(value));
  return (scope) => {
    try {
      return choose({
        count,
        scope,
        test(at) {
          const value = toOperand(values[at]!(scope), scope, compiler.isArray);
          if (isGrid(value)) throw NEEDS_LIFTING;
          return value;
        },
        result: (at) => values[at]!(scope),
      });
    } catch (error) {
      if (error !== NEEDS_LIFTING) throw error;
      // If the choice is an array, ranges are always used completely: `CHOOSE({1,2},B1:B9,A1:A9)` swaps two columns.
      const all: (Scalar | ValueGrid)[] = values.map((value) => toOperand(value(scope), scope, true));
      return mapArrays(all, (items) => {
        const item = (at: number) => items[at]!;
        return choose({ count, scope, test: item, result: item });
      });
    }
  };
}
