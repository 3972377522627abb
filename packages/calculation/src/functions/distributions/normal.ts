/*
 * Calculates normal and log-normal distributions, their inverses, and related functions. Values
 * are converted to `z`, the distance from the mean in deviations, so that one standard
 * distribution serves all of them. Errors are returned as values, so the result of `inverse` must
 * be checked before calculating with it.
 */
import erf from "@stdlib/math-base-special-erf";
import erfc from "@stdlib/math-base-special-erfc";
import erfcinv from "@stdlib/math-base-special-erfcinv";
import { FormulaError, NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

/** Returns the probability of a value below `z` in the standard normal distribution. */
export const cumulativeNormal = (z: number) => erfc(-z / Math.SQRT2) / 2;
const normalDensity = (z: number) => Math.exp((-z * z) / 2) / Math.sqrt(2 * Math.PI);
/**
 * Solves `cumulativeNormal` for `z`. The chances 0 and 1 are excluded, because they belong to
 * infinite distances.
 */
const normalInverse = (chance: number) => (chance > 0 && chance < 1 ? -Math.SQRT2 * erfcinv(2 * chance) : NUM_ERROR);

const standardize = (x: number, mean: number, deviation: number) =>
  deviation > 0 ? (x - mean) / deviation : NUM_ERROR;

function normal(x: number, mean: number, deviation: number, isCumulative: boolean): Value {
  if (deviation <= 0) return NUM_ERROR;
  const z = (x - mean) / deviation;
  // A density is per unit of `x`, so a wider distribution is lower by the factor `deviation`. A
  // probability needs no such correction.
  return isCumulative ? cumulativeNormal(z) : normalDensity(z) / deviation;
}

function inverse(chance: number, mean: number, deviation: number): number | FormulaError {
  const z = deviation > 0 ? normalInverse(chance) : NUM_ERROR;
  return z instanceof FormulaError ? z : mean + z * deviation;
}

function logNormal(x: number, mean: number, deviation: number, isCumulative: boolean): Value {
  if (x <= 0 || deviation <= 0) return NUM_ERROR;
  const z = (Math.log(x) - mean) / deviation;
  // The additional division by `x` is the slope of the logarithm.
  return isCumulative ? cumulativeNormal(z) : normalDensity(z) / deviation / x;
}

function logInverse(chance: number, mean: number, deviation: number): Value {
  const logarithm = inverse(chance, mean, deviation);
  return logarithm instanceof FormulaError ? logarithm : Math.exp(logarithm);
}

function confidence(alpha: number, deviation: number, size: number): Value {
  if (alpha <= 0 || alpha >= 1 || size < 1) return NUM_ERROR;
  // Half of `alpha` lies beyond each end. For alpha 0.05, the chance 0.975 gives about 1.96
  // deviations, and a size of 4 halves that. A deviation of zero or less is rejected by `inverse`.
  const distance = inverse(1 - alpha / 2, 0, deviation);
  return distance instanceof FormulaError ? distance : distance / Math.sqrt(Math.trunc(size));
}

/**
 * With one bound, the integral runs from 0 to it. With two, it runs from `lower` to `upper`.
 */
const errorFunction = (lower: number, upper?: number) => (upper === undefined ? erf(lower) : erf(upper) - erf(lower));
/**
 * The default makes NORMSDIST cumulative when it is called with `z` alone.
 */
const standard = (z: number, isCumulative = true) => (isCumulative ? cumulativeNormal(z) : normalDensity(z));

export const normalDistributionFunctions: FunctionGroup = {
  plain: {
    CONFIDENCE: confidence,
    "CONFIDENCE.NORM": confidence,
    ERF: errorFunction,
    "ERF.PRECISE": erf,
    ERFC: erfc,
    "ERFC.PRECISE": erfc,
    FISHER: Math.atanh,
    FISHERINV: Math.tanh,
    // The probability between the mean and `z`, about 0.341 for 1, and negative below the mean.
    GAUSS: (z: number) => erf(z / Math.SQRT2) / 2,
    LOGINV: logInverse,
    "LOGNORM.DIST": logNormal,
    "LOGNORM.INV": logInverse,
    // Has no argument for the density, so it is fixed to cumulative.
    LOGNORMDIST: (x: number, mean: number, deviation: number) => logNormal(x, mean, deviation, true),
    "NORM.DIST": normal,
    "NORM.INV": inverse,
    "NORM.S.DIST": standard,
    "NORM.S.INV": normalInverse,
    NORMDIST: normal,
    NORMINV: inverse,
    NORMSDIST: standard,
    NORMSINV: normalInverse,
    PHI: normalDensity,
    STANDARDIZE: standardize,
  },
};
