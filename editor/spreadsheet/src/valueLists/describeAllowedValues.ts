import { createMessages } from "@zorvy/i18n";
import type { CellPath } from "@zorvy/ranges";
import {
  listChoices,
  listSourceAt,
  type Validation,
  type ValidationNode,
  validationFormulaAt,
} from "@zorvy/sheet-operations";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { describeValidation } from "./describeValidation.ts";

const { t } = createMessages({
  values: {
    ru: "Можно ввести: {values}{others, plural, =0 {} other { и ещё #}}",
    en: "Allowed values: {values}{others, plural, =0 {} other { and # more}}",
    tr: "İzin verilen değerler: {values}{others, plural, =0 {} other { ve # tane daha}}",
    kk: "Рұқсат етілген мәндер: {values}{others, plural, =0 {} other { және тағы #}}",
  },
});

/** More values would make the notice too high. */
const NAMED_VALUES = 12;

/**
 * Describes the values that a cell accepts. For a list, contains the values themselves, even if they come from cells or
 * a formula.
 */
export function describeAllowedValues(validation: Validation, cell: CellPath): string {
  const { model } = commandManager;
  const source = listSourceAt(model, cell, sheetContext);
  if (!source) return describeValidation(withLimitsAt(validation, cell));
  const values = listChoices(model, source).map(({ text }) => text);
  const others = Math.max(0, values.length - NAMED_VALUES);
  return t("values", { values: values.slice(0, NAMED_VALUES).join(", "), others });
}

/** Returns the validation with calculated numbers in place of cells and formulas as limits. */
function withLimitsAt(validation: Validation, cell: CellPath): ValidationNode {
  const { node } = validation;
  if (node.type === "custom") return node;
  const limitOf = (formula: ValidationNode["formula1"]) => {
    const text = formula?.v_ && validationFormulaAt(validation, formula.v_, cell);
    const found = text ? sheetContext.evaluate?.(commandManager.model, text, cell) : undefined;
    const value = found && "values" in found ? found.values[0] : undefined;
    return typeof value === "number" ? { ...formula!, v_: `${value}` } : formula;
  };
  return { ...node, formula1: limitOf(node.formula1), formula2: limitOf(node.formula2) };
}
