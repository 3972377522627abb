/*
 * Calculates Student's t distribution through the beta distribution of distance² / (distance² +
 * degrees). Squaring loses the sign, so the shared functions work with both directions at once,
 * and the callers halve, double or negate to get the direction they need. Degrees are truncated
 * before the call where they come from a formula, while the tests may pass fractions.
 */
import betaln from "@stdlib/math-base-special-betaln";
import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { betaProbability, inverseBetaRatio, truncateDegrees } from "./shares.ts";

/** Returns the probability of a value above `distance` in the t distribution. */
export function studentRightTail(distance: number, degrees: number): number {
  // The share covers both tails, so half of it is one tail: distance 0 gives 1 / 2.
  const chance = betaProbability(distance * distance, degrees, 0.5, degrees / 2, true) / 2;
  return distance < 0 ? 1 - chance : chance;
}

/** Returns the distance from zero that is exceeded in either direction with this probability. */
export function studentInverse(chance: number, degrees: number): number {
  // The ratio stands for distance² / degrees, so this reverses `studentRightTail` for both tails
  // together.
  return Math.sqrt(degrees * inverseBetaRatio(chance, 0.5, degrees / 2, true));
}

function density(x: number, degrees: number): number {
  // For x = 0 and one degree, this is the logarithm of pi, and the density is 1 / pi.
  const logarithm = ((degrees + 1) / 2) * Math.log1p((x * x) / degrees) + betaln(0.5, degrees / 2);
  return Math.exp(-logarithm) / Math.sqrt(degrees);
}

/** Returns the probability of values beyond `x` in one or both directions. */
function outside(x: number, degrees: number, ends: number): Value {
  const count = Math.trunc(ends);
  // The distribution is symmetric, so both tails are twice one tail. A negative `x` is rejected,
  // because doubling would then exceed 1.
  return x < 0 || (count !== 1 && count !== 2) ? NUM_ERROR : count * studentRightTail(x, truncateDegrees(degrees));
}

function inverseOfBoth(chance: number, degrees: number): Value {
  // Chance 1 is allowed and gives distance 0. Chance 0 would be infinitely far away.
  return chance > 0 && chance <= 1 ? studentInverse(chance, truncateDegrees(degrees)) : NUM_ERROR;
}

export const studentFunctions: FunctionGroup = {
  plain: {
    "T.DIST": (x: number, degrees: number, isCumulative: boolean) =>
      isCumulative ? studentRightTail(-x, truncateDegrees(degrees)) : density(x, truncateDegrees(degrees)),
    "T.DIST.2T": (x: number, degrees: number) => outside(x, degrees, 2),
    "T.DIST.RT": (x: number, degrees: number) => studentRightTail(x, truncateDegrees(degrees)),
    "T.INV": (chance: number, degrees: number) => {
      if (chance <= 0 || chance >= 1) return NUM_ERROR;
      // Converts one tail into the chance of both. For 0.1 and 0.9 alike, this looks up 0.2, and
      // the sign below tells them apart.
      const distance = studentInverse(2 * Math.min(chance, 1 - chance), truncateDegrees(degrees));
      return chance < 0.5 ? -distance : distance;
    },
    "T.INV.2T": inverseOfBoth,
    TDIST: outside,
    TINV: inverseOfBoth,
  },
};
