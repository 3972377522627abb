/** A number in decimal digits, so that 1.005 is rounded as it is displayed, not as it is stored. */
export interface DecimalText {
  /** Without zeros at either end. Empty for zero. */
  readonly digits: string;
  /** The number of digits before the decimal point. Negative if zeros follow the point. */
  readonly point: number;
}

const ZERO: DecimalText = { digits: "", point: 0 };

/** Converts a number that isn't negative to its 15 significant digits, and multiplies it by a power of ten. */
export function toDecimalText(value: number, power = 0): DecimalText {
  if (value === 0) return ZERO;
  const text = value.toExponential(14);
  let end = 16;
  while (text[end - 1] === "0") end--;
  return { digits: text[0] + text.slice(2, end), point: Number(text.slice(17)) + 1 + power };
}

/** Rounds to this many leading digits, half up. */
export function roundDecimalDigits(decimal: DecimalText, kept: number): DecimalText {
  const { digits, point } = decimal;
  if (digits.length <= kept) return decimal;
  if (kept < 0) return ZERO;
  const isUp = digits[kept]! >= "5";
  let end = kept;
  while (digits[end - 1] === (isUp ? "9" : "0")) end--;
  if (end === 0) return isUp ? { digits: "1", point: point + 1 } : ZERO;
  return { digits: digits.slice(0, end - 1) + (Number(digits[end - 1]) + Number(isUp)), point };
}

/**
 * Returns the digits before and after the decimal point, rounded to `places` decimals. A part that consists only of
 * zeros is empty.
 */
export function splitAtPoint(decimal: DecimalText, places: number): [whole: string, decimals: string] {
  const { digits, point } = roundDecimalDigits(decimal, decimal.point + places);
  if (point <= 0) return ["", "0".repeat(-point) + digits];
  return [digits.slice(0, point).padEnd(point, "0"), digits.slice(point)];
}
