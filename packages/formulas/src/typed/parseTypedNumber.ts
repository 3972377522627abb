import { dayNumberOf, START_OF_1904 } from "../formats/calendar.ts";
import { localDateFormatsOf, SHORT_DATE_CODE, separatorsOf } from "../formats/formatLocales.ts";
import { LocaleNumberParser, type ParsedNumber } from "./LocaleNumberParser.ts";
import { parseDateText } from "./parseDateText.ts";
import { parseTimeText } from "./parseTimeText.ts";

export interface TypedTextOptions {
  /** The user's language, such as "ru". */
  readonly locale: string;
  /** The language of the number notation, if it differs from `locale`. */
  readonly numberLocale?: string;
  /** The language of the date notation, if it differs from `locale`. */
  readonly dateLocale?: string;
  /** Whether dates of the workbook are counted from 1904. */
  readonly date1904: boolean;
  /** The year for dates without one. */
  readonly currentYear: number;
}

/** The value of a text that was parsed as a number. */
export type TypedNumber =
  | (ParsedNumber & {
      readonly kind: "number";
      readonly hasPercentSymbol: boolean;
      /** Always a symbol: "₽" for "руб." and "р.", and so on. */
      readonly currencySymbol: string | undefined;
      /** Whether the symbol was typed before the number. */
      readonly hasSymbolInFront: boolean;
    })
  /** `formatCode` shows the number as it was typed. */
  | { readonly kind: "fraction" | "time" | "date"; readonly value: number; readonly formatCode: string };

const CURRENCY = "[$€£¥₽₺₸]|руб\\.?|р\\.|TL|тг\\.?";
/** Currency symbols by the first letter of the currency's name. */
const SYMBOLS: Readonly<Record<string, string>> = { р: "₽", Р: "₽", T: "₺", t: "₺", т: "₸", Т: "₸" };
const BEFORE = new RegExp(`^([+-]?)\\s*(?:(${CURRENCY})|(%))\\s*`, "i");
const AFTER = new RegExp(`\\s*(?:(${CURRENCY})|(%))$`, "i");
/** In accounting, negative amounts are in brackets, with the currency or "%" inside or outside. */
const BRACKETS = /^([^\d()+-]*)\((?![+-])([^()]+)\)([^\d()]*)$/;
/** The typographic minus sign, which keyboards don't have. */
const REAL_MINUS = /^(\D*)\u2212/;
/** In printed text, a sign is often separated from its number by a space. */
const SIGN_APART = /^([+-])\s+/;
/**
 * Numbers that have a thousands separator in one language, but three decimals in another, which amounts of money rarely
 * have.
 */
export const AMBIGUOUS_SEPARATOR = /^[+-]?[1-9]\d{0,2}[.,]\d{3}$/;
const FRACTION = /^(?:([+-])\s*)?(?:(\d+)\s+)?(\d{1,5})\/(\d{1,5})$/;
/** Longer text is never a number, date or time. */
const MAX_LENGTH = 100;
const parsers = new Map<string, LocaleNumberParser>();

/**
 * Parses typed text: a number with or without a currency or "%", a fraction with an integer, a time, a date, or a date
 * with a time. Returns `undefined` for anything else.
 */
export function parseTypedNumber(text: string, options: TypedTextOptions): TypedNumber | undefined {
  const trimmed = text.trim().replace(REAL_MINUS, "$1-");
  // A fast exit, as most typed text consists of words.
  if (trimmed.length > MAX_LENGTH || !/\d/.test(trimmed)) return;
  return (
    parseNumber(trimmed.replace(BRACKETS, "-$1$2$3"), options.numberLocale ?? options.locale) ??
    parseFraction(trimmed, false) ??
    parseTime(trimmed, options.locale) ??
    parseDate(trimmed, options)
  );
}

/** Parses "1 1/2" and, with `canStandAlone`, also "1/2", which could otherwise be a date. */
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

/** Parses a number with or without a currency or "%". */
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
  // Users type ordinary spaces instead of non-breaking ones.
  const grouped = /\s/.test(group) ? bare.replace(/(?<=\d)\s(?=\d{3}(?!\d))/g, group) : bare;
  const parsed = parsers.get(locale)!.parse(grouped);
  if (!parsed || (symbol && !parsed.hasGroupSeparator && AMBIGUOUS_SEPARATOR.test(bare))) return;
  return {
    ...parsed,
    kind: "number",
    // Corrects the rounding error of the division, for example for 99.4 %.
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
  const dateCode = isShort ? localDateFormatsOf(options.locale).shortDate : date.formatCode;
  // The built-in format for a date with a time also depends on the user's language.
  const formatCode = isShort && time.formatCode === "h:mm" ? "m/d/yy h:mm" : `${dateCode} ${time.formatCode}`;
  return { kind: "date", value: days + time.value, formatCode };
}
