import erf from "@stdlib/math-base-special-erf";
import erfc from "@stdlib/math-base-special-erfc";
import erfcinv from "@stdlib/math-base-special-erfcinv";
import { FormulaError, WRONG_NUMBER } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionFamily } from "../FunctionBody.ts";

/** Returns the probability of a value below `z` in the standard normal distribution. */
export const normalBelow = (z: number) => erfc(-z / Math.SQRT2) / 2;
const normalDensity = (z: number) => Math.exp((-z * z) / 2) / Math.sqrt(2 * Math.PI);
const normalInverse = (chance: number) => (chance > 0 && chance < 1 ? -Math.SQRT2 * erfcinv(2 * chance) : WRONG_NUMBER);

const standardize = (x: number, mean: number, deviation: number) =>
  deviation > 0 ? (x - mean) / deviation : WRONG_NUMBER;

function normal(x: number, mean: number, deviation: number, isCumulative: boolean): Value {
  if (deviation <= 0) return WRONG_NUMBER;
  const z = (x - mean) / deviation;
  return isCumulative ? normalBelow(z) : normalDensity(z) / deviation;
}

function inverse(chance: number, mean: number, deviation: number): number | FormulaError {
  const z = deviation > 0 ? normalInverse(chance) : WRONG_NUMBER;
  return z instanceof FormulaError ? z : mean + z * deviation;
}

function logNormal(x: number, mean: number, deviation: number, isCumulative: boolean): Value {
  if (x <= 0 || deviation <= 0) return WRONG_NUMBER;
  const z = (Math.log(x) - mean) / deviation;
  return isCumulative ? normalBelow(z) : normalDensity(z) / deviation / x;
}

function logInverse(chance: number, mean: number, deviation: number): Value {
  const logarithm = inverse(chance, mean, deviation);
  return logarithm instanceof FormulaError ? logarithm : Math.exp(logarithm);
}

function confidence(alpha: number, deviation: number, size: number): Value {
  if (alpha <= 0 || alpha >= 1 || size < 1) return WRONG_NUMBER;
  const distance = inverse(1 - alpha / 2, 0, deviation);
  return distance instanceof FormulaError ? distance : distance / Math.sqrt(Math.trunc(size));
}

const errorFunction = (lower: number, upper?: number) => (upper === undefined ? erf(lower) : erf(upper) - erf(lower));
const standard = (z: number, isCumulative = true) => (isCumulative ? normalBelow(z) : normalDensity(z));

export const normalDistributions: FunctionFamily = {
  plain: {
    CONFIDENCE: confidence,
    "CONFIDENCE.NORM": confidence,
    ERF: errorFunction,
    "ERF.PRECISE": erf,
    ERFC: erfc,
    "ERFC.PRECISE": erfc,
    FISHER: Math.atanh,
    FISHERINV: Math.tanh,
    GAUSS: (z: number) => erf(z / Math.SQRT2) / 2,
    LOGINV: logInverse,
    "LOGNORM.DIST": logNormal,
    "LOGNORM.INV": logInverse,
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
