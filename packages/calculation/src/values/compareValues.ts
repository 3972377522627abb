import { getLocale, inBrowserOrder } from "@zorvy/i18n";
import { FormulaError } from "./FormulaError.ts";
import type { Scalar } from "./Value.ts";

/** Made when it is needed: it loads tables, which an opening workbook shouldn't wait for. */
let collator: Intl.Collator | undefined;

/** Whether two numbers agree in the 15 digits that count. */
export function isSameNumber(first: number, second: number): boolean {
  if (first === second) return true;
  return Math.abs(first - second) < Math.abs(first) * 1e-14 && first.toPrecision(15) === second.toPrecision(15);
}

/** The small letter for a Latin or Cyrillic one, by its code. Other signs are themselves, and -1 stands for other letters. */
function toSmall(code: number): number {
  if (code < 0x80) return code > 64 && code < 91 ? code + 32 : code;
  if (code < 0x400 || code > 0x45f) return -1;
  return code >= 0x430 ? code : code + (code >= 0x410 ? 32 : 80);
}

/** Whether two texts are the same but for the case of their letters. */
export function isSameText(first: string, second: string): boolean {
  if (first === second) return true;
  if (first.length !== second.length || first === "") return false;
  // Where thousands of texts are gone through, most end differently.
  const [a, b] = [toSmall(first.charCodeAt(first.length - 1)), toSmall(second.charCodeAt(second.length - 1))];
  return (a === b || a < 0 || b < 0) && first.toLowerCase() === second.toLowerCase();
}

export function compareTexts(first: string, second: string): number {
  if (isSameText(first, second)) return 0;
  collator ??= new Intl.Collator("en", { sensitivity: "accent" });
  const locale = getLocale();
  return (
    collator.compare(inBrowserOrder(first, locale), inBrowserOrder(second, locale)) ||
    (first.toLowerCase() < second.toLowerCase() ? -1 : 1)
  );
}

function rankOf(value: Scalar): number {
  return typeof value === "number" ? 0 : typeof value === "string" ? 1 : typeof value === "boolean" ? 2 : 3;
}

/**
 * Orders values as formulas do: numbers, texts, booleans, and then errors. An empty cell counts as the zero, the empty text or
 * FALSE beside what it's compared with.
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
