import type { Value } from "../values/Value.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";

/** Returns the name of a LET or LAMBDA variable as stored in scopes: without the prefix that files use. */
export function normalizeVariableName(name: string): string {
  return name.toLowerCase().replace(/^_xlpm\./, "");
}

/** Returns the value of a defined name in the scope's cell, or `undefined` if there is no such name. */
export function valueOfDefinedName(key: string, sheet: number, scope: EvaluationScope): Value | undefined {
  const formula = scope.workbook.definedName(key, sheet);
  if (!formula) return undefined;
  const { variables, wraps } = scope;
  scope.variables = undefined;
  scope.wraps = true;
  const value = formula.evaluate(scope, true);
  scope.variables = variables;
  scope.wraps = wraps;
  return value;
}
