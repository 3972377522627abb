/*
 * Turns the parsed items of one format section into a function that formats values. The setup
 * picks a single writer: dates first, then fractions, then digits, and the general format if there
 * are no numeric items. For each value, the writer returns texts at the indexes of the items, and
 * literals fill the gaps. Writers get absolute numbers, so the sign is decided here, after
 * rounding.
 */
import { buildDateWriter } from "./buildDateWriter.ts";
import { buildDigitWriter } from "./buildDigitWriter.ts";
import { buildFractionWriter } from "./buildFractionWriter.ts";
import type { FormatItem, ItemWriter } from "./FormatItem.ts";
import type { FormatOptions, FormattedValue } from "./FormattedValue.ts";
import { formatGeneral } from "./formatGeneral.ts";
import { separatorsOf } from "./formatLocales.ts";

/** The result for a number that the format can't show. */
export const OUT_OF_RANGE: FormattedValue = {
  value: "########",
  color: undefined,
  isString: false,
  renderedItems: [{ type: "align", value: "#" }],
  isOutOfRange: true,
};

const MINUS: FormatItem = { type: "text", value: "-" };
/** "Color1" is the ninth colour of the palette. */
const PALETTE_OFFSET = 7;

/**
 * The first colour wins. "[Red]" gives "red", and "[Color3]" gives 3 + 7 = 10.
 */
function colorOf(items: readonly FormatItem[]): FormattedValue["color"] {
  for (const { type, value } of items) {
    const match = type === "meta" && /^(black|blue|cyan|green|magenta|red|white|yellow)$|^color *(\d+)$/i.exec(value);
    if (match) return match[1]?.toLowerCase() ?? Number(match[2]) + PALETTE_OFFSET;
  }
}

/**
 * Returns the formatter of a section. It adds a minus sign to negative numbers, so sections with their own sign must be
 * given positive ones.
 */
export function buildSectionFormatter(
  items: readonly FormatItem[],
  { locale, date1904 }: FormatOptions,
): (value: number | string) => FormattedValue {
  const separators = separatorsOf(locale);
  const color = colorOf(items);
  const isWholeValue = ({ type }: FormatItem) => type === "general" || type === "text-format";
  const showAs = (text: string) => items.map((item) => (isWholeValue(item) ? text : undefined));
  const hasDigits = items.some(({ type }) => type === "numeric");
  // `every` is true for an empty list, so the second check keeps a section without any value item
  // from counting as general.
  const isGeneral = items.filter(({ type }) => type !== "meta").every(isWholeValue) && items.some(isWholeValue);
  const writeDate = items.some(isWholeValue) ? undefined : buildDateWriter(items, locale, date1904);
  const write: ItemWriter =
    writeDate ??
    (hasDigits
      ? (buildFractionWriter(items, separators) ?? buildDigitWriter(items, separators))
      : (value) => showAs(formatGeneral(value, separators.decimal)));
  // Indexes must match those of `items`, so conditions and colours stay as empty texts, which are
  // skipped when rendering. A currency code such as "€-2" keeps only "€".
  const literals = items.map((item): FormatItem => {
    if (item.type === "space" || item.type === "align") return item;
    const value = item.type === "meta" ? "" : item.type === "code" ? item.value.split("-")[0]! : item.value;
    return { type: "text", value };
  });

  return (value) => {
    const isString = typeof value === "string";
    const texts = isString ? showAs(value) : write(Math.abs(value));
    const isNegative = !isString && value < 0;
    // Writers return `undefined` for numbers they can't show, such as fractions beyond the safe
    // integers. Negative dates are only possible in the 1904 system.
    if (!texts || (isNegative && writeDate && !date1904)) return OUT_OF_RANGE;
    // A number that is rounded to zero has no sign.
    const sign = isNegative && (!hasDigits || texts.some((text) => text && /[1-9]/.test(text))) ? "-" : "";
    const renderedItems = sign ? [MINUS] : [];
    let shown = sign;
    for (let at = 0; at < literals.length; at++) {
      const text = texts[at];
      const item: FormatItem = text === undefined ? literals[at]! : { type: "text", value: text };
      if (item.value) renderedItems.push(item);
      if (item.type === "text") shown += item.value;
    }
    if (isString || !isGeneral) return { value: shown, color, isString, renderedItems };
    // `fitNumberToWidth` calls this with ever smaller lengths. A tiny negative number may shrink
    // to "0", which then has no minus sign.
    const shorten = (length: number) => {
      const text = formatGeneral(Math.abs(value), separators.decimal, length);
      return text === "0" ? text : sign + text;
    };
    return { value: shown, color, isString, renderedItems, shorten };
  };
}
