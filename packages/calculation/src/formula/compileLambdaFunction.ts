/*
 * Compiles the functions that bind names to values or that call a LAMBDA for the items of an
 * array. Names live in a linked list at `scope.variables`, innermost first. A LAMBDA evaluates to
 * a `FunctionValue` that remembers the list from where it was created, and the array functions
 * evaluate all their arguments before they call it. The scope is changed in place, so code that
 * replaces the list must put the earlier one back before it returns.
 */
import { ArrayValue } from "../values/ArrayValue.ts";
import { toNumber } from "../values/convert.ts";
import { CALC_ERROR, FormulaError, NA_ERROR, VALUE_ERROR } from "../values/FormulaError.ts";
import { FunctionValue } from "../values/FunctionValue.ts";
import { isGrid, sliceGrid, toGrid } from "../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../values/Value.ts";
import type { EvaluationScope, FormulaVariable } from "./EvaluationScope.ts";
import type { CompiledExpression, FormulaCompiler } from "./FormulaCompiler.ts";
import type { CallNode, FormulaNode } from "./FormulaNode.ts";
import { normalizeVariableName } from "./variables.ts";

/** Enough for every cell of a long column, and calculated within a moment. */
const MAX_CALLS = 5_000_000;

/**
 * A result of `undefined` means that the arguments don't fit, which `compileLambdaFunction` turns
 * into VALUE_ERROR.
 */
type Form = (values: readonly (FormulaNode | undefined)[], compiler: FormulaCompiler) => CompiledExpression | undefined;

/** The functions that assign names to values, and those that call a LAMBDA for the items of an array. */
const forms: Readonly<Record<string, Form>> = {
  // In `LET(x,2,y,x+1,x*y)`, positions 0 and 2 are names, and positions 1, 3 and 4 are compiled.
  // Evaluation binds x to 2 and y to 3, then returns 6.
  LET: (values, compiler) => {
    const names = values
      .slice(0, -1)
      .filter((_, at) => at % 2 === 0)
      .map(variableName);
    // Pairs of name and value plus the final expression make an odd count of at least three.
    if (values.length < 3 || values.length % 2 === 0 || names.includes(undefined)) return undefined;
    const compiled = values.filter((_, at) => at % 2 === 1 || at === values.length - 1);
    const expressions = compiled.map((node) => compiler.expression(node));
    return (scope) => {
      const before = scope.variables;
      // Each name is added before the next expression runs, so later values can use earlier names.
      // A name isn't visible yet in its own value.
      names.forEach((name, at) => {
        scope.variables = { name: name!, value: expressions[at]!(scope), next: scope.variables };
      });
      const value = expressions.at(-1)!(scope);
      scope.variables = before;
      return value;
    };
  },
  LAMBDA: (values, compiler) => {
    const names = values.slice(0, -1).map(variableName);
    if (values.length === 0 || names.includes(undefined)) return undefined;
    const body = compiler.expression(values.at(-1));
    return (scope) => {
      // Kept for calls that come after the surrounding LET or LAMBDA has put its earlier list
      // back.
      const outer = scope.variables;
      return new FunctionValue((...given) => {
        // Fewer arguments than names are fine: the rest are bound to `undefined`, which ISOMITTED
        // reports as true.
        if (given.length > names.length) return VALUE_ERROR;
        // The counter belongs to the scope, so recursive calls and calls for array items add up.
        // Throwing ends the evaluation, whereas an error value could be caught by IFERROR and the
        // calls would go on.
        if (++scope.calls > MAX_CALLS) throw new RangeError("The formula calls its functions without end");
        // Extends the list from the place of creation, not the caller's, so names at the place of
        // the call can't replace those that the body refers to.
        let variables: FormulaVariable | undefined = outer;
        names.forEach((name, at) => {
          variables = { name: name!, value: given[at], next: variables };
        });
        const before = scope.variables;
        scope.variables = variables;
        const value = body(scope);
        scope.variables = before;
        return value;
      });
    };
  },
  // The innermost variable of that name decides. An argument that isn't a name, or a name that
  // isn't bound, gives false because the search runs off the end of the list.
  ISOMITTED: ([node]) => {
    const name = node && variableName(node);
    return ({ variables }) => {
      let variable = variables;
      while (variable && variable.name !== name) variable = variable.next;
      return variable !== undefined && variable.value === undefined;
    };
  },
  MAP: (values, compiler) =>
    compileWithFunction(values, compiler, (call, arrays) => {
      // The result is as large as the largest array in each direction. With arrays of 3 and 2
      // rows, the third call gets NA_ERROR for the shorter one.
      const rows = Math.max(...arrays.map((array) => array.rows));
      const columns = Math.max(...arrays.map((array) => array.columns));
      return ArrayValue.from(rows, columns, (row, column) =>
        toItem(
          call(
            ...arrays.map((array) => (row < array.rows && column < array.columns ? array.at(row, column) : NA_ERROR)),
          ),
        ),
      );
    }),
  BYROW: (values, compiler) =>
    compileWithFunction(values, compiler, (call, [array]) =>
      ArrayValue.from(array!.rows, 1, (row) => toItem(call(sliceGrid(array!, row, 0, 1, array!.columns)))),
    ),
  BYCOL: (values, compiler) =>
    compileWithFunction(values, compiler, (call, [array]) =>
      ArrayValue.from(1, array!.columns, (_, column) => toItem(call(sliceGrid(array!, 0, column, array!.rows, 1)))),
    ),
  MAKEARRAY: (values, compiler) =>
    compileWithFunction(values, compiler, (call, [rows, columns], scope) => {
      // A size given as an array or range counts only with its top left item.
      const [height, width] = [toNumber(rows!.at(0, 0), scope), toNumber(columns!.at(0, 0), scope)];
      if (height instanceof FormulaError) return height;
      if (width instanceof FormulaError) return width;
      // Compared before truncation: 0.5 gives CALC_ERROR, while 2.9 gives 2 rows or columns. The
      // function gets positions that start at 1.
      if (height < 1 || width < 1) return CALC_ERROR;
      return ArrayValue.from(Math.trunc(height), Math.trunc(width), (row, column) => toItem(call(row + 1, column + 1)));
    }),
  REDUCE: (values, compiler) => compileFold(values, compiler, false),
  SCAN: (values, compiler) => compileFold(values, compiler, true),
};

/** Returns `undefined` for all other functions. */
export function compileLambdaFunction(
  { name, values }: CallNode,
  compiler: FormulaCompiler,
): CompiledExpression | undefined {
  // Checks own properties only, so a name that every object inherits, such as `toString`, isn't
  // taken for a form.
  if (!Object.hasOwn(forms, name)) return undefined;
  return forms[name]!(values, compiler) ?? (() => VALUE_ERROR);
}

function variableName(node: FormulaNode | undefined): string | undefined {
  // `[b]` marks an optional parameter. The parser takes it for a table column.
  const isOptional = node?.type === "table" && !node.table;
  // `[b]` becomes `b`. A name with a sheet in front can't be a variable.
  const name = isOptional ? node.specifier.slice(1, -1) : node?.type === "name" && !node.sheet ? node.name : undefined;
  return name === undefined ? undefined : normalizeVariableName(name);
}

type Call = (...values: Value[]) => Value;

/** Compiles a function whose last argument is a LAMBDA that is called for the items of the other arguments. */
function compileWithFunction(
  values: readonly (FormulaNode | undefined)[],
  compiler: FormulaCompiler,
  work: (call: Call, arrays: ValueGrid[], scope: EvaluationScope) => Value,
): CompiledExpression | undefined {
  if (values.length < 2) return undefined;
  // Compiled for arrays, so that a range stays whole even in an ordinary formula.
  const compiled = values.map((node) => compiler.forArrays.expression(node));
  return (scope) => {
    const all = compiled.map((expression) => expression(scope));
    // Takes the LAMBDA off the end, which leaves only the arrays in `all`.
    const callee = all.pop()!;
    if (callee instanceof FormulaError) return callee;
    if (!(callee instanceof FunctionValue)) return VALUE_ERROR;
    const arrays: ValueGrid[] = [];
    for (const value of all) {
      // An argument that is an error as a whole ends the call, while errors inside an array reach
      // the function as items.
      if (value instanceof FormulaError || value instanceof FunctionValue) return VALUE_ERROR;
      arrays.push(toGrid(value));
    }
    // `call` is passed without its object, so it must not depend on `this`.
    return work(callee.call, arrays, scope);
  };
}

function compileFold(
  values: readonly (FormulaNode | undefined)[],
  compiler: FormulaCompiler,
  keepsSteps: boolean,
): CompiledExpression | undefined {
  // The initial value can be empty, but its place must be there.
  if (values.length !== 3) return undefined;
  const initial = values[0] && compiler.expression(values[0]);
  return compileWithFunction(values.slice(1), compiler, (call, [array], scope) => {
    let total: Value | undefined = initial?.(scope);
    // Depends on the items being visited at once and row by row, since each call needs the total
    // of the one before. For `{1,2,3}` and a sum, SCAN gives 1, 3, 6 without an initial value and
    // 11, 13, 16 with 10.
    const steps = ArrayValue.from(array!.rows, array!.columns, (row, column) => {
      const item = array!.at(row, column);
      total = total === undefined ? item : call(total, item);
      return keepsSteps ? toItem(total) : null;
    });
    // REDUCE drops the array of nulls and returns the last total, which can itself be an array
    // because `toItem` isn't applied to it.
    return keepsSteps ? steps : total!;
  });
}

/** Arrays can't be nested. */
function toItem(value: Value): Scalar {
  if (value instanceof FunctionValue) return CALC_ERROR;
  if (!isGrid(value)) return value;
  return value.rows === 1 && value.columns === 1 ? value.at(0, 0) : CALC_ERROR;
}
