import { allowedLocales } from "@zorvy/i18n";
import { parseDateText } from "./parseDateText.ts";
import { AMBIGUOUS_SEPARATOR, parseNumber } from "./parseTypedNumber.ts";

/** Matches a number with decimals or several groups of digits, and any text around it. Dates don't have this form. */
const AMOUNT = /^\D*\d{1,3}(?:[.,\s]?\d{3})*[.,]\d+\D*$/;
/** Matches numbers that could also be days, months, times, chapters or codes. */
const SHORT = /^\d{1,2}[.,]\d+$/;
/**
 * Matches a date that ends with its year, optionally with a time. Dates that begin with their year are the same in all
 * languages.
 */
const DATE = /^((?:\d{1,2}|\p{L}+\.?)[\s./-]+(?:\d{1,2}|\p{L}+\.?),?[\s./-]+\d{4})(?:\s+\d+:.*)?$/u;

/**
 * Returns the language whose notation the numbers of a table have: the user's own, unless only another one can parse
 * all amounts. If a column also contains 129.99, then 4.5 is a price and not a day in May.
 */
export function numberLocaleOf(texts: readonly string[], locale: string): string {
  const numbers = texts.map((text) => text.trim()).filter((text) => AMOUNT.test(text));
  const isClear = (text: string) => !SHORT.test(text) && !AMBIGUOUS_SEPARATOR.test(text);
  // A fast path for nearly all tables, as the rest takes as long again.
  if (numbers.every((text) => !isClear(text) || parseNumber(text, locale))) return locale;
  const locales = ownFirst(locale);
  const amounts = numbers.filter((text) => locales.some((other) => parseNumber(text, other)));
  const reads = (all: readonly string[]) => (other: string) => all.every((text) => parseNumber(text, other));
  const able = locales.filter(reads(amounts.filter((text) => isClear(text) || parseNumber(text, locale))));
  if (able[0] === locale) return locale;
  return able.find(reads(amounts)) ?? able[0] ?? locale;
}

/**
 * Like `numberLocaleOf` for dates: if a column also contains 09/30/2026, then 10/12/2026 is in October, even if the day
 * comes first in the user's language.
 */
export function dateLocaleOf(texts: readonly string[], locale: string): string {
  const dates = texts.flatMap((text) => DATE.exec(text.trim())?.[1] ?? []);
  const reads = (text: string, other: string) => parseDateText(text, { locale: other, currentYear: 0 }) !== undefined;
  if (dates.every((text) => reads(text, locale))) return locale;
  // "en" may have the day first, depending on the user's region.
  const locales = [...ownFirst(locale), "en-US"];
  const known = dates.filter((text) => locales.some((other) => reads(text, other)));
  return locales.find((other) => known.every((text) => reads(text, other))) ?? locale;
}

function ownFirst(locale: string): readonly string[] {
  return [locale, ...allowedLocales.filter((other) => other !== locale)];
}
