import { compareValues } from "../values/compareValues.ts";
import { toBoolean, toNumber } from "../values/convert.ts";
import { FormulaError, NOT_AVAILABLE, WRONG_VALUE } from "../values/FormulaError.ts";
import { isGrid } from "../values/grids.ts";
import type { Grid, Scalar, Value } from "../values/Value.ts";
import type { Compiler, Expression } from "./Compiler.ts";
import type { CallNode } from "./FormulaNode.ts";
import type { Scope } from "./Scope.ts";
import { lift, settle } from "./settle.ts";

/** The arguments of a function that evaluates only those that it needs. */
interface LazyValues {
  readonly count: number;
  readonly scope: Scope;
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
      return value === NOT_AVAILABLE ? values.result(1) : value;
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
      return NOT_AVAILABLE;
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
      return at < values.count ? values.result(at) : NOT_AVAILABLE;
    },
  },
  CHOOSE: {
    min: 2,
    choose: (values) => {
      const index = toNumber(values.test(0), values.scope);
      if (index instanceof FormulaError) return index;
      return index >= 1 && index < values.count ? values.result(Math.trunc(index)) : WRONG_VALUE;
    },
  },
};

/** Compiles the functions that choose between their arguments. Returns `undefined` for all others. */
export function compileLazyForm(node: CallNode, compiler: Compiler): Expression | undefined {
  const form = Object.hasOwn(forms, node.name) ? forms[node.name]! : undefined;
  if (!form) return undefined;
  const { min, max = 255, choose } = form;
  const count = node.values.length;
  if (count < min || count > max) return () => WRONG_VALUE;
  const values = node.values.map((value) => compiler.expression(value));
  return (scope) => {
    try {
      return choose({
        count,
        scope,
        test(at) {
          const value = settle(values[at]!(scope), scope, compiler.isArray);
          if (isGrid(value)) throw NEEDS_LIFTING;
          return value;
        },
        result: (at) => values[at]!(scope),
      });
    } catch (error) {
      if (error !== NEEDS_LIFTING) throw error;
      // If the choice is an array, ranges are always used completely: `CHOOSE({1,2},B1:B9,A1:A9)` swaps two columns.
      const all: (Scalar | Grid)[] = values.map((value) => settle(value(scope), scope, true));
      return lift(all, (items) => {
        const item = (at: number) => items[at]!;
        return choose({ count, scope, test: item, result: item });
      });
    }
  };
}
