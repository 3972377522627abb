/** Loads `getFunctionHelp` and `suggestFunctions` with their texts, which are only needed when a formula is typed. */
export function loadFunctionHelp() {
  return import("./functionHelp.ts");
}
