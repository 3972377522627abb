import type { FormulaToken } from "../syntax/FormulaToken.ts";
import { type TokenizeOptions, tokenizeFormula } from "./tokenizeFormula.ts";
import { validateFormulaTokens } from "./validateFormulaTokens.ts";
import { isSingleFunction } from "./writeImplicitIntersection.ts";

export interface FixOptions extends TokenizeOptions {
  /** Adds the closing brackets that were left out, if that makes the formula whole. */
  readonly autoFix?: boolean;
}

/** Whether a cell's text is a formula. "=" alone is one only while it is being typed. */
export function isFormulaText(text: string, isBeingTyped = false): boolean {
  return text.startsWith("=") && (isBeingTyped || text.length > 1);
}

/** The tokens of a formula without its "=", and whether they make a whole one. */
export function tokenizeAndFixFormula(
  formula: string,
  options: FixOptions = {},
): { tokens: FormulaToken[]; valid: boolean } {
  const tokens = tokenizeFormula(formula, options);
  const valid = validateFormulaTokens(tokens);
  if (valid || !options.autoFix || options.immutable) return { tokens, valid };
  let open = 0;
  for (const { type } of tokens) open += type === "open-bracket" ? 1 : type === "close-bracket" ? -1 : 0;
  const repaired = [...tokens];
  for (; open > 0; open--) repaired.push({ type: "close-bracket", value: ")" });
  return validateFormulaTokens(repaired) ? { tokens: repaired, valid: true } : { tokens, valid };
}

/** A cell's text, with its "=", in the form in which it is stored. What isn't a valid formula comes back as it was. */
export function normalizeFormula(
  text: string,
  options: Pick<FixOptions, "autoFix" | "implicitIntersectionFormat"> = {},
): { value: string; valid: boolean; hadAtInOriginalFormula: boolean } {
  const formula = isFormulaText(text) ? text.slice(1) : "";
  const { tokens, valid } = tokenizeAndFixFormula(formula, { ...options, convertFunctionNamesToUpperCase: true });
  if (!valid) return { value: text, valid, hadAtInOriginalFormula: false };
  const value = `=${tokens.map((token) => token.value).join("")}`;
  return { value, valid, hadAtInOriginalFormula: tokens.some(isSingleFunction) };
}
