import type { FormatItem } from "./FormatItem.ts";
import { currencyFormatOf, currencySymbolOf, type FormatKind, formatKindOf } from "./formatKindOf.ts";
import { parseFormatCode } from "./parseFormatCode.ts";

/**
 * The category of a number format that the user chooses first. "custom" is any format that doesn't belong to another
 * one.
 */
export type FormatCategory = FormatKind | "accounting" | "custom";

/** How negative numbers are highlighted. */
export interface NegativeStyle {
  readonly minus?: boolean;
  readonly red?: boolean;
  readonly brackets?: boolean;
}

/** The first one is used by formats without a section for negative numbers. */
export const negativeStyles: readonly NegativeStyle[] = [
  { minus: true },
  { red: true },
  { minus: true, red: true },
  { brackets: true },
  { brackets: true, red: true },
];

/** The settings of a number format that the user can choose. */
export interface NumberSettings {
  readonly decimals: number;
  /** Whether there is a thousands separator. */
  readonly isGrouped: boolean;
  /** `undefined` if the format doesn't match any of `negativeStyles`. */
  readonly negative: NegativeStyle | undefined;
  /** The currency symbol. An empty string is possible in accounting formats. */
  readonly symbol: string;
}

export const defaultNumberSettings: NumberSettings = {
  decimals: 2,
  isGrouped: false,
  negative: negativeStyles[0],
  symbol: "",
};

export function formatCategoryOf(code: string): FormatCategory {
  const kind = formatKindOf(code);
  const items = parseFormatCode(code)[0]!;
  const has = (type: FormatItem["type"]) => items.some((item) => item.type === type);
  if (!code) return "general";
  if ((kind === "currency" || kind === "number") && has("align") && has("numeric")) return "accounting";
  return kind === "number" && !(has("numeric") && items.every(isUsual)) ? "custom" : kind;
}

/** Text and conditions can't be chosen, so a format with them is "custom". */
function isUsual({ type, value }: FormatItem): boolean {
  return type === "text" ? /^[\s()+-]*$/.test(value) : type !== "meta" || !/^[<>=]/.test(value);
}

export function readNumberSettings(code: string): NumberSettings {
  const [items = [], negative] = parseFormatCode(code);
  const point = items.findIndex(({ type }) => type === "point");
  const decimals = point < 0 ? undefined : items.slice(point).find(({ type }) => type === "numeric");
  return {
    decimals: decimals?.value.replaceAll(",", "").length ?? 0,
    isGrouped: items.some(({ type, value }) => type === "numeric" && /,[0#?]/.test(value)),
    negative: negative?.length ? findLook(negative) : negativeStyles[0],
    symbol: currencySymbolOf(code) ?? "",
  };
}

function findLook(items: readonly FormatItem[]): NegativeStyle | undefined {
  const hasText = (text: string) => items.some(({ type, value }) => type === "text" && value.includes(text));
  const look = {
    minus: hasText("-"),
    red: items.some(({ type, value }) => type === "meta" && /^red$/i.test(value)),
    brackets: hasText("(") && hasText(")"),
  };
  return negativeStyles.find(
    ({ minus = false, red = false, brackets = false }) =>
      minus === look.minus && red === look.red && brackets === look.brackets,
  );
}

const GROUPED = "#,##0";

/** Returns the number format for these settings. */
export function numberFormatOf(
  category: "number" | "currency" | "accounting" | "percent" | "scientific",
  { decimals, isGrouped, negative = {}, symbol }: NumberSettings,
): string {
  const places = decimals ? `.${"0".repeat(decimals)}` : "";
  if (category === "percent") return `0${places}%`;
  if (category === "scientific") return `0${places}E+00`;
  if (category === "accounting") return accountingFormat(symbol ? currencyFormatOf(symbol, 0) : GROUPED, places);
  const number = (isGrouped || category === "currency" ? GROUPED : "0") + places;
  const code = category === "currency" ? currencyFormatOf(symbol, decimals) : number;
  const { minus, red, brackets } = negative;
  // A single section adds the minus sign itself.
  if (!red && !brackets) return code;
  return `${code};${red ? "[Red]" : ""}${brackets ? code.replace(number, `(${number})`) : (minus ? "-" : "") + code}`;
}

/** Returns a format with the currency and the number at opposite edges of the cell, and a dash for zero. */
function accountingFormat(currency: string, places: string): string {
  const [before, after] = currency.split(GROUPED) as [string, string];
  const sectionOf = (shown: string, sign = "_-") => `${sign}${before}* ${shown}${after}_-`;
  const dash = `"-"${"?".repeat(Math.max(places.length - 1, 0))}`;
  return [sectionOf(GROUPED + places), sectionOf(GROUPED + places, "-"), sectionOf(dash), "_-@_-"].join(";");
}
