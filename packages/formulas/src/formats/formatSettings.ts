import type { FormatItem } from "./FormatItem.ts";
import { currencyFormatOf, currencySymbolOf, type FormatKind, formatKindOf } from "./formatKindOf.ts";
import { parseFormatCode } from "./parseFormatCode.ts";

/** What a user chooses first of a format. "custom" is any code that fits nowhere else. */
export type FormatCategory = FormatKind | "accounting" | "custom";

/** How negative numbers differ from the others. */
export interface NegativeLook {
  readonly minus?: boolean;
  readonly red?: boolean;
  readonly brackets?: boolean;
}

/** The first is that of a code which says nothing of negative numbers. */
export const negativeLooks: readonly NegativeLook[] = [
  { minus: true },
  { red: true },
  { minus: true, red: true },
  { brackets: true },
  { brackets: true, red: true },
];

/** What there is to choose of a format for numbers. */
export interface NumberSettings {
  readonly decimals: number;
  /** Whether thousands stand apart. */
  readonly isGrouped: boolean;
  /** Nothing for a look that isn't among the usual ones. */
  readonly negative: NegativeLook | undefined;
  /** Of the currency. Amounts in accounts can go without. */
  readonly symbol: string;
}

export const usualNumberSettings: NumberSettings = {
  decimals: 2,
  isGrouped: false,
  negative: negativeLooks[0],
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

/** Words and conditions can't be chosen, so a code with them is shown as it is. */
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
    negative: negative?.length ? findLook(negative) : negativeLooks[0],
    symbol: currencySymbolOf(code) ?? "",
  };
}

function findLook(items: readonly FormatItem[]): NegativeLook | undefined {
  const hasText = (text: string) => items.some(({ type, value }) => type === "text" && value.includes(text));
  const look = {
    minus: hasText("-"),
    red: items.some(({ type, value }) => type === "meta" && /^red$/i.test(value)),
    brackets: hasText("(") && hasText(")"),
  };
  return negativeLooks.find(
    ({ minus = false, red = false, brackets = false }) =>
      minus === look.minus && red === look.red && brackets === look.brackets,
  );
}

const GROUPED = "#,##0";

/** The code for such numbers. */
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
  // A lone section shows a minus by itself.
  if (!red && !brackets) return code;
  return `${code};${red ? "[Red]" : ""}${brackets ? code.replace(number, `(${number})`) : (minus ? "-" : "") + code}`;
}

/** The currency and the number stand at the two edges of the cell, and a zero is a dash. */
function accountingFormat(currency: string, places: string): string {
  const [before, after] = currency.split(GROUPED) as [string, string];
  const sectionOf = (shown: string, sign = "_-") => `${sign}${before}* ${shown}${after}_-`;
  const dash = `"-"${"?".repeat(Math.max(places.length - 1, 0))}`;
  return [sectionOf(GROUPED + places), sectionOf(GROUPED + places, "-"), sectionOf(dash), "_-@_-"].join(";");
}
