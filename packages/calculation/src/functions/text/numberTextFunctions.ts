/*
 * Converts between numbers and their written forms: one group of functions formats numbers through
 * format codes, the other parses text into numbers, dates and times. The locale of the context
 * selects separators and currency. Text that cannot be parsed gives a value error.
 */
import { formatAsText, numberFormatterOf, separatorsOf } from "@zorvy/formulas";
import { parseTypedText, toNumber, toText } from "../../values/convert.ts";
import { type FormulaError, VALUE_ERROR } from "../../values/FormulaError.ts";
import type { Scalar, Value } from "../../values/Value.ts";
import type { CallContext, FunctionGroup } from "../FunctionImplementation.ts";
import { roundToDigits } from "../math/roundingFunctions.ts";

const MAX_DECIMALS = 127;

/**
 * Stricter than Number, which would also accept "", "0x10" or "Infinity".
 */
const NUMBER = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;

/** The currency format of each language, around the code of a number. */
const MONEY: Readonly<Record<string, (code: string) => string>> = {
  ru: (code) => `${code} "₽"`,
  kk: (code) => `${code} "₸"`,
  tr: (code) => `"₺"${code}`,
};

/**
 * The second section formats negative numbers, with parentheses instead of a minus sign.
 */
const dollars = (code: string) => `"$"${code};("$"${code})`;

/** Formats a number with a number of decimals. A negative number of decimals rounds to tens, hundreds and so on. */
function formatDecimals(
  context: CallContext,
  number: number,
  decimals: number,
  whole: string,
  codeOf: (code: string) => string = (code) => code,
): Value {
  const places = Math.trunc(decimals);
  if (places > MAX_DECIMALS) return VALUE_ERROR;
  const code = whole + (places > 0 ? `.${"0".repeat(places)}` : "");
  // A format code cannot round to tens, so that happens before formatting: 1234 with -2 places is
  // formatted as 1200.
  return numberFormatterOf(codeOf(code), context)(places < 0 ? roundToDigits(number, places) : number).value;
}

/** Parses a number with the given separators. Spaces are ignored. */
function numberValue(context: CallContext, text: string, decimal?: string, group?: string): number | FormulaError {
  const own = separatorsOf(context.locale);
  const point = (decimal ?? own.decimal)[0];
  const comma = (group ?? own.group)[0];
  // Only the first character of a separator counts, and an empty one has none.
  if (!point || !comma) return VALUE_ERROR;
  const [, digits = "", percents = ""] = /^(.*?)(%*)$/.exec(text.replace(/\s/g, ""))!;
  const parts = digits.split(point);
  // Group separators are removed only before the decimal separator. With "," as decimal and "." as
  // group, "1.234,5" becomes 1234.5, but "1,2.3" fails below.
  parts[0] = parts[0]!.replaceAll(comma, "");
  const number = parts.join(".");
  if (digits === "") return 0;
  // A period left in the parts was not a decimal separator and must not pass as one after joining.
  if (parts.join("").includes(".") || !NUMBER.test(number)) return VALUE_ERROR;
  // Each percent sign divides by 100, so "50%%" is 0.005.
  return Number(number) / 100 ** percents.length;
}

export const numberTextFunctions: FunctionGroup = {
  contextual: {
    DATEVALUE: (context, text: string) => {
      const typed = parseTypedText(text, context);
      // Rounding down drops a time of day.
      return typed?.kind === "date" ? Math.floor(typed.value) : VALUE_ERROR;
    },
    DOLLAR: (context, number: number, decimals = 2) =>
      formatDecimals(context, number, decimals, "#,##0", MONEY[context.locale] ?? dollars),
    FIXED: (context, number: number, decimals = 2, hasNoGroups = false) =>
      formatDecimals(context, number, decimals, hasNoGroups ? "0" : "#,##0"),
    NUMBERVALUE: numberValue,
    TEXT: (context, value: Scalar, code: string) => {
      // Booleans are kept from becoming numbers, so they are formatted as text, like values that
      // fail to convert.
      const number = typeof value === "boolean" ? VALUE_ERROR : toNumber(value, context);
      const text = () => String(toText(value, context));
      return formatAsText(typeof number === "number" ? number : text(), code, context) ?? VALUE_ERROR;
    },
    TIMEVALUE: (context, text: string) => {
      const typed = parseTypedText(text, context);
      // The remainder is the part of the day: 0.75 is left of 45000.75.
      return typed?.kind === "date" || typed?.kind === "time" ? typed.value % 1 : VALUE_ERROR;
    },
    VALUE: (context, value: Scalar) => (typeof value === "boolean" ? VALUE_ERROR : toNumber(value, context)),
  },
};
