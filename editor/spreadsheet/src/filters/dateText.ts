import { dayNumberOf, localCodesOf, numberFormatterOf, parseDateText } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";

export type DateFault = "date_error" | "date_before_min_error";

/** Reads a date as a cell does: the number of its day, counted from 1900. */
export function readDateText(text: string, now: Date): number | DateFault {
  const options = { locale: getLocale(), currentYear: now.getFullYear(), allowsEarlyYears: true };
  const date = parseDateText(text, options);
  if (!date) return "date_error";
  return date.year < 1900 ? "date_before_min_error" : dayNumberOf(date.year, date.month - 1, date.day);
}

/** The short date of the user's language. */
export function toDateText(days: number): string {
  const locale = getLocale();
  return numberFormatterOf(localCodesOf(locale).shortDate, { locale, date1904: false })(Math.floor(days)).value;
}
