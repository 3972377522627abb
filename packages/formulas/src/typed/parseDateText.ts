import { foldCase } from "@zorvy/i18n";
import { dayNumberOf } from "../formats/calendar.ts";
import {
  dateSeparatorOf,
  getLocaleDateNames,
  localDateFormatsOf,
  SHORT_DATE_CODE,
  separatorsOf,
} from "../formats/formatLocales.ts";

export interface ParsedDate {
  readonly year: number;
  /** Counted from 1. */
  readonly month: number;
  readonly day: number;
  /** The number format that shows the date as it was typed. */
  readonly formatCode: string;
}

export interface DateTextOptions {
  readonly locale: string;
  /** The year for dates without one. */
  readonly currentYear: number;
  readonly allowsEarlyYears?: boolean;
}

const PART = String.raw`(\d{1,4}|\p{L}+\.?)`;
const SEPARATOR = String.raw`(\s*[./-]\s*|,?\s+)`;
/** The word after a year in Russian and Kazakh. */
const YEAR_SIGN = String.raw`(\s*[гж]\.|\s+(?:года|жылғы))?`;
const DATE = new RegExp(`^${PART}${YEAR_SIGN}${SEPARATOR}${PART}(?:${SEPARATOR}${PART})?${YEAR_SIGN}$`, "u");
const WORD_FIRST = /^(\p{L}+)(,?\s+)(.+)$/u;
const WORD_LAST = /^(.+?)(,?\s+)(\p{L}+)$/u;
/** Two-digit years up to this one belong to the current century. */
const LAST_SHORT_YEAR = 29;

type Field = "d" | "m" | "y";

/**
 * Parses a date in the order and with the names of a language: "15.03.2024", "15 марта", "2024-03-15". A weekday may
 * come before or after it, as in "Friday, March 15, 2024".
 */
export function parseDateText(text: string, options: DateTextOptions): ParsedDate | undefined {
  const { locale } = options;
  const trimmed = text.trim();
  const date = parseDay(trimmed, options);
  if (date) return date;
  const isFirst = WORD_FIRST.test(trimmed);
  const [, start = "", gap = "", end = ""] = (isFirst ? WORD_FIRST : WORD_LAST).exec(trimmed) ?? [];
  const day = parseDay(isFirst ? end : start, options);
  if (!day) return;
  const weekday = (dayNumberOf(day.year, day.month - 1, day.day) + 6) % 7;
  const name = getLocaleDateNames(locale).daysOfWeek.full.at(weekday)!;
  if (plain(name, locale) !== plain(isFirst ? start : end, locale)) return;
  const code = day.formatCode === SHORT_DATE_CODE ? localDateFormatsOf(locale).shortDate : day.formatCode;
  return { ...day, formatCode: isFirst ? `dddd${gap}${code}` : `${code}${gap}dddd` };
}

function parseDay(text: string, { locale, currentYear, allowsEarlyYears }: DateTextOptions): ParsedDate | undefined {
  const match = DATE.exec(text);
  if (!match) return;
  const [, first = "", firstSign = "", separator = "", second = "", separator2 = "", third, lastSign = ""] = match;
  const parts = third === undefined ? [first, second] : [first, second, third];
  const names = parts.map((part) => (/^\d/.test(part) ? undefined : monthNamed(part, locale)));
  const isNumeric = parts.every((part) => /^\d/.test(part));
  if (isNumeric && (!separator.trim() || (third && !separator2.trim()))) return;
  // If the decimal separator is a point, "1.5" is a number and "1.2.3" a version.
  if (isNumeric && separator === separatorsOf(locale).decimal) return;
  const fields = fieldsOf(parts, names, locale);
  if (!fields || (firstSign && fields[0] !== "y") || (lastSign && fields.at(-1) !== "y")) return;

  const read = (field: Field) => {
    const at = fields.indexOf(field);
    return at < 0 ? undefined : (names[at] ?? Number(parts[at]));
  };
  const yearText = parts[fields.indexOf("y")];
  // "1.2.3" is the number of a clause or a version.
  if (yearText?.length === 1) return;
  const year = yearText === undefined ? currentYear : fullYear(yearText);
  const [month = 0, day = 1] = [read("m"), read("d")];
  const date = new Date(Date.UTC(2000, 0, 1));
  date.setUTCFullYear(year, month - 1, day);
  if (date.getUTCMonth() !== month - 1 || date.getUTCDate() !== day) return;
  if (year < 1900 && !allowsEarlyYears) return;

  const codes = fields.map((field, at) => {
    if (field === "y") return "yyyy";
    // A date that consists only of digits has two for each part, so that it can't be confused with a number. Next to a
    // word, a day keeps its typed form.
    if (!names[at]) return isNumeric || parts[at]!.startsWith("0") ? field.repeat(2) : field;
    return isShortName(parts[at]!, locale) ? "mmm" : "mmmm";
  });
  const quote = (sign: string) => sign.replace(/\S+/, '"$&"');
  // An unescaped slash represents the date separator of the language.
  const stroke = dateSeparatorOf(locale) === "/" ? "/" : "\\/";
  const [between, between2] = [separator, separator2].map((text) => text.replace("/", stroke));
  const typed =
    codes[0] + quote(firstSign) + between + codes[1] + (third ? between2 + codes[2]! : "") + quote(lastSign);
  const isLocal = isNumeric && typed.replace(/dd?/, "d").replace("mm", "m") === localShortDate(locale);
  return { year, month, day, formatCode: isLocal ? SHORT_DATE_CODE : typed };
}

function localShortDate(locale: string): string {
  return localDateFormatsOf(locale).shortDate.replace("dd", "d").replace("mm", "m");
}

/** Returns the meaning of each part, or `undefined` if they aren't a date. */
function fieldsOf(
  parts: readonly string[],
  names: readonly (number | undefined)[],
  locale: string,
): readonly Field[] | undefined {
  const isYear = (at: number) => parts[at]!.length > 2 && names[at] === undefined;
  const nameAt = names.findIndex(Boolean);
  if (parts.some((part, at) => !/^\d/.test(part) && at !== nameAt)) return;
  const isMonthFirst = localDateFormatsOf(locale).shortDate.startsWith("m");
  if (parts.length === 3) {
    if (isYear(0)) return nameAt === 2 ? ["y", "d", "m"] : ["y", "m", "d"];
    if (nameAt === 2) return;
    return nameAt === 0 || (nameAt < 0 && isMonthFirst) ? ["m", "d", "y"] : ["d", "m", "y"];
  }
  if (isYear(0)) return ["y", "m"];
  if (isYear(1)) return ["m", "y"];
  if (nameAt === 0) return locale === "en" ? ["m", "d"] : ["m", "y"];
  return nameAt < 0 && isMonthFirst ? ["m", "d"] : ["d", "m"];
}

function fullYear(text: string): number {
  const year = Number(text);
  return text.length > 2 ? year : year + (year > LAST_SHORT_YEAR ? 1900 : 2000);
}

const plain = (name: string, locale: string) => foldCase(name.replace(".", ""), locale);

/** Returns the number of a month, counted from 1, by its full or abbreviated name, or `undefined`. */
function monthNamed(word: string, locale: string): number | undefined {
  const { full, fullFirst, short } = getLocaleDateNames(locale).months;
  for (const names of [full, fullFirst, short]) {
    const month = names.findIndex((name) => plain(name, locale) === plain(word, locale));
    if (month >= 0) return month + 1;
  }
}

function isShortName(word: string, locale: string): boolean {
  return getLocaleDateNames(locale).months.short.some((name) => plain(name, locale) === plain(word, locale));
}
