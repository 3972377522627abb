import { allowedLocales } from "@zorvy/i18n";
import { parseNumber, THOUSANDS_OR_DECIMALS } from "./parseTypedNumber.ts";

/** A number with decimals or several groups of digits, with whatever stands around it. No date looks so. */
const AMOUNT = /^\D*\d{1,3}(?:[.,\s]?\d{3})*[.,]\d+\D*$/;
/** As days, months, times, chapters and many codes are written, too. */
const SHORT = /^\d{1,2}[.,]\d+$/;

/**
 * The language in whose way the numbers of a table are written: the user's own, unless only another one reads all of
 * its amounts. A price of 4.5 beside one of 129.99 is no day in May.
 */
export function numberLocaleOf(texts: readonly string[], locale: string): string {
  const numbers = texts.map((text) => text.trim()).filter((text) => AMOUNT.test(text));
  const isClear = (text: string) => !SHORT.test(text) && !THOUSANDS_OR_DECIMALS.test(text);
  // Nearly always, and the rest takes as long again.
  if (numbers.every((text) => !isClear(text) || parseNumber(text, locale))) return locale;
  const locales = [locale, ...allowedLocales.filter((other) => other !== locale)];
  const amounts = numbers.filter((text) => locales.some((other) => parseNumber(text, other)));
  const reads = (all: readonly string[]) => (other: string) => all.every((text) => parseNumber(text, other));
  const able = locales.filter(reads(amounts.filter((text) => isClear(text) || parseNumber(text, locale))));
  if (able[0] === locale) return locale;
  return able.find(reads(amounts)) ?? able[0] ?? locale;
}
