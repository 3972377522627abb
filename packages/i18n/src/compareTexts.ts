import { toBrowserSortKey } from "./createTextComparer.ts";
import { foldCase } from "./foldCase.ts";
import { getLocale } from "./locale.ts";

/** Created on first use: they load large tables, which shouldn't delay the opening of a workbook. */
const collators: { [language: string]: Intl.Collator } = {};

/**
 * Returns the lowercase code of an uppercase Latin or Cyrillic letter. Returns digits, punctuation and lowercase
 * letters unchanged, and -1 for all other characters.
 */
function toSmall(code: number): number {
  if (code < 0x80) return code > 64 && code < 91 ? code + 32 : code;
  if (code < 0x400 || code > 0x45f) return -1;
  return code >= 0x430 ? code : code + (code >= 0x410 ? 32 : 80);
}

/** Whether two strings are equal if case is ignored. */
export function isSameText(first: string, second: string): boolean {
  if (first === second) return true;
  if (first.length !== second.length || first === "") return false;
  // A cheap first check for searches in thousands of strings, most of which have different endings.
  const [a, b] = [toSmall(first.charCodeAt(first.length - 1)), toSmall(second.charCodeAt(second.length - 1))];
  if (a !== b && a >= 0 && b >= 0) return false;
  return foldCase(first) === foldCase(second);
}

/** Compares two strings as formulas do. Ignores case. */
export function compareTexts(first: string, second: string): number {
  if (isSameText(first, second)) return 0;
  const locale = getLocale();
  const language = locale === "tr" ? "tr" : "en";
  const collator = (collators[language] ??= new Intl.Collator(language, { sensitivity: "accent" }));
  return (
    collator.compare(toBrowserSortKey(first, locale), toBrowserSortKey(second, locale)) ||
    (foldCase(first) < foldCase(second) ? -1 : 1)
  );
}
