import { foldCase } from "./foldCase.ts";
import { getLocale } from "./locale.ts";
import { inBrowserOrder } from "./textComparer.ts";

/** Made when they are needed: they load tables, which an opening workbook shouldn't wait for. */
const collators: { [language: string]: Intl.Collator } = {};

/**
 * The small letter for a Latin or Cyrillic one, by its code. Other signs are themselves, and -1 stands for other
 * letters.
 */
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
  if (a !== b && a >= 0 && b >= 0) return false;
  return foldCase(first) === foldCase(second);
}

/** The order of two texts in formulas. */
export function compareTexts(first: string, second: string): number {
  if (isSameText(first, second)) return 0;
  const locale = getLocale();
  const language = locale === "tr" ? "tr" : "en";
  const collator = (collators[language] ??= new Intl.Collator(language, { sensitivity: "accent" }));
  return (
    collator.compare(inBrowserOrder(first, locale), inBrowserOrder(second, locale)) ||
    (foldCase(first) < foldCase(second) ? -1 : 1)
  );
}
