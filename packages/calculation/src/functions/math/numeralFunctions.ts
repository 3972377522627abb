/*
 * Converts between numbers and their text in Roman numerals or in other bases. Roman numerals are
 * written greedily from a table of letters and read by comparing neighbours. The conversions
 * between binary, octal, decimal and hexadecimal share a signed format of at most ten digits, in
 * which the upper half of the range stands for negative numbers. `BASE` and `DECIMAL` bypass that
 * format.
 */
import { NUM_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

const LETTERS: Readonly<Record<string, number>> = { M: 1000, D: 500, C: 100, L: 50, X: 10, V: 5, I: 1 };

/** The additional letter pairs in each form of Roman numerals, from the classic to the shortest one. */
const PAIRS = [
  { CM: 900, CD: 400, XC: 90, XL: 40, IX: 9, IV: 4 },
  { LM: 950, LD: 450, VC: 95, VL: 45 },
  { XM: 990, XD: 490, IC: 99, IL: 49 },
  { VM: 995, VD: 495 },
  { IM: 999, ID: 499 },
];

/**
 * Takes the greatest piece that fits, again and again, with more pairs available in each form. 499
 * is CD, XC, IX in form 0, but LD, VL, IV in form 1 and just ID in form 4. Zero gives an empty
 * string.
 */
function toRoman(number: number, form: number): string {
  const pieces = Object.entries(Object.assign({}, LETTERS, ...PAIRS.slice(0, form + 1)) as Record<string, number>);
  let rest = number;
  let roman = "";
  for (const [piece, value] of pieces.sort((a, b) => b[1] - a[1])) {
    // `repeat` drops the decimals of the quotient, so a piece that is too large is added zero
    // times.
    roman += piece.repeat(rest / value);
    rest %= value;
  }
  return roman;
}

function fromRoman(text: string): Value {
  const [, sign, letters = ""] = /^(-?)([MDCLXVI]*)$/i.exec(text.trim()) ?? [];
  // The sign is an empty string if there is no minus, and undefined only if the text doesn't match
  // at all.
  if (sign === undefined) return VALUE_ERROR;
  const values = [...letters.toUpperCase()].map((letter) => LETTERS[letter]!);
  // A letter before a greater one is subtracted: MCMXII is 1000 - 100 + 1000 + 10 + 1 + 1 = 1912.
  const total = values.reduce((sum, value, at) => sum + (value < (values[at + 1] ?? 0) ? -value : value), 0);
  return sign ? -total : total;
}

/** Returns the value of digits in a base up to 36, or `NaN`. */
function parseDigits(digits: string, base: number): number {
  let number = 0;
  // One invalid digit makes the whole result `NaN`, as no later step can undo it. In base 36,
  // "zap" is (35 * 36 + 10) * 36 + 25 = 45745.
  for (const digit of digits) number = number * base + (digit === "." ? NaN : Number.parseInt(digit, base));
  return number;
}

/** Half of the range of ten digits. The other half represents negative numbers. */
const limitOf = (base: number) => base ** 10 / 2;

function fromSigned(text: string, base: number): number {
  const digits = text.trim();
  const number = digits.length > 10 ? NaN : parseDigits(digits, base);
  // In base 2 the limit is 512, so 1111111111 is 1023 - 1024 = -1.
  return number >= limitOf(base) ? number - 2 * limitOf(base) : number;
}

function toSigned(number: number, base: number, places?: number): Value {
  const whole = Math.trunc(number);
  const limit = limitOf(base);
  // Written as a negation so that `NaN` from invalid digits fails as well.
  if (!(whole >= -limit && whole < limit)) return NUM_ERROR;
  // Negative numbers fill all ten digits, so `places` has no effect: -54 becomes FFFFFFFFCA in
  // base 16.
  if (whole < 0) return (whole + 2 * limit).toString(base).toUpperCase();
  const digits = whole.toString(base).toUpperCase();
  const width = places === undefined ? digits.length : Math.trunc(places);
  return width < digits.length || width > 10 ? NUM_ERROR : digits.padStart(width, "0");
}

const toBase = (base: number) => (number: number, places?: number) => toSigned(number, base, places);
const toDecimal = (base: number) => (text: string) => fromSigned(text, base);
const between = (from: number, to: number) => (text: string, places?: number) =>
  toSigned(fromSigned(text, from), to, places);

/** Functions for Roman numerals and other bases than ten. */
export const numeralFunctions: FunctionGroup = {
  plain: {
    ARABIC: fromRoman,
    BASE: (number: number, radix: number, length = 0) => {
      const [whole, base, width] = [Math.trunc(number), Math.trunc(radix), Math.trunc(length)];
      // From 2 ** 53 on, not every integer can be represented exactly.
      if (whole < 0 || whole >= 2 ** 53 || base < 2 || base > 36 || width < 0 || width > 255) return NUM_ERROR;
      return whole.toString(base).toUpperCase().padStart(width, "0");
    },
    BIN2DEC: toDecimal(2),
    BIN2HEX: between(2, 16),
    BIN2OCT: between(2, 8),
    DEC2BIN: toBase(2),
    DEC2HEX: toBase(16),
    DEC2OCT: toBase(8),
    DECIMAL: (text: string, radix: number) => {
      const base = Math.trunc(radix);
      return base < 2 || base > 36 ? NUM_ERROR : parseDigits(text.trim(), base);
    },
    HEX2BIN: between(16, 2),
    HEX2DEC: toDecimal(16),
    HEX2OCT: between(16, 8),
    OCT2BIN: between(8, 2),
    OCT2DEC: toDecimal(8),
    OCT2HEX: between(8, 16),
    ROMAN: (number: number, form: Value = 0) => {
      const whole = Math.trunc(number);
      // TRUE stands for the classic form and FALSE for the shortest one.
      const shortness = form === true ? 0 : form === false ? 4 : Math.trunc(Number(form));
      if (!(whole >= 0 && whole < 4000 && shortness >= 0 && shortness <= 4)) return VALUE_ERROR;
      return toRoman(whole, shortness);
    },
  },
};
