import type { CellPath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { listChoices, listSourceOf } from "./listSourceAt.ts";
import { type ValidationNode, validationIndexOf } from "./validationIndexOf.ts";

type PlainValue = string | number | boolean;

/**
 * Whether the validation of a cell lets a value in. One that only warns lets everything in, and so does one whose limits are
 * formulas, since here nothing calculates them.
 */
export function isAllowedValue(model: SpreadsheetModel, path: CellPath, value: PlainValue): boolean {
  const [sheet, row, col] = path;
  const [validation] = validationIndexOf(model.worksheet[sheet]!).search([row, col, row, col]);
  const { type, errorStyle = "stop", showErrorMessage, operator, formula1, formula2 } = validation?.node ?? {};
  if (!validation || value === "" || !showErrorMessage || errorStyle !== "stop" || !formula1?.v_) return true;
  if (type === "list") {
    const source = listSourceOf(model, validation, path);
    return !source || listChoices(model, source).some(({ text }) => isSameValue(text, value));
  }
  const number = type === "textLength" ? String(value).length : value;
  if (!["whole", "decimal", "date", "time", "textLength"].includes(type ?? "")) return true;
  if (typeof number !== "number" || (type === "whole" && !Number.isInteger(number))) return false;
  return isWithin(number, operator, Number(formula1.v_), Number(formula2?.v_));
}

function isSameValue(item: string, value: PlainValue): boolean {
  const text = item.trim();
  if (typeof value === "number") return text !== "" && Number(text.replace(",", ".")) === value;
  return text.toLowerCase() === String(value).trim().toLowerCase();
}

/** A limit that is no number lets everything in. */
function isWithin(value: number, operator: ValidationNode["operator"], first: number, second: number): boolean {
  if (Number.isNaN(first)) return true;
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
      const isBetween = value >= first && !(value > second);
      return operator === "notBetween" ? !isBetween : isBetween;
    }
  }
}
