/*
 * Calculates gamma, chi-squared, Poisson, exponential and Weibull distributions. Chi-squared is
 * handled as a gamma distribution with shape degrees / 2 and scale 2, so its functions only
 * convert their arguments. Cumulative values come from the incomplete gamma function or from
 * `expm1`, and densities with factorials or gamma values are calculated as logarithms first, to
 * avoid overflow.
 */
import gamma from "@stdlib/math-base-special-gamma";
import gammainc from "@stdlib/math-base-special-gammainc";
import gammaincinv from "@stdlib/math-base-special-gammaincinv";
import gammaln from "@stdlib/math-base-special-gammaln";
import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { truncateDegrees } from "./shares.ts";

/** Returns the probability of a value above `x` in the chi-squared distribution. */
export const chiSquaredRightTail = (x: number, degrees: number) => gammainc(x / 2, degrees / 2, true, true);

function gammaDistribution(x: number, shape: number, scale: number, isCumulative: boolean): Value {
  if (x < 0 || shape <= 0 || scale <= 0) return NUM_ERROR;
  if (isCumulative) return gammainc(x / scale, shape);
  // At zero, the density depends on the shape alone: below 1 it grows without limit, which is
  // reported as an error.
  if (x === 0) return shape > 1 ? 0 : shape === 1 ? 1 / scale : NUM_ERROR;
  return Math.exp((shape - 1) * Math.log(x / scale) - x / scale - gammaln(shape)) / scale;
}

function gammaInverse(chance: number, shape: number, scale: number, isAbove = false): Value {
  if (chance < 0 || chance > 1 || shape <= 0 || scale <= 0) return NUM_ERROR;
  // The inverse is found for scale 1 and then stretched.
  return gammaincinv(chance, shape, isAbove) * scale;
}

function poisson(events: number, mean: number, isCumulative: boolean): Value {
  const count = Math.trunc(events);
  if (count < 0 || mean < 0) return NUM_ERROR;
  // With mean 0, no event ever happens. The general density would calculate 0 * log(0), which is
  // `NaN`.
  if (mean === 0) return isCumulative || count === 0 ? 1 : 0;
  // At most `count` events have the same probability as a gamma value of shape count + 1 above the
  // mean. For count 0, both are exp(-mean).
  return isCumulative
    ? gammainc(mean, count + 1, true, true)
    : Math.exp(count * Math.log(mean) - mean - gammaln(count + 1));
}

function exponential(x: number, lambda: number, isCumulative: boolean): Value {
  if (x < 0 || lambda <= 0) return NUM_ERROR;
  // `expm1` keeps the digits of tiny results: for lambda * x = 1e-20, 1 - exp(-1e-20) would be
  // rounded to 0.
  return isCumulative ? -Math.expm1(-lambda * x) : lambda * Math.exp(-lambda * x);
}

function weibull(x: number, alpha: number, beta: number, isCumulative: boolean): Value {
  if (x < 0 || alpha <= 0 || beta <= 0) return NUM_ERROR;
  const power = (x / beta) ** alpha;
  // With alpha 1, this is the exponential distribution with lambda 1 / beta.
  return isCumulative ? -Math.expm1(-power) : (alpha / beta) * (x / beta) ** (alpha - 1) * Math.exp(-power);
}

function chiSquaredRight(x: number, degrees: number): Value {
  return x < 0 ? NUM_ERROR : chiSquaredRightTail(x, truncateDegrees(degrees));
}

/**
 * Degrees out of range become `NaN`, which passes the checks in `gammaInverse`, because
 * comparisons with `NaN` are false, and makes the result `NaN`.
 */
const chiSquaredInverse = (isAbove: boolean) => (chance: number, degrees: number) =>
  gammaInverse(chance, truncateDegrees(degrees) / 2, 2, isAbove);

const logarithm = (x: number) => (x > 0 ? gammaln(x) : NUM_ERROR);

/** Distributions based on the incomplete gamma function or the exponential function. */
export const gammaFunctions: FunctionGroup = {
  plain: {
    CHIDIST: chiSquaredRight,
    CHIINV: chiSquaredInverse(true),
    "CHISQ.DIST": (x: number, degrees: number, isCumulative: boolean) =>
      gammaDistribution(x, truncateDegrees(degrees) / 2, 2, isCumulative),
    "CHISQ.DIST.RT": chiSquaredRight,
    "CHISQ.INV": chiSquaredInverse(false),
    "CHISQ.INV.RT": chiSquaredInverse(true),
    "EXPON.DIST": exponential,
    EXPONDIST: exponential,
    GAMMA: gamma,
    "GAMMA.DIST": gammaDistribution,
    "GAMMA.INV": (chance: number, shape: number, scale: number) => gammaInverse(chance, shape, scale),
    GAMMADIST: gammaDistribution,
    // Passes on just three arguments, so `isAbove` keeps its default and the chance is measured
    // from below.
    GAMMAINV: (chance: number, shape: number, scale: number) => gammaInverse(chance, shape, scale),
    GAMMALN: logarithm,
    "GAMMALN.PRECISE": logarithm,
    POISSON: poisson,
    "POISSON.DIST": poisson,
    WEIBULL: weibull,
    "WEIBULL.DIST": weibull,
  },
};
