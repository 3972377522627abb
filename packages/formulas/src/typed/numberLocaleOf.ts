import { allowedLocales } from "@zorvy/i18n";
import { parseNumber } from "./parseTypedNumber.ts";

/** A number with decimals or several groups of digits, with whatever stands around it. No date looks so. */
const AMOUNT = /^\D*\d{1,3}(?:[.,\s]?\d{3})*[.,]\d+\D*$/;
/** As days, times and chapters are written, too. */
const SHORT = /^\d{1,2}[.,][0-5]?\d$/;

/**
 * The language in whose way the numbers of a table are written: the user's own, unless only another one reads all of its amounts.
 * A price of 4.5 beside one of 129.99 is no day in May.
 */
export function numberLocaleOf(texts: readonly string[], locale: string): string {
  const amounts = texts.map((text) => text.trim()).filter((text) => AMOUNT.test(text) && !SHORT.test(text));
  // Nearly always, and the rest takes as long again.
  if (amounts.every((text) => parseNumber(text, locale))) return locale;
  const locales = [locale, ...allowedLocales.filter((other) => other !== locale)];
  const readable = amounts.filter((text) => locales.some((other) => parseNumber(text, other)));
  return locales.find((other) => readable.every((text) => parseNumber(text, other))) ?? locale;
}
