/*
 * Calculates powers; zero needs a positive exponent, otherwise one of two errors results.
 */
import { DIV_ERROR, type FormulaError, NUM_ERROR } from "./FormulaError.ts";

export function raiseToPower(base: number, exponent: number): number | FormulaError {
  if (base === 0 && exponent <= 0) return exponent === 0 ? NUM_ERROR : DIV_ERROR;
  return base ** exponent;
}
