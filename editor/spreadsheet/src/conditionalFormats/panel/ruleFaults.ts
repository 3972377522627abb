/*
 * Checks a form before it is saved and reports at most one error per field. `validateRule` picks
 * the fields that matter for the type of the rule and passes typed operands to `faultOf`, which
 * parses them and evaluates them at the first cell of the rule. An empty result means that the
 * form can be saved.
 */
import { FormulaError } from "@zorvy/calculation";
import type { CellPath } from "@zorvy/ranges";
import { parseTypedOperand } from "@zorvy/sheet-operations";
import { calculationStore } from "../../calculation/CalculationStore.ts";
import { commandManager } from "../../editing/CommandManager.ts";
import { sheetContext } from "../../editing/PageSheetContext.ts";
import { formulaOriginOf, formulaText, hasTwoValues, hasUserValue, type RuleForm } from "./RuleForm.ts";

export type RuleFieldError =
  | "no_cells"
  | "empty"
  | "broken"
  | "forbidden_function"
  | "range_result"
  | "unknown_name"
  | "unknown_error"
  | "no_number";

/** The errors by field. */
export type RuleFieldErrors = Readonly<
  Partial<Record<"ranges" | "value0" | "value1" | "text" | "formula" | "stop0" | "stop1" | "stop2", RuleFieldError>>
>;

/** Returns the errors that prevent a form from being saved as a rule. */
export function validateRule(sheet: number, form: RuleForm): RuleFieldErrors {
  const cell: CellPath = [sheet, ...formulaOriginOf(form.ranges)];
  // Collects `undefined` for valid fields too. The last step filters these out, so that a key is
  // present only for an error.
  const checks: { -readonly [Field in keyof RuleFieldErrors]: RuleFieldError | undefined } = {};
  if (!form.ranges.length) checks.ranges = "no_cells";
  if (form.type === "cellIs") {
    checks.value0 = faultOf(form.values[0], cell);
    if (hasTwoValues(form)) checks.value1 = faultOf(form.values[1], cell);
  }
  if (form.type === "expression") checks.formula = faultOf(formulaText(form), cell);
  // Matches `containsText` and `notContainsText` by the first ending, `beginsWith` and `endsWith`
  // by the second.
  if (/Text$|With$/.test(form.type) && !form.text) checks.text = "empty";
  if (form.type === "colorScale")
    for (const [at, stop] of form.stops.entries())
      if (hasUserValue(stop)) checks[`stop${at as 0 | 1 | 2}`] = faultOf(stop.text, cell, true);
  return Object.fromEntries(Object.entries(checks).filter(([, fault]) => fault));
}

/**
 * The first error found wins, so the order of the checks counts. `isNumber` is set for colour
 * scales, whose stops need numbers.
 */
function faultOf(text: string, cell: CellPath, isNumber = false): RuleFieldError | undefined {
  if (!text) return "empty";
  const formula = parseTypedOperand({ model: commandManager.model, host: sheetContext }, text);
  if (!formula) return "broken";
  try {
    const value = calculationStore.evaluate(formula, cell);
    // The formula needs a value from a server, which rules don't support.
    if (value === undefined) return "forbidden_function";
    // Other error values pass in conditions: `=1/0` is accepted there, but a colour scale refuses
    // it as "no_number".
    if (value instanceof FormulaError && value.code === "#NAME?") return "unknown_name";
    if (calculationStore.returnsSeveralValues(formula, cell)) return "range_result";
    return isNumber && typeof value !== "number" ? "no_number" : undefined;
  } catch {
    // An exception during evaluation becomes an error of the field instead of breaking the form.
    return "unknown_error";
  }
}
