/*
 * Calculates binomial and negative binomial probabilities, ranges and inverses. Everything but the
 * cumulative negative binomial builds on `binomialProbability`, which does not check its
 * arguments: callers must pass whole numbers with 0 <= successes <= trials, and a chance from 0 to
 * 1.
 */
import betainc from "@stdlib/math-base-special-betainc";
import betaln from "@stdlib/math-base-special-betaln";
import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { isProbability } from "./shares.ts";

/** Returns the probability of exactly, or at most, this many successes. */
export function binomialProbability(successes: number, trials: number, chance: number, isCumulative: boolean): number {
  // With all trials successful, the second beta parameter would be 0, so this case is answered
  // directly.
  if (isCumulative) return successes === trials ? 1 : betainc(chance, successes + 1, trials - successes, true, true);
  // Otherwise, 0 * log(0) would make the result `NaN`.
  if (chance === 0 || chance === 1) return successes === trials * chance ? 1 : 0;
  const failures = trials - successes;
  // Logarithms keep large factorials from overflowing. The beta function holds the binomial
  // coefficient times trials + 1: for 2 of 4, 1 / B(3, 3) = 30, and 30 / 5 = 6.
  const logarithm = successes * Math.log(chance) + failures * Math.log1p(-chance) - betaln(successes + 1, failures + 1);
  return Math.exp(logarithm) / (trials + 1);
}

function binomial(successes: number, trials: number, chance: number, isCumulative: boolean): Value {
  const [count, all] = [Math.trunc(successes), Math.trunc(trials)];
  if (count < 0 || count > all || !isProbability(chance)) return NUM_ERROR;
  return binomialProbability(count, all, chance, isCumulative);
}

function range(trials: number, chance: number, successes: number, last = successes): Value {
  const [all, from, to] = [Math.trunc(trials), Math.trunc(successes), Math.trunc(last)];
  if (from < 0 || from > to || to > all || !isProbability(chance)) return NUM_ERROR;
  if (from === to) return binomialProbability(from, all, chance, false);
  if (from <= all * chance) {
    // The lower end belongs to the range, so only the probability up to `from - 1` is subtracted.
    return binomialProbability(to, all, chance, true) - (from ? binomialProbability(from - 1, all, chance, true) : 0);
  }
  // Beyond the middle, both probabilities would be close to 1 and lose precision, so failures are counted instead.
  const upTo = (failures: number) => (failures < 0 ? 0 : binomialProbability(failures, all, 1 - chance, true));
  // From 8 to 9 successes in 10 trials are 1 to 2 failures: upTo(2) - upTo(0). If `to` equals
  // `all`, the second call gets -1 and returns 0.
  return upTo(all - from) - upTo(all - to - 1);
}

/** Returns the smallest number of successes whose cumulative probability is at least `alpha`. */
function inverse(trials: number, chance: number, alpha: number): Value {
  if (trials < 0 || !isProbability(chance) || !isProbability(alpha)) return NUM_ERROR;
  const all = Math.trunc(trials);
  // The answer always lies in `from`..`to`, since all trials together reach probability 1. For 2
  // trials, chance 0.5 and alpha 0.75, the middle 1 reaches 0.75 and 0 does not, so the result is
  // 1.
  let [from, to] = [0, all];
  while (from < to) {
    const middle = Math.floor((from + to) / 2);
    // Allows for rounding errors if the probability is exactly `alpha`.
    if (binomialProbability(middle, all, chance, true) * (1 + 1e-13) < alpha) from = middle + 1;
    else to = middle;
  }
  return from;
}

function negativeBinomial(failures: number, successes: number, chance: number, isCumulative: boolean): Value {
  const [lost, won] = [Math.trunc(failures), Math.trunc(successes)];
  if (lost < 0 || won < 1 || !isProbability(chance)) return NUM_ERROR;
  if (isCumulative) return betainc(chance, won, lost + 1);
  // The last trial must be a success, which holds for won / (won + lost) of the arrangements. For
  // 1 failure, 2 successes and chance 0.5: 0.375 * 2 / 3 = 0.25.
  return (binomialProbability(won, won + lost, chance, false) * won) / (won + lost);
}

export const binomialFunctions: FunctionGroup = {
  plain: {
    "BINOM.DIST": binomial,
    "BINOM.DIST.RANGE": range,
    "BINOM.INV": inverse,
    BINOMDIST: binomial,
    CRITBINOM: inverse,
    "NEGBINOM.DIST": negativeBinomial,
    NEGBINOMDIST: (failures: number, successes: number, chance: number) =>
      negativeBinomial(failures, successes, chance, false),
  },
};
