import { dayNumberOf, numberFormatterOf, parseDateText } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";

export type DateFault = "date_error" | "date_before_min_error";

/** As the filter writes dates, whatever a point means in numbers. */
const WRITTEN = /^\s*\d+\.\d+\.\d+\s*$/;

/** Reads a date as a cell does, or as the filter writes it: the number of its day, counted from 1900. */
export function readDateText(text: string, now: Date): number | DateFault {
  const locale = WRITTEN.test(text) ? "ru" : getLocale();
  const date = parseDateText(text, { locale, currentYear: now.getFullYear(), allowsEarlyYears: true });
  if (!date) return "date_error";
  return date.year < 1900 ? "date_before_min_error" : dayNumberOf(date.year, date.month - 1, date.day);
}

/** The filter writes dates in one way in all languages. */
export function toDateText(days: number): string {
  return numberFormatterOf("dd.mm.yyyy", { locale: getLocale(), date1904: false })(Math.floor(days)).value;
}
