import type { Value } from "../values/Value.ts";
import type { Scope } from "./Scope.ts";

/** A name of LET or LAMBDA as scopes hold it. Files write a prefix before it. */
export function variableKey(name: string): string {
  return name.toLowerCase().replace(/^_xlpm\./, "");
}

/** What a defined name gives in the scope's cell; nothing if there is no such name. */
export function valueOfName(key: string, sheet: number, scope: Scope): Value | undefined {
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
