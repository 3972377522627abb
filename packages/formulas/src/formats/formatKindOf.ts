import { getLocale } from "@zorvy/i18n";
import { parseFormatCode } from "./parseFormatCode.ts";

export type FormatKind =
  | "general"
  | "number"
  | "percent"
  | "currency"
  | "scientific"
  | "fraction"
  /** Also for a date with a time. */
  | "date"
  | "time"
  | "text";

const CURRENCY = /[$€£¥₽₺₸]|руб|р\./i;

/** Returns the kind of value that the first section of a number format shows. */
export function formatKindOf(code: string): FormatKind {
  const items = parseFormatCode(code)[0]!;
  const has = (type: string) => items.some((item) => item.type === type);
  const letters = items.filter(({ type }) => type === "date" || type === "elapsed").map(({ value }) => value);
  if (letters.length) {
    const hasTime = letters.some((value) => /^[hs]/i.test(value));
    return letters.some((value) => /^[dy]|^m{3}/i.test(value)) || !hasTime ? "date" : "time";
  }
  if (has("text-format") && !has("numeric")) return "text";
  if (has("percent")) return "percent";
  if (has("exponent")) return "scientific";
  if (has("fraction")) return "fraction";
  if (currencySymbolOf(code)) return "currency";
  return has("general") ? "general" : "number";
}

/** Returns the smallest unit in a date format: day, month or year. */
export function calendarUnitOf(code: string): "d" | "m" | "y" {
  const shown = parseFormatCode(code)[0]!.flatMap(({ type, value }) =>
    type === "date" ? [value[0]!.toLowerCase()] : [],
  );
  return (["d", "m", "y"] as const).find((unit) => shown.includes(unit)) ?? "d";
}

/** Returns the currency symbol of a number format, or `undefined`. */
export function currencySymbolOf(code: string): string | undefined {
  for (const { type, value } of parseFormatCode(code)[0]!) {
    const symbol = type === "code" ? value.split("-")[0] : type === "text" && CURRENCY.exec(value)?.[0];
    if (symbol) return /^р/i.test(symbol) ? "₽" : symbol;
  }
}

/** The language code for the usual notation of each currency. */
const LANGUAGES: Readonly<Record<string, string>> = { $: "409", "₽": "419", "€": "2", "£": "809", "¥": "804" };

/**
 * Returns the number format for amounts in a currency. The symbol is before or after the number, as is usual for the
 * currency, and separated by a space. With `isRightInFront`, it is directly before the number, as usual in English.
 */
export function currencyFormatOf(
  symbol: string,
  decimals: number,
  isRightInFront = getLocale() === "en" && /[$£€¥]/.test(symbol),
): string {
  const number = decimals ? `#,##0.${"0".repeat(decimals)}` : "#,##0";
  const language = LANGUAGES[symbol] ?? (symbol === "₺" ? "41F" : "43F");
  const sign = `[$${symbol}-${language}]`;
  if (isRightInFront) return sign + number;
  return /[$£¥]/.test(symbol) ? `${sign}\\ ${number}` : `${number}\\ ${sign}`;
}
