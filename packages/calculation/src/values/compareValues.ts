import { compareTexts } from "@zorvy/i18n";
import { FormulaError } from "./FormulaError.ts";
import type { Scalar } from "./Value.ts";

/** Whether two numbers agree in 15 significant digits. */
export function isSameNumber(first: number, second: number): boolean {
  if (first === second) return true;
  return Math.abs(first - second) < Math.abs(first) * 1e-14 && first.toPrecision(15) === second.toPrecision(15);
}

function rankOf(value: Scalar): number {
  return typeof value === "number" ? 0 : typeof value === "string" ? 1 : typeof value === "boolean" ? 2 : 3;
}

/**
 * Compares values in the order of formulas: numbers, text, booleans, and then errors. An empty cell counts as zero, an
 * empty string or FALSE, depending on the other value.
 */
export function compareValues(first: Scalar, second: Scalar): number {
  if (typeof first === "number" && typeof second === "number") {
    return isSameNumber(first, second) ? 0 : first < second ? -1 : 1;
  }
  const a = first ?? emptyBeside(second);
  const b = second ?? emptyBeside(first);
  const ranks = rankOf(a) - rankOf(b);
  if (ranks !== 0) return Math.sign(ranks);
  if (typeof a === "string") return compareTexts(a, b as string);
  if (a instanceof FormulaError) return 0;
  return Math.sign(Number(a) - Number(b));
}

function emptyBeside(other: Scalar): Scalar {
  return typeof other === "string" ? "" : typeof other === "boolean" ? false : 0;
}
