import { type FormulaError, VALUE_ERROR } from "../../values/FormulaError.ts";

/** The maximum length of a cell's text. */
export const MAX_CHARACTERS = 32_767;

/** Returns a calculated string, or an error if it is too long. */
export function toResultText(text: string): string | FormulaError {
  return text.length > MAX_CHARACTERS ? VALUE_ERROR : text;
}
