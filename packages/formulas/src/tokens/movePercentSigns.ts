import { canEndOperand, type FormulaToken } from "../syntax/FormulaToken.ts";
import { tokenizeFormula } from "./tokenizeFormula.ts";

/**
 * Moves percent signs after their numbers, as all programs expect: `A1*%15` becomes `A1*15%`. In Turkish, they are
 * written before the number.
 */
export function movePercentSigns(formula: string, decimalSeparator: "." | ","): string {
  if (!formula.includes("%")) return formula;
  const tokens: FormulaToken[] = [];
  for (const token of tokenizeFormula(formula, { immutable: true, decimalSeparator })) {
    const [before, last] = [tokens.at(-2)?.type, tokens.at(-1)?.type];
    const isShare = token.type === "number" && last === "percent" && !canEndOperand(before);
    tokens.splice(isShare ? -1 : tokens.length, 0, token);
  }
  return tokens.map(({ value }) => value).join("");
}
