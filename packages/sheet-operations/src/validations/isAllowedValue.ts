import { formulaTextAt } from "@zorvy/instructions";
import type { CellPath } from "@zorvy/ranges";
import { CellKind, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import { InstructionContext } from "../context/InstructionContext.ts";
import { setCellValueWithType } from "../values/setCellValues.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { listKeyOf } from "./listKeyOf.ts";
import { type ListChoice, listChoices, listSourceOf } from "./listSourceAt.ts";
import { type Validation, type ValidationNode, validationAt, validationFormulaAt } from "./validationIndexOf.ts";

type PlainValue = string | number | boolean;
type ValidationContext = Pick<InstructionContext, "model" | "host">;

/**
 * Whether the validation of a cell accepts a value. Validations that only show a warning or no message accept all
 * values.
 */
export function isAllowedValue(place: ValidationContext, path: CellPath, value: PlainValue): boolean {
  if (!canRefuse(place, path)) return true;
  return isValidValue(place, path, value, () => {
    const trial = new InstructionContext(place.model, place.host);
    setCellValueWithType(trial, path, value);
    return trial.model;
  });
}

/** Whether the value of a cell matches its validation. */
export function hasValidValue(place: ValidationContext, path: CellPath): boolean {
  const [sheet, row, col] = path;
  const { sheetData } = place.model.worksheet[sheet]!;
  const isNumber = sheetData.kindAt(row, col) === CellKind.Number;
  const value = isNumber ? sheetData.numberAt(row, col) : storedTextAt(place.model, path);
  return isValidValue(place, path, value, () => place.model);
}

/**
 * Whether a value matches the validation of its cell. If the formulas of the validation can't be calculated, every
 * value matches. These formulas may read the cell itself, so `withValue` returns a workbook in which the cell has the
 * value.
 */
function isValidValue(
  place: ValidationContext,
  path: CellPath,
  value: PlainValue,
  withValue: () => SpreadsheetModel,
): boolean {
  const validation = validationAt(place.model, path);
  const { type = "none", operator, formula1, formula2 } = validation?.node ?? {};
  if (!validation || type === "none" || !formula1?.v_ || value === "") return true;
  if (type === "list") {
    const source = listSourceOf(place.model, validation, path, place.host);
    if (!source) return true;
    return keysOf(listChoices(place.model, source)).has(listKeyOf(value));
  }
  const find = (formula: string | undefined) =>
    formula ? resultFor(place, validation, formula, path, withValue) : undefined;
  if (type === "custom") return ![false, 0, null].includes(find(formula1.v_) as null);
  const number = type === "textLength" ? String(value).length : value;
  if (typeof number !== "number" || (type === "whole" && !Number.isInteger(number))) return false;
  return isWithin(number, operator, find(formula1.v_), find(formula2?.v_));
}

const keysOf = memoizeByObject((choices: readonly ListChoice[]) => new Set(choices.map(({ text }) => listKeyOf(text))));

/**
 * Whether the validation of a cell accepts the result of its formula. Errors are accepted because the user can see
 * them.
 */
export function hasAllowedResult(place: ValidationContext, path: CellPath): boolean {
  const { model, host } = place;
  const [sheet, row, col] = path;
  const { sheetData } = model.worksheet[sheet]!;
  const isFormula = sheetData.formulaAt(row, col)?.validation_ !== false;
  const formula = isFormula && canRefuse(place, path) && formulaTextAt(sheetData, row, col);
  const found = formula ? host.evaluate?.(model, formula, path) : undefined;
  const value = found && "values" in found ? found.values[0] : undefined;
  return value === undefined || value === null || isAllowedValue(place, path, value);
}

function canRefuse({ model }: ValidationContext, path: CellPath): boolean {
  const { errorStyle = "stop", showErrorMessage = false } = validationAt(model, path)?.node ?? {};
  return showErrorMessage && errorStyle === "stop";
}

/**
 * Returns the result of a formula of the validation: `null` for an error, and `undefined` if it can't be calculated.
 */
function resultFor(
  { host }: ValidationContext,
  validation: Validation,
  formula: string,
  path: CellPath,
  withValue: () => SpreadsheetModel,
): PlainValue | null | undefined {
  const number = Number(formula);
  if (!Number.isNaN(number)) return number;
  const found = host.evaluate?.(withValue(), validationFormulaAt(validation, formula, path), path);
  return found && "values" in found ? found.values[0] : undefined;
}

/** A limit that isn't a number accepts every value. */
function isWithin(value: number, operator: ValidationNode["operator"], first: unknown, second: unknown): boolean {
  if (typeof first !== "number") return true;
  switch (operator) {
    case "equal":
      return value === first;
    case "notEqual":
      return value !== first;
    case "greaterThan":
      return value > first;
    case "greaterThanOrEqual":
      return value >= first;
    case "lessThan":
      return value < first;
    case "lessThanOrEqual":
      return value <= first;
    default: {
      const isBetween = value >= first && !(typeof second === "number" && value > second);
      return operator === "notBetween" ? !isBetween : isBetween;
    }
  }
}
