/*
 * Rounds numbers to digits or multiples and calculates remainders. Each function scales its number
 * so that the wanted step becomes 1, rounds to a whole number with one of a few interchangeable
 * strategies, and scales back. These strategies come mostly from the shared helpers for 15 digits,
 * which keep binary residue from shifting a result by a whole step.
 */
import { DIV_ERROR, NUM_ERROR } from "../../values/FormulaError.ts";
import { ceilExactly, floorExactly, roundHalfAway, snapToWhole, subtractExactly } from "../../values/fifteenDigits.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

type Rounding = (number: number) => number;

const awayFromZero: Rounding = (number) => (number < 0 ? -ceilExactly(-number) : ceilExactly(number));
const towardsZero: Rounding = (number) => Math.trunc(snapToWhole(number));

/** Rounds to a number of decimals, or to tens, hundreds and so on if `digits` is negative. */
export function roundToDigits(number: number, digits: number, round: Rounding = roundHalfAway): number {
  const places = Math.trunc(digits);
  // The exponent is capped because 10 ** 309 would be `Infinity`.
  const power = 10 ** Math.min(Math.abs(places), 308);
  const scaled = places < 0 ? number / power : number * power;
  // Numbers of this size have no decimals within 15 digits. This also returns the number unchanged
  // if scaling overflows to `Infinity`.
  if (Math.abs(scaled) >= 1e15) return number;
  // 1250 with -2 digits is scaled to 12.5, rounded to 13 and returned as 1300.
  return places < 0 ? round(scaled) * power : round(scaled) / power;
}

/** Rounds to a multiple, whose sign is ignored. */
function toMultiple(number: number, multiple: number, round: Rounding): number {
  return multiple === 0 ? 0 : round(number / Math.abs(multiple)) * Math.abs(multiple);
}

const ceiling = (number: number, multiple = 1) => toMultiple(number, multiple, ceilExactly);
const floor = (number: number, multiple = 1) => toMultiple(number, multiple, floorExactly);

export const roundingFunctions: FunctionGroup = {
  plain: {
    CEILING: (number: number, multiple: number) => {
      if (number > 0 && multiple < 0) return NUM_ERROR;
      // The sign of the multiple sets the direction for negative numbers: -2.5 becomes -2 with a
      // multiple of 2, but -4 with -2.
      return multiple === 0 ? 0 : ceilExactly(number / multiple) * multiple;
    },
    "CEILING.MATH": (number: number, multiple = 1, mode = 0) =>
      toMultiple(number, multiple, mode === 0 ? ceilExactly : awayFromZero),
    "CEILING.PRECISE": ceiling,
    EVEN: (number: number) => awayFromZero(number / 2) * 2,
    FLOOR: (number: number, multiple: number) => {
      if (number > 0 && multiple < 0) return NUM_ERROR;
      if (multiple === 0) return number === 0 ? 0 : DIV_ERROR;
      return floorExactly(number / multiple) * multiple;
    },
    "FLOOR.MATH": (number: number, multiple = 1, mode = 0) =>
      toMultiple(number, multiple, mode === 0 ? floorExactly : towardsZero),
    "FLOOR.PRECISE": floor,
    INT: floorExactly,
    "ISO.CEILING": ceiling,
    MOD: (number: number, divisor: number) => {
      if (divisor === 0) return DIV_ERROR;
      if (!Number.isInteger(number) || !Number.isInteger(divisor)) {
        // The operator `%` would expose binary residue of decimals, where 1.1 and 0.1 must give 0.
        return subtractExactly(number, divisor * floorExactly(number / divisor));
      }
      const rest = number % divisor;
      // `%` takes the sign of the number, but the result needs that of the divisor: -3 % 2 is -1,
      // which becomes 1.
      return rest !== 0 && rest < 0 !== divisor < 0 ? rest + divisor : rest;
    },
    MROUND: (number: number, multiple: number) => {
      // Unlike the other functions, MROUND uses all digits, so that 6.05 is rounded to 6 with a multiple of 0.1.
      return number * multiple < 0 ? NUM_ERROR : toMultiple(Math.abs(number), multiple, Math.round) * Math.sign(number);
    },
    // Odd numbers are 2n + 1, so the magnitude less 1 is rounded up to an even number: for -2 it
    // is 1, then 2, then 3, and the result is -3. Magnitudes below 1, including 0, give 1 before
    // the sign.
    ODD: (number: number) => (number < 0 ? -1 : 1) * (awayFromZero(Math.max(Math.abs(number) - 1, 0) / 2) * 2 + 1),
    QUOTIENT: (numerator: number, denominator: number) => {
      return denominator === 0 ? DIV_ERROR : towardsZero(numerator / denominator);
    },
    ROUND: (number: number, digits: number) => roundToDigits(number, digits),
    ROUNDDOWN: (number: number, digits: number) => roundToDigits(number, digits, towardsZero),
    ROUNDUP: (number: number, digits: number) => roundToDigits(number, digits, awayFromZero),
    TRUNC: (number: number, digits = 0) => roundToDigits(number, digits, towardsZero),
  },
};
