/*
 * Holds the format codes offered for dates, times and fractions. Date codes depend on the
 * language, while the other lists are the same for all.
 */
import { dateLocale } from "@zorvy/i18n";
import { SHORT_DATE_CODE } from "./formatLocales.ts";

const RUSSIAN_DATES = [
  "dd\\.mm",
  "dd\\.mm\\.yy",
  'd mmmm yyyy" г."',
  'dddd, d mmmm yyyy" г."',
  "dd\\.mm\\.yy hh:mm",
  "dd\\.mm\\.yy h:mm am/pm",
  "yyyy-mm-dd",
  "dd\\.m",
  "dd\\.m\\.yy",
  "dd\\.m\\.yyyy",
  "mmm-yy",
  "dd-mmm",
  "dd-mmm-yyyy",
  'dd mmm yy" г."',
  "mmmm",
  "mmmm yyyy",
];
const ENGLISH_DATES = [
  "mm/dd",
  "mm/dd/yy",
  "mmmm d, yyyy",
  "dddd, mmmm d, yyyy",
  "mm/dd/yy hh:mm",
  "mm/dd/yy h:mm am/pm",
  "yyyy-mm-dd",
  "m/d",
  "m/d/yy",
  "mm/dd/yyyy",
  "mmm-yy",
  "dd-mmm",
  "dd-mmm-yyyy",
  "mmm d, yy",
  "mmmm",
  "mmmm yyyy",
];

/** Returns the date formats of a language. The first one is the default. */
export function dateFormatsOf(locale: string): readonly string[] {
  // British formats are the English ones with day and month swapped around a slash: "mm/dd/yy"
  // becomes "dd/mm/yy", but "mmmm d, yyyy" stays. Languages without a list get just the short
  // date.
  const dates = {
    ru: RUSSIAN_DATES,
    en: ENGLISH_DATES,
    "en-GB": ENGLISH_DATES.map((code) => code.replace(/(m+)\/(d+)/, "$2/$1")),
  };
  return [SHORT_DATE_CODE, ...(dates[dateLocale(locale) as keyof typeof dates] ?? [])];
}

/**
 * None has a day, a year or a month name, which would make `formatKindOf` return "date".
 */
export const timeFormats: readonly string[] = [
  "h:mm:ss",
  "h:mm",
  "h:mm AM/PM",
  "h:mm:ss AM/PM",
  "mm:ss",
  "mm:ss.0",
  "[h]:mm:ss",
  "[h]:mm",
];

/** Fractions with a maximum number of digits, or with a fixed denominator. */
export const fractionFormats: readonly string[] = [
  "# ?/?",
  "# ??/??",
  "# ???/???",
  "# ?/2",
  "# ?/4",
  "# ?/8",
  "# ??/16",
  "# ?/10",
  "# ??/100",
];
