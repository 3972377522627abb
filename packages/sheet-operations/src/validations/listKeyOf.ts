import { parseTypedNumber, type TypedNumber } from "@zorvy/formulas";
import { foldCase, getLocale } from "@zorvy/i18n";

/** Returns a key for comparing values with list items. Differences in case and number format don't change the key. */
export function listKeyOf(value: string | number | boolean): string {
  const text = `${value}`.trim();
  const number = Number(text.replace(",", "."));
  if (text && !Number.isNaN(number)) return `${number}`;
  return `${parseFormattedNumber(text)?.value ?? foldCase(text)}`;
}

/**
 * Reads a number that has thousands separators, "%" or a currency symbol. Returns `undefined` for plain digits, which
 * may be a code.
 */
export function parseFormattedNumber(text: string): (TypedNumber & { readonly kind: "number" }) | undefined {
  const typed = parseTypedNumber(text, { locale: getLocale(), date1904: false, currentYear: 2000 });
  if (typed?.kind !== "number") return undefined;
  return typed.hasGroupSeparator || typed.hasPercentSymbol || typed.currencySymbol ? typed : undefined;
}

/**
 * Converts a typed list item to the form that is stored in files: without thousands separators, which other programs
 * could read as decimal points.
 */
export function toStoredItem(typed: string): string {
  const text = typed.trim();
  const amount = parseFormattedNumber(text);
  return amount && !amount.hasPercentSymbol && !amount.currencySymbol ? `${amount.value}` : text;
}
