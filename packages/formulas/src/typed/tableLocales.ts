import { allowedLocales } from "@zorvy/i18n";
import { parseDateText } from "./parseDateText.ts";
import { parseNumber, THOUSANDS_OR_DECIMALS } from "./parseTypedNumber.ts";

/** A number with decimals or several groups of digits, with whatever stands around it. No date looks so. */
const AMOUNT = /^\D*\d{1,3}(?:[.,\s]?\d{3})*[.,]\d+\D*$/;
/** As days, months, times, chapters and many codes are written, too. */
const SHORT = /^\d{1,2}[.,]\d+$/;
/**
 * A date that ends with its year, and perhaps a time behind it. One that begins with its year reads alike everywhere.
 */
const DATE = /^((?:\d{1,2}|\p{L}+\.?)[\s./-]+(?:\d{1,2}|\p{L}+\.?),?[\s./-]+\d{4})(?:\s+\d+:.*)?$/u;

/**
 * The language in whose way the numbers of a table are written: the user's own, unless only another one reads all of
 * its amounts. A price of 4.5 beside one of 129.99 is no day in May.
 */
export function numberLocaleOf(texts: readonly string[], locale: string): string {
  const numbers = texts.map((text) => text.trim()).filter((text) => AMOUNT.test(text));
  const isClear = (text: string) => !SHORT.test(text) && !THOUSANDS_OR_DECIMALS.test(text);
  // Nearly always, and the rest takes as long again.
  if (numbers.every((text) => !isClear(text) || parseNumber(text, locale))) return locale;
  const locales = ownFirst(locale);
  const amounts = numbers.filter((text) => locales.some((other) => parseNumber(text, other)));
  const reads = (all: readonly string[]) => (other: string) => all.every((text) => parseNumber(text, other));
  const able = locales.filter(reads(amounts.filter((text) => isClear(text) || parseNumber(text, locale))));
  if (able[0] === locale) return locale;
  return able.find(reads(amounts)) ?? able[0] ?? locale;
}

/**
 * The same for the dates of a table: 10/12/2026 beside 09/30/2026 is no day in December, wherever the user's own
 * language would say so.
 */
export function dateLocaleOf(texts: readonly string[], locale: string): string {
  const dates = texts.flatMap((text) => DATE.exec(text.trim())?.[1] ?? []);
  const reads = (text: string, other: string) => parseDateText(text, { locale: other, currentYear: 0 }) !== undefined;
  if (dates.every((text) => reads(text, locale))) return locale;
  // English has the day first for users of other regions.
  const locales = [...ownFirst(locale), "en-US"];
  const known = dates.filter((text) => locales.some((other) => reads(text, other)));
  return locales.find((other) => known.every((text) => reads(text, other))) ?? locale;
}

function ownFirst(locale: string): readonly string[] {
  return [locale, ...allowedLocales.filter((other) => other !== locale)];
}
