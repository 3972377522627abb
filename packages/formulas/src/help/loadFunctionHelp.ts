/** Loads `getFunctionHelp` and `suggestFunctions` with their texts, which nobody needs before typing a formula. */
export function loadFunctionHelp() {
  return import("./functionHelp.ts");
}
