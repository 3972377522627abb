import { roundDecimalDigits, splitAtPoint, toDecimalText } from "./DecimalText.ts";
import { type FormatItem, type ItemWriter, indexesOfType } from "./FormatItem.ts";
import type { NumberSeparators } from "./formatLocales.ts";

/** What a placeholder shows if there is no digit for it. */
const PADDING: Readonly<Record<string, string>> = { "0": "0", "?": " ", "#": "" };

type DigitSpreader = (digits: string, texts: (string | undefined)[]) => void;

/**
 * Returns a function that distributes the digits of an integer to numeric items, from right to left. The first item
 * gets all remaining digits.
 */
export function splitDigitsAcrossNumerics(
  items: readonly FormatItem[],
  places: readonly number[],
  groupSeparator = "",
): DigitSpreader {
  const patterns = places.map((at) => placeholdersOf(items[at]!));
  const group = places.some((at) => /,[0#?]/.test(items[at]!.value)) ? groupSeparator : "";
  return (digits, texts) => {
    let done = 0;
    for (let index = patterns.length - 1; index >= 0; index--) {
      const pattern = patterns[index]!;
      let text = "";
      for (let at = pattern.length - 1; at >= 0 || (index === 0 && done < digits.length); at--, done++) {
        const digit = done < digits.length ? digits[digits.length - 1 - done]! : PADDING[pattern[at]!]!;
        const endsGroup = group && digit && done > 0 && done % 3 === 0;
        text = digit + (endsGroup ? (digit === " " ? " " : group) : "") + text;
      }
      texts[places[index]!] = text;
    }
  };
}

/** Returns a function that distributes decimals to numeric items, from left to right. */
function splitDecimalsAcrossNumerics(items: readonly FormatItem[], places: readonly number[]): DigitSpreader {
  const patterns = places.map((at) => placeholdersOf(items[at]!));
  return (digits, texts) => {
    let done = 0;
    patterns.forEach((pattern, index) => {
      let text = "";
      for (const placeholder of pattern) text += digits[done++] ?? PADDING[placeholder];
      texts[places[index]!] = text;
    });
  };
}

/** Digits outside fractions count as "0" placeholders. */
function placeholdersOf({ value }: FormatItem): string {
  return value.replaceAll(",", "").replace(/\d/g, "0");
}

/** Returns the writer for a section with integers, decimals or an exponent. */
export function buildDigitWriter(items: readonly FormatItem[], separators: NumberSeparators): ItemWriter {
  const [exponentAt = items.length] = indexesOfType(items, "exponent");
  const [pointAt = exponentAt] = indexesOfType(items, "point", 0, exponentAt);
  const wholes = indexesOfType(items, "numeric", 0, pointAt);
  const decimals = indexesOfType(items, "numeric", pointAt, exponentAt);
  const exponents = indexesOfType(items, "numeric", exponentAt);
  const count = (places: number[]) => places.map((at) => placeholdersOf(items[at]!)).join("").length;
  const scalingCommas = (places: number[]) => /,*$/.exec(items[places.at(-1) ?? -1]?.value ?? "")![0].length;

  const decimalCount = count(decimals);
  const wholeCount = count(wholes);
  const power = 2 * indexesOfType(items, "percent").length - 3 * (scalingCommas(wholes) + scalingCommas(decimals));
  const writeWhole = splitDigitsAcrossNumerics(items, wholes, separators.group);
  const writeDecimals = splitDecimalsAcrossNumerics(items, decimals);
  const writeExponent = splitDigitsAcrossNumerics(items, exponents);
  // The exponent is a multiple of the number of placeholders before the point, which allows engineering notation.
  const exponentOf = (point: number) => (wholeCount ? Math.floor((point - 1) / wholeCount) * wholeCount : point);

  return (value) => {
    const texts: (string | undefined)[] = [];
    let decimal = toDecimalText(value, exponents.length > 0 ? 0 : power);
    if (exponents.length > 0) {
      const { digits, point } = roundDecimalDigits(decimal, decimal.point - exponentOf(decimal.point) + decimalCount);
      const exponent = digits ? exponentOf(point) : 0;
      const [letter, plus] = items[exponentAt]!.value;
      decimal = { digits, point: point - exponent };
      writeExponent(`${Math.abs(exponent)}`, texts);
      texts[exponentAt] = letter;
      texts[exponents[0]!] = (exponent < 0 ? "-" : plus === "+" ? "+" : "") + texts[exponents[0]!];
    }
    const [digits, fraction] = splitAtPoint(decimal, decimalCount);
    // With an exponent, zero fills all placeholders.
    const whole = exponents.length > 0 && !digits ? "0".repeat(wholeCount) : digits;
    writeWhole(whole, texts);
    writeDecimals(fraction, texts);
    if (pointAt < exponentAt) texts[pointAt] = (wholeCount ? "" : whole) + separators.decimal;
    return texts;
  };
}
