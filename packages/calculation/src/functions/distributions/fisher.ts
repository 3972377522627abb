/*
 * Calculates the F distribution through the beta distribution: first * x / (first * x + second) is
 * a beta-distributed share with half the degrees of freedom as parameters. `fProbability` goes
 * from `x` to a probability and `inverse` goes back. Degrees are truncated by the callers of
 * `fProbability` and `density`, not inside them.
 */
import betaln from "@stdlib/math-base-special-betaln";
import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { betaProbability, inverseBetaRatio, isProbability, truncateDegrees } from "./shares.ts";

/** Returns the probability of a value above or below `x` in the F distribution. */
export function fProbability(x: number, first: number, second: number, isAbove: boolean): number {
  return betaProbability(first * x, second, first / 2, second / 2, isAbove);
}

function density(x: number, first: number, second: number): number {
  // The logarithm of 0 is not usable below, so the limits are given here: 0, 1, or infinity for
  // one degree.
  if (x === 0) return first > 2 ? 0 : first === 2 ? 1 : Infinity;
  const [a, b] = [first / 2, second / 2];
  const scaled = (first * x) / second;
  // Dividing by `x` turns the power `a` of `scaled` into a - 1 and includes the factor first /
  // second. For x = 1 and 2 degrees each, this is 1 / 4.
  return Math.exp(a * Math.log(scaled) - (a + b) * Math.log1p(scaled) - betaln(a, b)) / x;
}

const right = (x: number, first: number, second: number): Value =>
  x < 0 ? NUM_ERROR : fProbability(x, truncateDegrees(first), truncateDegrees(second), true);

const inverse = (isAbove: boolean) => (chance: number, first: number, second: number) => {
  if (!isProbability(chance)) return NUM_ERROR;
  const [a, b] = [truncateDegrees(first), truncateDegrees(second)];
  // The ratio stands for first * x / second, so this solves it for `x`.
  return (inverseBetaRatio(chance, a / 2, b / 2, isAbove) * b) / a;
};

export const fDistributionFunctions: FunctionGroup = {
  plain: {
    "F.DIST": (x: number, first: number, second: number, isCumulative: boolean) => {
      if (x < 0) return NUM_ERROR;
      const [a, b] = [truncateDegrees(first), truncateDegrees(second)];
      return isCumulative ? fProbability(x, a, b, false) : density(x, a, b);
    },
    "F.DIST.RT": right,
    "F.INV": inverse(false),
    "F.INV.RT": inverse(true),
    FDIST: right,
    FINV: inverse(true),
  },
};
