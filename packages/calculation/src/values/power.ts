/*
 * Raises to a power, with separate errors for 0^0 and zero to negative powers.
 */
import { DIVISION_BY_ZERO, type FormulaError, WRONG_NUMBER } from "./FormulaError.ts";

export function power(base: number, exponent: number): number | FormulaError {
  if (base === 0 && exponent <= 0) return exponent === 0 ? WRONG_NUMBER : DIVISION_BY_ZERO;
  return base ** exponent;
}
