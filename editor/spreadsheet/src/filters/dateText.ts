import { dayNumberOf, localDateFormatsOf, numberFormatterOf, parseDateText } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";

export type DateError = "date_error" | "date_before_min_error";

/** Parses a date like a cell. Returns the number of days since 1900. */
export function parseDateInput(text: string, now: Date): number | DateError {
  const date = parseDateText(text, { locale: getLocale(), currentYear: now.getFullYear(), allowsEarlyYears: true });
  if (!date) return "date_error";
  return date.year < 1900 ? "date_before_min_error" : dayNumberOf(date.year, date.month - 1, date.day);
}

/** Formats a date in the short format of the user's language. */
export function formatDateInput(days: number): string {
  return numberFormatterOf(localDateFormatsOf(getLocale()).shortDate, { locale: getLocale(), date1904: false })(
    Math.floor(days),
  ).value;
}
