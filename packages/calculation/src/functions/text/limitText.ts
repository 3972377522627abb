import { type FormulaError, WRONG_VALUE } from "../../values/FormulaError.ts";

/** What a cell can hold. */
export const MOST_CHARACTERS = 32_767;

/** A text that a formula has put together, unless it's too long. */
export function limitText(text: string): string | FormulaError {
  return text.length > MOST_CHARACTERS ? WRONG_VALUE : text;
}
