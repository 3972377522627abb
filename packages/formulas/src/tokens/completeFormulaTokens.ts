import type { FormulaToken } from "../syntax/FormulaToken.ts";
import { validateFormulaTokens } from "./validateFormulaTokens.ts";

/** Adds missing closing brackets to the tokens of a formula. Returns `undefined` if it is still invalid. */
export function completeFormulaTokens(tokens: readonly FormulaToken[]): readonly FormulaToken[] | undefined {
  let open = 0;
  for (const { type } of tokens) open += type === "open-bracket" ? 1 : type === "close-bracket" ? -1 : 0;
  const whole = [...tokens];
  for (; open > 0; open--) whole.push({ type: "close-bracket", value: ")" });
  return validateFormulaTokens(whole) ? whole : undefined;
}
