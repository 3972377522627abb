import { dateLocale, getLocale } from "./locale.ts";

/** Starts with January. */
export const KAZAKH_MONTHS = "қаңтар ақпан наурыз сәуір мамыр маусым шілде тамыз қыркүйек қазан қараша желтоқсан".split(
  " ",
);

/**
 * The locale for formatting numeric dates and times with `Intl`. Chromium has no Kazakh data, but the Russian formats
 * are the same.
 */
export function numericDateLocale(): string {
  return getLocale() === "kk" ? "ru" : dateLocale();
}

/** Formats a date as "24 декабря", with the year unless it is the year of `now`. */
export function formatDay(time: number, now = Date.now()): string {
  const date = new Date(time);
  const hasYear = date.getFullYear() !== new Date(now).getFullYear();
  if (getLocale() === "kk") {
    return `${hasYear ? `${date.getFullYear()} ж. ` : ""}${date.getDate()} ${KAZAKH_MONTHS[date.getMonth()]}`;
  }
  return date.toLocaleDateString(dateLocale(), {
    day: "numeric",
    month: "long",
    year: hasYear ? "numeric" : undefined,
  });
}

/** Formats a date as "24 дек." */
export function formatShortDay(time: number): string {
  const date = new Date(time);
  if (getLocale() === "kk") return `${date.getDate()} ${KAZAKH_MONTHS[date.getMonth()]!.slice(0, 3)}.`;
  return date.toLocaleDateString(dateLocale(), { day: "numeric", month: "short" });
}

/** Formats a time as "09:05" or "09:05:30". */
export function formatTime(time: number, hasSeconds = false): string {
  return new Date(time).toLocaleTimeString(numericDateLocale(), { timeStyle: hasSeconds ? "medium" : "short" });
}

/** Formats a date and time as "24.12.2026, 09:05" or "24.12.2026, 09:05:30". */
export function formatDateTime(time: number, hasSeconds = false): string {
  const date = new Date(time).toLocaleDateString(numericDateLocale(), {
    year: "numeric",
    month: "2-digit",
    day: "2-digit",
  });
  return `${date}, ${formatTime(time, hasSeconds)}`;
}
