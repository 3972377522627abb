/*
 * Writes numbers as fractions such as "2 1/2". The outer function works once per section: it finds
 * the stroke, takes the nearest numeric items as numerator and denominator, and leaves earlier
 * ones for the whole part. The returned writer scales each value, picks a denominator, carries a
 * fraction that rounds up to 1, and fills a sparse array indexed like `items`. Gaps in it leave
 * the literal text to the caller.
 */
import { splitDigitsAcrossNumerics } from "./buildDigitWriter.ts";
import { splitAtPoint, toDecimalText } from "./DecimalText.ts";
import { type FormatItem, type ItemWriter, indexesOfType } from "./FormatItem.ts";
import type { NumberSeparators } from "./formatLocales.ts";

const MAX_DENOMINATOR_DIGITS = 7;

/** Returns the nearest fraction to a value between 0 and 1 whose denominator has at most this many digits. */
function approximateFraction(value: number, digits: number): [numerator: number, denominator: number] {
  const most = 10 ** Math.min(digits, MAX_DENOMINATOR_DIGITS) - 1;
  // The denominators of the last two convergents of the value's continued fraction.
  let [previous, last] = [0, 1];
  for (let rest = value % 1; rest > 0; rest = (1 / rest) % 1) {
    const next = Math.floor(1 / rest) * last + previous;
    if (next > most) break;
    [previous, last] = [last, next];
  }
  // The largest allowed denominator between the last two convergents can be nearer than `last`; a
  // tie keeps `last`. For 0.3125 and one digit, `last` is 3 and `previous` is 1, so `between` is 1
  // + 2 * 3 = 7, but 1/3 is nearer than 2/7.
  const between = previous + Math.floor((most - previous) / last) * last;
  const errorOf = (denominator: number) => Math.abs(value - Math.round(value * denominator) / denominator);
  const denominator = errorOf(between) < errorOf(last) ? between : last;
  return [Math.round(value * denominator), denominator];
}

/** Returns the writer for a section with a fraction, or `undefined`. */
export function buildFractionWriter(
  items: readonly FormatItem[],
  separators: NumberSeparators,
): ItemWriter | undefined {
  const [strokeAt = items.length] = indexesOfType(items, "fraction");
  const wholes = indexesOfType(items, "numeric", 0, strokeAt);
  // `pop` also removes the numerator from `wholes`, so everything below sees only the whole part's
  // items.
  const numeratorAt = wholes.pop();
  const [denominatorAt] = indexesOfType(items, "numeric", strokeAt);
  if (numeratorAt === undefined || denominatorAt === undefined) return;

  const pattern = items[denominatorAt]!.value;
  const fixed = /^[1-9]/.test(pattern) ? Number(pattern) : undefined;
  const scale = 100 ** indexesOfType(items, "percent").length;
  const writeWhole = splitDigitsAcrossNumerics(items, wholes, separators.group);
  const writeNumerator = splitDigitsAcrossNumerics(items, [numeratorAt]);
  const numeratorPattern = items[numeratorAt]!.value;
  const wholePattern = wholes.map((at) => items[at]!.value).join("");
  const showsZero = wholes.length === 0 || numeratorPattern.includes("0");
  // Spaces keep numbers in adjacent rows aligned.
  const blankFor = (patterns: string) => (patterns.includes("?") ? " " : "");
  const wholeBlank = blankFor(wholePattern + numeratorPattern);
  const fractionBlank = blankFor(wholePattern + numeratorPattern + pattern);
  const zero = showsZero && !/[0?]/.test(wholePattern) ? "" : "0";
  const digitsOf = (value: number) => splitAtPoint(toDecimalText(value), 0)[0];

  return (unscaled) => {
    const value = unscaled * scale;
    if (value > Number.MAX_SAFE_INTEGER) return;
    const rest = value % 1;
    const [part, denominator] = fixed ? [Math.round(rest * fixed), fixed] : approximateFraction(rest, pattern.length);
    // With "# ?/8", 2.97 gives part 8 of 8, so the whole becomes 3 and the numerator (2 - 3) * 8 +
    // 8 = 0. Without whole items, 2.5 becomes 5/2.
    const whole = wholes.length > 0 ? Math.floor(value) + Math.floor(part / denominator) : 0;
    const numerator = (Math.floor(value) - whole) * denominator + part;

    const texts: (string | undefined)[] = [];
    writeWhole(digitsOf(whole) || (numerator ? "" : zero), texts);
    writeNumerator(digitsOf(numerator) || "0", texts);
    texts[denominatorAt] = pattern.startsWith("0")
      ? `${denominator}`.padStart(pattern.length, "0")
      : `${denominator}`.padEnd(pattern.includes("?") ? pattern.length : 0);
    const afterWhole = (wholes.at(-1) ?? numeratorAt) + 1;
    // A zero fraction is blanked together with its stroke and the text before it, so "# ?/?" shows
    // 3 as "3" and four spaces.
    if (numerator === 0 && !showsZero) {
      for (let at = afterWhole; at <= denominatorAt; at++) texts[at] = fractionBlank.repeat(items[at]!.value.length);
    } else if (wholes.every((at) => !texts[at]?.trim())) {
      for (let at = afterWhole; at < numeratorAt; at++) texts[at] = wholeBlank.repeat(items[at]!.value.length);
    }
    return texts;
  };
}
