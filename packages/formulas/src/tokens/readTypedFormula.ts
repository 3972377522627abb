import { formulaSeparatorsOf } from "../language/formulaSeparators.ts";
import type { FormulaToken } from "../syntax/FormulaToken.ts";
import { closeOpenRanges } from "./closeOpenRanges.ts";
import { completeFormulaTokens } from "./completeFormulaTokens.ts";
import { movePercentSigns } from "./movePercentSigns.ts";
import { tokenizeFormula } from "./tokenizeFormula.ts";
import { translateFormula } from "./translateFormula.ts";

/**
 * Translates a typed formula to English, both without "=". Returns `undefined` if it isn't valid in the user's
 * language. If the decimal separator is a comma, commas can't separate arguments: `ROUND(A1,1)` would be interpreted in
 * another way than `SUM(A1,B1)`.
 */
export function readTypedFormula(typed: string, locale: string): string | undefined {
  const separators = formulaSeparatorsOf(locale);
  const formula = movePercentSigns(closeOpenRanges(typed, separators.decimal), separators.decimal);
  let isInArray = false;
  /** Returns the type that the token has in English. */
  const typeOf = ({ type, value }: FormulaToken): FormulaToken["type"] => {
    if (type === "array-open" || type === "array-close") isInArray = type === "array-open";
    if (value === (isInArray ? separators.arrayColumn : separators.argument)) return "comma";
    if (isInArray && value === separators.arrayRow) return "semicolon";
    return type === "comma" || type === "semicolon" ? "not-defined" : type;
  };
  const tokens = tokenizeFormula(formula, { immutable: true, decimalSeparator: separators.decimal });
  const isWhole = completeFormulaTokens(tokens.map((token) => ({ ...token, type: typeOf(token) })));
  return isWhole && translateFormula(formula, locale, "en");
}
