/*
 * Calculates chances, densities and inverses of the beta, binomial, negative binomial, F and t
 * distributions. Chances of t, F and beta go through chanceOfShare, and the inverses of t and F
 * through proportionOf. Both work with the two complementary shares, which keeps small values
 * accurate. The functions in the table check their arguments and truncate counts and degrees
 * first. The exported helpers check nothing, so their callers must pass valid arguments.
 */
import betainc from "@stdlib/math-base-special-betainc";
import betaincinv from "@stdlib/math-base-special-betaincinv";
import betaln from "@stdlib/math-base-special-betaln";
import { WRONG_NUMBER } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionFamily } from "../FunctionBody.ts";

/**
 * The chance that one part of a whole is at most part / (part + rest), or at least that. The smaller of the two shares goes into
 * the function, as the greater one would have lost its last digits.
 */
function chanceOfShare(part: number, rest: number, a: number, b: number, isAbove: boolean): number {
  // Swapping a and b turns a share into the remaining one, and the tail flips with it. For part =
  // 3 and rest = 1, the chance of at most 3/4 is calculated as that of at least 1/4.
  if (part < rest) return betainc(part / (part + rest), a, b, true, isAbove);
  return betainc(rest / (part + rest), b, a, true, !isAbove);
}

/** The proportion part / rest that a chance belongs to. */
function proportionOf(chance: number, a: number, b: number, isAbove: boolean): number {
  // Both shares are inverted separately, because 1 minus a share close to 1 would lose digits.
  return betaincinv(chance, a, b, isAbove) / betaincinv(chance, b, a, !isAbove);
}

/** The chance of a value that is at least so far above zero in the t distribution. */
export function studentAbove(distance: number, degrees: number): number {
  // Squaring merges both ends of the distribution, hence the half: distance 1 with 1 degree gives
  // 0.5 / 2 = 0.25.
  const chance = chanceOfShare(distance * distance, degrees, 0.5, degrees / 2, true) / 2;
  // The square has lost the sign, so a negative distance takes the complement.
  return distance < 0 ? 1 - chance : chance;
}

function studentDensity(x: number, degrees: number): number {
  // The logarithms are combined before the exponential, as the single factors could underflow with
  // many degrees.
  return Math.exp(-((degrees + 1) / 2) * Math.log1p((x * x) / degrees) - betaln(0.5, degrees / 2)) / Math.sqrt(degrees);
}

/** The distance from zero that both ends together pass with a chance. */
export function studentInverse(chance: number, degrees: number): number {
  // The proportion is the squared distance divided by the degrees, so this undoes twice the result
  // of studentAbove.
  return Math.sqrt(degrees * proportionOf(chance, 0.5, degrees / 2, true));
}

/** The chance of a value above x in the F distribution, or below it. */
export function fisherChance(x: number, first: number, second: number, isAbove: boolean): number {
  return chanceOfShare(first * x, second, first / 2, second / 2, isAbove);
}

function fisherDensity(x: number, first: number, second: number): number {
  // At 0 the formula below would divide 0 by 0, so the limit is returned, which depends on the
  // first degrees alone.
  if (x === 0) return first > 2 ? 0 : first === 2 ? 1 : Infinity;
  const [a, b] = [first / 2, second / 2];
  const scaled = (first * x) / second;
  return Math.exp(a * Math.log(scaled) - (a + b) * Math.log1p(scaled) - betaln(a, b)) / x;
}

/** Runs with whole degrees of freedom, which stand in the given places. */
const withDegrees =
  (count: 1 | 2, work: (x: number, first: number, second: any, ...others: any[]) => Value) =>
  (x: number, ...others: any[]): Value => {
    // Only the degrees are truncated. Other arguments keep their decimals and their order.
    const degrees = others.slice(0, count).map(Math.trunc);
    // The negated test also catches NaN, which truncating a missing argument results in.
    if (degrees.some((degree) => !(degree >= 1 && degree <= 1e10))) return WRONG_NUMBER;
    const [first = 0, ...rest] = [...degrees, ...others.slice(count)];
    return work(x, first, ...(rest as [any]));
  };

const isChance = (chance: number) => chance >= 0 && chance <= 1;

/**
 * The distribution is symmetric, so the chance below x is the one above -x.
 */
const student = withDegrees(1, (x, degrees, isCumulative: boolean) =>
  isCumulative ? studentAbove(-x, degrees) : studentDensity(x, degrees),
);
const studentRight = withDegrees(1, (x, degrees) => studentAbove(x, degrees));
const studentBoth = withDegrees(1, (x, degrees) => (x < 0 ? WRONG_NUMBER : 2 * studentAbove(x, degrees)));
const studentBothInverse = withDegrees(1, (chance, degrees) =>
  chance > 0 && chance <= 1 ? studentInverse(chance, degrees) : WRONG_NUMBER,
);

const fisherRight = withDegrees(2, (x, first, second: number) =>
  x < 0 ? WRONG_NUMBER : fisherChance(x, first, second, true),
);
const fisherInverse = (isAbove: boolean) =>
  withDegrees(2, (chance, first, second: number) => {
    if (!isChance(chance)) return WRONG_NUMBER;
    // The proportion equals first * x / second, which is solved for x here.
    return (proportionOf(chance, first / 2, second / 2, isAbove) * second) / first;
  });

function beta(x: number, a: number, b: number, isCumulative: boolean, from = 0, to = 1): Value {
  // This rejects from > to as well, since no x lies between them then.
  if (a <= 0 || b <= 0 || x < from || x > to || from === to) return WRONG_NUMBER;
  if (isCumulative) return chanceOfShare(x - from, to - x, a, b, false);
  const [part, rest] = [(x - from) / (to - from), (to - x) / (to - from)];
  // Dividing by the width adapts the density to the interval: x = 3 between 1 and 5 with a = 2 and
  // b = 1 gives 0.5 / 0.5 / 4 = 0.25.
  return (part ** (a - 1) * rest ** (b - 1)) / Math.exp(betaln(a, b)) / (to - from);
}

function betaInverse(chance: number, a: number, b: number, from = 0, to = 1): Value {
  if (!isChance(chance) || a <= 0 || b <= 0 || from >= to) return WRONG_NUMBER;
  return from + betaincinv(chance, a, b) * (to - from);
}

export function binomialChance(successes: number, trials: number, chance: number, isCumulative: boolean): number {
  // If successes equal trials, the second parameter would be 0, which is outside the domain of the
  // incomplete beta function.
  if (isCumulative) return successes === trials ? 1 : betainc(chance, successes + 1, trials - successes, true, true);
  // The logarithm of 0 times a count of 0 would be NaN below.
  if (chance === 0 || chance === 1) return successes === trials * chance ? 1 : 0;
  const failures = trials - successes;
  // The binomial coefficient is 1 / ((trials + 1) * B(successes + 1, failures + 1)). As a
  // logarithm, it can't overflow for many trials.
  const logarithm = successes * Math.log(chance) + failures * Math.log1p(-chance) - betaln(successes + 1, failures + 1);
  return Math.exp(logarithm) / (trials + 1);
}

function binomial(successes: number, trials: number, chance: number, isCumulative: boolean): Value {
  const [count, all] = [Math.trunc(successes), Math.trunc(trials)];
  if (count < 0 || count > all || !isChance(chance)) return WRONG_NUMBER;
  return binomialChance(count, all, chance, isCumulative);
}

function binomialRange(trials: number, chance: number, successes: number, last = successes): Value {
  const [all, from, to] = [Math.trunc(trials), Math.trunc(successes), Math.trunc(last)];
  if (from < 0 || from > to || to > all || !isChance(chance)) return WRONG_NUMBER;
  // A single count is calculated directly, which avoids the rounding errors of a difference.
  if (from === to) return binomialChance(from, all, chance, false);
  // For 1 to 2 successes in 3 trials with chance 0.5, this is 7/8 - 1/8 = 0.75.
  return binomialChance(to, all, chance, true) - (from ? binomialChance(from - 1, all, chance, true) : 0);
}

/** The fewest successes whose chance, with all below them, reaches alpha. */
function binomialInverse(trials: number, chance: number, alpha: number): Value {
  if (trials < 0 || !isChance(chance) || !isChance(alpha)) return WRONG_NUMBER;
  const all = Math.trunc(trials);
  let [from, to] = [0, all];
  // The cumulative chance grows with the count, so halving works. For 4 trials with chance 0.5 and
  // alpha 0.5, 2 reaches alpha with 11/16, but 1 doesn't with 5/16, so the result is 2.
  while (from < to) {
    const middle = Math.floor((from + to) / 2);
    // The last digits aren't exact, where the chance is the very one that is asked for.
    if (binomialChance(middle, all, chance, true) * (1 + 1e-13) < alpha) from = middle + 1;
    else to = middle;
  }
  return from;
}

function negativeBinomial(failures: number, successes: number, chance: number, isCumulative: boolean): Value {
  const [lost, won] = [Math.trunc(failures), Math.trunc(successes)];
  if (lost < 0 || won < 1 || !isChance(chance)) return WRONG_NUMBER;
  if (isCumulative) return betainc(chance, won, lost + 1);
  // The last trial must be a success, which holds for won / (won + lost) of the arrangements. One
  // failure and 2 successes with chance 0.5 give 3/8 * 2/3 = 0.25.
  return (binomialChance(won, won + lost, chance, false) * won) / (won + lost);
}

/** Distributions that follow from the incomplete beta function. */
export const betaFamily: FunctionFamily = {
  plain: {
    "BETA.DIST": beta,
    "BETA.INV": betaInverse,
    BETADIST: (x: number, a: number, b: number, from?: number, to?: number) => beta(x, a, b, true, from, to),
    BETAINV: betaInverse,
    "BINOM.DIST": binomial,
    "BINOM.DIST.RANGE": binomialRange,
    "BINOM.INV": binomialInverse,
    BINOMDIST: binomial,
    CRITBINOM: binomialInverse,
    "F.DIST": withDegrees(2, (x, first, second: number, isCumulative: boolean) => {
      if (x < 0) return WRONG_NUMBER;
      return isCumulative ? fisherChance(x, first, second, false) : fisherDensity(x, first, second);
    }),
    "F.DIST.RT": fisherRight,
    "F.INV": fisherInverse(false),
    "F.INV.RT": fisherInverse(true),
    FDIST: fisherRight,
    FINV: fisherInverse(true),
    "NEGBINOM.DIST": negativeBinomial,
    NEGBINOMDIST: (failures: number, successes: number, chance: number) =>
      negativeBinomial(failures, successes, chance, false),
    "T.DIST": student,
    "T.DIST.2T": studentBoth,
    "T.DIST.RT": studentRight,
    "T.INV": withDegrees(1, (chance, degrees) => {
      if (chance <= 0 || chance >= 1) return WRONG_NUMBER;
      // studentInverse expects the chance of both ends, so that of the nearer end is doubled:
      // 0.975 becomes 0.05. Below 0.5 the result is negative.
      return chance < 0.5 ? -studentInverse(2 * chance, degrees) : studentInverse(2 * (1 - chance), degrees);
    }),
    "T.INV.2T": studentBothInverse,
    TDIST: withDegrees(1, (x, degrees, tails: number) => {
      const sides = Math.trunc(tails);
      // The number of tails is also the factor, so nothing but 1 and 2 is accepted.
      return x < 0 || (sides !== 1 && sides !== 2) ? WRONG_NUMBER : sides * studentAbove(x, degrees);
    }),
    TINV: studentBothInverse,
  },
};
