/*
 * Turns a function call in a formula's syntax tree into a closure that runs it for a given scope.
 * Special forms, which get the syntax tree itself, are tried first, then declared functions with
 * an implementation, and what is left is looked up by name during evaluation. For a declared
 * function, the parameter kinds steer the whole path: how an argument is compiled, whether it is
 * converted, and whether an array makes the function run once per item. Errors travel as ordinary
 * `FormulaError` values, not as exceptions.
 */
import {
  acceptsArgumentCount,
  declarationOf,
  type FunctionDeclaration,
  type ParameterKind,
  parameterAt,
} from "@zorvy/formulas";
import type { ContextualImplementation } from "../functions/FunctionImplementation.ts";
import { implementationOf } from "../functions/implementationOf.ts";
import { toBoolean, toNumber, toText } from "../values/convert.ts";
import { CALC_ERROR, FormulaError, NAME_ERROR, NUM_ERROR, VALUE_ERROR } from "../values/FormulaError.ts";
import { FunctionValue } from "../values/FunctionValue.ts";
import { isGrid, toGrid } from "../values/grids.ts";
import { Reference } from "../values/Reference.ts";
import { ReferenceArray } from "../values/ReferenceArray.ts";
import { ReferenceUnion } from "../values/ReferenceUnion.ts";
import type { Scalar, Value } from "../values/Value.ts";
import { compileLambdaFunction } from "./compileLambdaFunction.ts";
import { compileLazyFunction } from "./compileLazyFunction.ts";
import { compileReferenceFunction } from "./compileReferenceFunction.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { CompiledExpression, FormulaCompiler } from "./FormulaCompiler.ts";
import type { CallNode, FormulaNode } from "./FormulaNode.ts";
import { mapArrays } from "./toOperand.ts";
import { normalizeVariableName, valueOfDefinedName } from "./variables.ts";

type Invocation = Extract<FormulaNode, { type: "invocation" }>;

/**
 * A special form that returns `undefined` passes the call on to the next step. A wrong number of
 * arguments still compiles, to a closure that returns VALUE_ERROR.
 */
export function compileCall(node: CallNode, compiler: FormulaCompiler): CompiledExpression {
  const form =
    compileLazyFunction(node, compiler) ??
    compileLambdaFunction(node, compiler) ??
    compileReferenceFunction(node, compiler);
  if (form) return form;
  const declaration = declarationOf(node.name);
  const body = implementationOf(node.name);
  if (!declaration || !body) return compileNamedFunction(node, compiler);
  if (!acceptsArgumentCount(declaration, node.values.length)) return () => VALUE_ERROR;
  return compileFunction(declaration, body, node.values, compiler);
}

/**
 * Kinds with an entry take a single item. The entry does more than convert: it also makes the
 * argument compile as an operand, and an array in its place makes the function run for each item.
 * So adding or removing an entry changes all three.
 */
const CONVERSIONS: Partial<Record<ParameterKind, (value: Scalar, scope: EvaluationScope) => Scalar>> = {
  number: toNumber,
  text: toText,
  boolean: toBoolean,
  // Converts nothing, but without an entry an array would be passed whole instead of item by item.
  value: (value) => value,
  outcome: (value) => value,
};

function compileFunction(
  declaration: FunctionDeclaration,
  body: ContextualImplementation,
  nodes: readonly (FormulaNode | undefined)[],
  compiler: FormulaCompiler,
): CompiledExpression {
  // Relies on `compileCall` having checked the number of arguments, so that each position has a
  // parameter.
  const parameters = nodes.map((_, at) => parameterAt(declaration, at)!);
  const kinds = parameters.map(({ kind }) => kind);
  const values = nodes.map((node, at) => {
    if (node) return compileArgument(node, kinds[at]!, compiler);
    // An empty argument counts as an empty cell. Functions that are newer than the file format treat it as omitted.
    const isLeftOut = kinds[at] === "range" || (parameters[at]!.isOptional && declaration.filePrefix !== "");
    // `call` skips the conversion for `undefined`, while null goes through it.
    return () => (isLeftOut ? undefined : null);
  });
  const conversions = kinds.map((kind) => CONVERSIONS[kind]);
  // COUNTA counts an error as a value, while ROWS of an unknown name fails.
  const firstRepeated = declaration.parameters.length - declaration.repeated;
  // With three declared parameters of which one repeats, `firstRepeated` is 3 - 1 = 2. A `values`
  // argument at position 0 or 1 then makes its error the result, while one from position 2 on
  // hands the error to the implementation.
  const takesError = kinds.map((kind, at) => kind === "outcome" || (kind === "values" && at >= firstRepeated));

  // Runs the implementation once. Arguments are checked from left to right, so the first error
  // that isn't accepted becomes the result, whether it was passed in or arose in the conversion.
  const call = (scope: EvaluationScope, given: readonly unknown[]): Value => {
    const converted = new Array<unknown>(given.length);
    for (let at = 0; at < given.length; at++) {
      const convert = given[at] === undefined ? undefined : conversions[at];
      const value = convert ? convert(given[at] as Scalar, scope) : given[at];
      if (value instanceof FormulaError && !takesError[at]) return value;
      converted[at] = value;
    }
    const result = body(scope, ...converted);
    // An overflow such as 1e308 * 10, or NaN from 0 / 0, becomes an error value here instead of
    // reaching a cell as a number.
    return typeof result === "number" && !Number.isFinite(result) ? NUM_ERROR : result;
  };

  return (scope) => {
    const given = new Array<unknown>(values.length);
    let isLifted = false;
    for (let at = 0; at < values.length; at++) {
      const value = values[at]!(scope);
      // Returns before `call` looks at errors, so VALUE_ERROR wins even over an error in an
      // earlier argument.
      if (value === NO_RANGE) return VALUE_ERROR;
      given[at] = value;
      isLifted ||= conversions[at] ? isGrid(value as Value) : takesEach(value, kinds[at]!);
    }
    if (!isLifted) return call(scope, given);
    // Arguments that the implementation takes whole are null here, so that their own rows and
    // columns don't enter the mapping. Their real values come from `given` below.
    const lifted = given.map((value, at) =>
      conversions[at] || takesEach(value, kinds[at]!) ? (value as Scalar) : null,
    );
    // With `{1,2,3}` for a number parameter, the implementation runs for 1, 2 and 3, and a range
    // beside it is passed unchanged each time.
    return mapArrays(lifted, (items, row, column) => {
      const own = items.map((item, at) => {
        const value = given[at];
        if (conversions[at]) return item;
        return takesEach(value, kinds[at]!) ? value.cellsAt(row, column) : value;
      });
      return call(scope, own);
    });
  };
}

/** Whether a function that takes a range gets several ranges, and must be called for each. */
function takesEach(value: unknown, kind: ParameterKind): value is ReferenceArray {
  return value instanceof ReferenceArray && (kind === "range" || kind === "values");
}

/** Replaces an argument that isn't a reference where only references are allowed. */
const NO_RANGE = Symbol("no range");

function compileArgument(
  node: FormulaNode,
  kind: ParameterKind,
  compiler: FormulaCompiler,
): (scope: EvaluationScope) => unknown {
  if (CONVERSIONS[kind]) return compiler.operand(node);
  const compiled = (kind === "array" ? compiler.forArrays : compiler).expression(node);
  switch (kind) {
    case "expression":
      // Evaluates nothing yet. The implementation gets a function and decides whether and how
      // often to run it.
      return (scope) => () => compiled(scope);
    case "range":
      return (scope) => {
        const value = compiled(scope);
        if (value instanceof Reference || value instanceof ReferenceUnion || value instanceof ReferenceArray)
          return value;
        // An error is kept, so that `call` returns it instead of a general VALUE_ERROR.
        return value instanceof FormulaError ? value : NO_RANGE;
      };
    default:
      return (scope) => {
        const value = compiled(scope);
        if (value instanceof FunctionValue) return CALC_ERROR;
        // An error isn't wrapped in a grid, because `call` would no longer recognize it.
        return kind === "array" && !(value instanceof FormulaError) ? toGrid(value) : value;
      };
  }
}

/** Compiles the call of a function that is defined by LET, LAMBDA or a defined name, or that is unknown. */
function compileNamedFunction(node: CallNode, compiler: FormulaCompiler): CompiledExpression {
  const key = normalizeVariableName(node.name);
  const values = compileValues(node.values, compiler);
  return (scope) => {
    let callee: Value | undefined;
    // The list starts with the innermost LET or LAMBDA, and its names come before defined names.
    for (let variable = scope.variables; variable && !callee; variable = variable.next) {
      if (variable.name === key) callee = variable.value;
    }
    callee ??= valueOfDefinedName(key, scope.sheet, scope);
    // The arguments are evaluated only once there is something to call.
    if (callee !== undefined) return callFunction(callee, values(scope));
    scope.lacks = true;
    return NAME_ERROR;
  };
}

/**
 * Compiles a call whose callee is itself an expression, as in `LAMBDA(x,x+1)(2)`, which gives 3.
 */
export function compileInvocation({ callee, values }: Invocation, compiler: FormulaCompiler): CompiledExpression {
  const compiled = compiler.expression(callee);
  const given = compileValues(values, compiler);
  return (scope) => callFunction(compiled(scope), given(scope));
}

/**
 * An empty argument stays `undefined` instead of null, which is how ISOMITTED recognizes it later.
 */
function compileValues(nodes: readonly (FormulaNode | undefined)[], compiler: FormulaCompiler) {
  const values = nodes.map((node) => node && compiler.expression(node));
  return (scope: EvaluationScope) => values.map((value) => value?.(scope));
}

/**
 * Only the callee is checked for an error. Errors among the arguments are passed on, so the
 * function itself can handle them.
 */
function callFunction(callee: Value, values: readonly (Value | undefined)[]): Value {
  if (callee instanceof FormulaError) return callee;
  return callee instanceof FunctionValue ? callee.call(...(values as Value[])) : VALUE_ERROR;
}
