import { canEndOperand, type FormulaToken } from "../syntax/FormulaToken.ts";
import { tokenizeFormula } from "./tokenizeFormula.ts";

/**
 * Writes the shares of a typed formula as all programs know them: `A1*%15` as `A1*15%`. Turkish has the sign before the
 * number, in cells too.
 */
export function percentsBehind(formula: string, decimalSeparator: "." | ","): string {
  if (!formula.includes("%")) return formula;
  const tokens: FormulaToken[] = [];
  for (const token of tokenizeFormula(formula, { immutable: true, decimalSeparator })) {
    const [before, last] = [tokens.at(-2)?.type, tokens.at(-1)?.type];
    const isShare = token.type === "number" && last === "percent" && !canEndOperand(before);
    tokens.splice(isShare ? -1 : tokens.length, 0, token);
  }
  return tokens.map(({ value }) => value).join("");
}
