import { roundDecimalDigits, splitAtPoint, toDecimalText } from "./DecimalText.ts";

/** The maximum length of a number in the general format, without its sign. */
export const MAX_GENERAL_LENGTH = 11;

/** Formats a number that isn't negative with at most `length` characters, or with slightly more if necessary. */
export function formatGeneral(value: number, decimalSeparator: string, length = MAX_GENERAL_LENGTH): string {
  const decimal = toDecimalText(value);
  const join = (whole: string, decimals: string) => (whole || "0") + (decimals && decimalSeparator + decimals);
  const isTiny = decimal.point < -3 && 2 - decimal.point + decimal.digits.length > length;
  // If there is no space for an exponent either, a tiny number is shown as zero.
  if (!isTiny || length < 5) {
    const [whole, decimals] = splitAtPoint(decimal, Math.max(0, length - Math.max(1, decimal.point) - 1));
    if (whole.length <= length) return join(whole, decimals);
  }
  const { digits, point } = roundDecimalDigits(decimal, Math.max(1, length - 5));
  return `${join(digits[0]!, digits.slice(1))}E${point > 0 ? "+" : "-"}${`${Math.abs(point - 1)}`.padStart(2, "0")}`;
}
