import { type FormulaError, WRONG_VALUE } from "../../values/FormulaError.ts";

/** The maximum length of a cell's text. */
export const MOST_CHARACTERS = 32_767;

/** Returns a calculated string, or an error if it is too long. */
export function limitText(text: string): string | FormulaError {
  return text.length > MOST_CHARACTERS ? WRONG_VALUE : text;
}
