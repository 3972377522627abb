import { roundDecimalDigits, splitAtPoint, toDecimalText } from "./DecimalText.ts";

/** The most characters that the general format gives a number, without its sign. */
export const GENERAL_LENGTH = 11;

/** A number that isn't negative in so many characters, or in as few more as it needs. */
export function formatGeneral(value: number, decimalSeparator: string, length = GENERAL_LENGTH): string {
  const decimal = toDecimalText(value);
  const join = (whole: string, decimals: string) => (whole || "0") + (decimals && decimalSeparator + decimals);
  const isTiny = decimal.point < -3 && 2 - decimal.point + decimal.digits.length > length;
  // Where an exponent has no room either, a tiny number shows as zero.
  if (!isTiny || length < 5) {
    const [whole, decimals] = splitAtPoint(decimal, Math.max(0, length - Math.max(1, decimal.point) - 1));
    if (whole.length <= length) return join(whole, decimals);
  }
  const { digits, point } = roundDecimalDigits(decimal, Math.max(1, length - 5));
  return `${join(digits[0]!, digits.slice(1))}E${point > 0 ? "+" : "-"}${`${Math.abs(point - 1)}`.padStart(2, "0")}`;
}
