import { dayNumberOf, START_OF_1904 } from "../formats/calendar.ts";
import { localCodesOf, SHORT_DATE_CODE, separatorsOf } from "../formats/formatLocales.ts";
import { LocaleNumberParser, type ParsedNumber } from "./LocaleNumberParser.ts";
import { parseDateText } from "./parseDateText.ts";
import { parseTimeText } from "./parseTimeText.ts";

export interface TypedTextOptions {
  /** The user's language, such as "ru". */
  readonly locale: string;
  /** The language in whose way numbers are written, where it is another one. */
  readonly numberLocale?: string;
  /** The same for dates. */
  readonly dateLocale?: string;
  /** Whether the workbook counts its days from 1904. */
  readonly date1904: boolean;
  /** The year of a date without one. */
  readonly currentYear: number;
}

/** What a text says as a number. */
export type TypedNumber =
  | (ParsedNumber & {
      readonly kind: "number";
      readonly hasPercentSymbol: boolean;
      /** "₽" also for "руб." and "р.", and so with others. */
      readonly currencySymbol: string | undefined;
      /** Whether the symbol was typed before the number. */
      readonly hasSymbolInFront: boolean;
    })
  /** With the code that shows the number as it was typed. */
  | { readonly kind: "fraction" | "time" | "date"; readonly value: number; readonly formatCode: string };

const CURRENCY = "[$€£¥₽₺₸]|руб\\.?|р\\.|TL|тг\\.?";
/** By the first letter of a currency that is written as a word. */
const SYMBOLS: Readonly<Record<string, string>> = { р: "₽", Р: "₽", T: "₺", t: "₺", т: "₸", Т: "₸" };
const BEFORE = new RegExp(`^([+-]?)\\s*(?:(${CURRENCY})|(%))\\s*`, "i");
const AFTER = new RegExp(`\\s*(?:(${CURRENCY})|(%))$`, "i");
/** Accountants put an amount below zero in brackets, with its currency or "%" inside or outside. */
const BRACKETS = /^([^\d()+-]*)\((?![+-])([^()]+)\)([^\d()]*)$/;
/** The sign that books have for it, which no keyboard has. */
const REAL_MINUS = /^(\D*)\u2212/;
/** Books set a sign apart from its number, and so do many lists of amounts. */
const SIGN_APART = /^([+-])\s+/;
/** Thousands in one language and decimals in another, which hardly any amount of money has three of. */
export const THOUSANDS_OR_DECIMALS = /^[+-]?[1-9]\d{0,2}[.,]\d{3}$/;
const FRACTION = /^(?:([+-])\s*)?(?:(\d+)\s+)?(\d{1,5})\/(\d{1,5})$/;
/** No number, date or time takes so many characters. */
const LONGEST = 100;
const parsers = new Map<string, LocaleNumberParser>();

/**
 * The number that a text stands for: a number with or without a currency or "%", a fraction behind a whole number, a
 * time, a date, or a date with a time. Anything else is none.
 */
export function parseTypedNumber(text: string, options: TypedTextOptions): TypedNumber | undefined {
  const trimmed = text.trim().replace(REAL_MINUS, "$1-");
  // Most texts are words.
  if (trimmed.length > LONGEST || !/\d/.test(trimmed)) return;
  return (
    parseNumber(trimmed.replace(BRACKETS, "-$1$2$3"), options.numberLocale ?? options.locale) ??
    parseFraction(trimmed, false) ??
    parseTime(trimmed, options.locale) ??
    parseDate(trimmed, options)
  );
}

/** Reads "1 1/2", and "1/2" too if that isn't to be a date. */
export function parseFraction(text: string, canStandAlone: boolean): TypedNumber | undefined {
  const [, sign, whole, numerator, denominator = ""] = FRACTION.exec(text.trim()) ?? [];
  if (!Number(denominator) || (!whole && !canStandAlone)) return;
  const value = Number(whole ?? 0) + Number(numerator) / Number(denominator);
  return {
    kind: "fraction",
    value: sign === "-" ? -value : value,
    formatCode: denominator.length > 1 ? "# ??/??" : "# ?/?",
  };
}

/** Reads a number with or without a currency or "%", and nothing else. */
export function parseNumber(text: string, locale: string): TypedNumber | undefined {
  const before = BEFORE.exec(text);
  const unmarked = before ? before[1] + text.slice(before[0].length) : text;
  const after = AFTER.exec(unmarked);
  const symbol = before?.[2] ?? after?.[1];
  const hasPercentSymbol = Boolean(before?.[3] ?? after?.[2]);
  if ((before && after) || (symbol && hasPercentSymbol)) return;
  const bare = (after ? unmarked.slice(0, after.index) : unmarked).replace(SIGN_APART, "$1");

  if (!parsers.has(locale)) parsers.set(locale, new LocaleNumberParser(locale));
  const { group } = separatorsOf(locale);
  // No keyboard has the blank that doesn't break.
  const grouped = /\s/.test(group) ? bare.replace(/(?<=\d)\s(?=\d{3}(?!\d))/g, group) : bare;
  const parsed = parsers.get(locale)!.parse(grouped);
  if (!parsed || (symbol && !parsed.hasGroupSeparator && THOUSANDS_OR_DECIMALS.test(bare))) return;
  return {
    ...parsed,
    kind: "number",
    // A hundredth of 99.4 would have a digit too many.
    value: hasPercentSymbol ? Number((parsed.value / 100).toPrecision(15)) : parsed.value,
    hasPercentSymbol,
    currencySymbol: symbol && (SYMBOLS[symbol[0]!] ?? symbol),
    hasSymbolInFront: !!before?.[2],
  };
}

function parseTime(text: string, locale: string): TypedNumber | undefined {
  const time = parseTimeText(text, locale);
  return time && { kind: "time", ...time };
}

function parseDate(text: string, options: TypedTextOptions): TypedNumber | undefined {
  const [, dateText = text, timeText] = /^(.+?)\s+(\d+:.*)$/.exec(text) ?? [];
  const date = parseDateText(dateText, { ...options, locale: options.dateLocale ?? options.locale });
  const time = timeText === undefined ? undefined : parseTimeText(timeText, options.locale);
  if (!date || (timeText !== undefined && !(time && time.value < 1))) return;
  const days = dayNumberOf(date.year, date.month - 1, date.day) - (options.date1904 ? START_OF_1904 : 0);
  if (days < 0) return;
  if (!time) return { kind: "date", value: days, formatCode: date.formatCode };
  const isShort = date.formatCode === SHORT_DATE_CODE;
  const dateCode = isShort ? localCodesOf(options.locale).shortDate : date.formatCode;
  // The built-in format for both is written in its reader's way too.
  const formatCode = isShort && time.formatCode === "h:mm" ? "m/d/yy h:mm" : `${dateCode} ${time.formatCode}`;
  return { kind: "date", value: days + time.value, formatCode };
}
