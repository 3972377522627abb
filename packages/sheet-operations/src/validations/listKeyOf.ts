import { parseTypedNumber, type TypedNumber } from "@zorvy/formulas";
import { foldCase, getLocale } from "@zorvy/i18n";

/**
 * A value and the item of a list that means it have the same key, whatever their letters and their way to write a
 * number.
 */
export function listKeyOf(value: string | number | boolean): string {
  const text = `${value}`.trim();
  const number = Number(text.replace(",", "."));
  if (text && !Number.isNaN(number)) return `${number}`;
  return `${amountIn(text)?.value ?? foldCase(text)}`;
}

/** A number that is written with groups of digits, "%" or a currency. Bare digits may be a code. */
export function amountIn(text: string): (TypedNumber & { readonly kind: "number" }) | undefined {
  const typed = parseTypedNumber(text, { locale: getLocale(), date1904: false, currentYear: 2000 });
  if (typed?.kind !== "number") return undefined;
  return typed.hasGroupSeparator || typed.hasPercentSymbol || typed.currencySymbol ? typed : undefined;
}

/** An item as files write it: without the groups of its digits, whose points others read as decimal ones. */
export function toItem(typed: string): string {
  const text = typed.trim();
  const amount = amountIn(text);
  return amount && !amount.hasPercentSymbol && !amount.currencySymbol ? `${amount.value}` : text;
}
