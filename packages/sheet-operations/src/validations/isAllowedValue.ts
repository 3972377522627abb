import { shiftFormulaRelative } from "@zorvy/formulas";
import { type CellPath, rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { cellsOfReference, loneReferenceOf } from "../references/cellsOfReference.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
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
    const [top = 0, left = 0] = validation.ranges[0] ?? [];
    const source = shiftFormulaRelative(formula1.v_, [Math.max(top, 0), Math.max(left, 0)], [row, col]);
    const items = listItems(model, sheet, source);
    return !items || items.some((item) => isSameValue(item, value));
  }
  const number = type === "textLength" ? String(value).length : value;
  if (!["whole", "decimal", "date", "time", "textLength"].includes(type ?? "")) return true;
  if (typeof number !== "number" || (type === "whole" && !Number.isInteger(number))) return false;
  return isWithin(number, operator, Number(formula1.v_), Number(formula2?.v_));
}

/** The texts of a list: written out, or those of its cells. Nothing if a formula finds them. */
function listItems(model: SpreadsheetModel, sheet: number, source: string): string[] | undefined {
  const written = /^"(.*)"$/s.exec(source)?.[1];
  if (written !== undefined) return written.replaceAll('""', '"').split(",");
  const cells = cellsOfReference(model, sheet, loneReferenceOf(source));
  if (!cells) return undefined;
  const items: string[] = [];
  model.worksheet[cells[0]]!.sheetData.walk(rangeOf(cells), (row, col) => {
    items.push(storedTextAt(model, [cells[0], row, col]));
  });
  return items;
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
