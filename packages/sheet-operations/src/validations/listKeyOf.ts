import { foldCase } from "@zorvy/i18n";

/**
 * A value and the item of a list that means it have the same key, whatever their letters and their way to write a
 * number.
 */
export function listKeyOf(value: string | number | boolean): string {
  const text = foldCase(`${value}`.trim());
  const number = Number(text.replace(",", "."));
  return text && !Number.isNaN(number) ? `${number}` : text;
}
