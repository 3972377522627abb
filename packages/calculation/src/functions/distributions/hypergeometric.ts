/*
 * Calculates the probability of drawing a number of good items without putting any back.
 * `hypergeometric` checks and truncates the arguments, `chanceOf` gives a single probability, and
 * `chanceUpTo` starts from it and adds the smaller counts. Both rely on counts that are possible
 * for the draw.
 */
import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { binomialProbability } from "./binomial.ts";

/** A sample from a population with two kinds of items. */
interface Draw {
  readonly drawn: number;
  readonly good: number;
  readonly bad: number;
}

function chanceOf(won: number, { drawn, good, bad }: Draw): number {
  const share = drawn / (good + bad);
  // The powers of `share` cancel out in the division, so it only keeps the factors at a moderate
  // size. Drawing 2 from 2 good and 2 bad, one good item has 0.5 * 0.5 / 0.375 = 2 / 3.
  const ways = binomialProbability(won, good, share, false) * binomialProbability(drawn - won, bad, share, false);
  return ways / binomialProbability(drawn, good + bad, share, false);
}

/** Returns the probability of at most `won` good items. Each probability follows from the previous one. */
function chanceUpTo(won: number, { drawn, good, bad }: Draw): number {
  let chance = chanceOf(won, { drawn, good, bad });
  let total = chance;
  for (let count = won; count > 0 && chance > total * 1e-17; count--) {
    // Goes from `count` to count - 1. In the same draw, 2 / 3 * 1 / 4 = 1 / 6 for no good item. At
    // the lowest possible count, the factor is 0, which ends the loop.
    chance *= (count * (bad - drawn + count)) / ((good - count + 1) * (drawn - count + 1));
    total += chance;
  }
  return total;
}

function hypergeometric(
  successes: number,
  sample: number,
  populationSuccesses: number,
  population: number,
  isCumulative: boolean,
): Value {
  const [won, drawn, good] = [Math.trunc(successes), Math.trunc(sample), Math.trunc(populationSuccesses)];
  const bad = Math.trunc(population) - good;
  if (won < 0 || drawn <= 0 || good <= 0 || drawn > good + bad || bad < 0) return NUM_ERROR;
  if (won > drawn || won > good || drawn - won > bad) return NUM_ERROR;
  const draw = { drawn, good, bad };
  if (!isCumulative) return chanceOf(won, draw);
  if (won <= (drawn * good) / (good + bad)) return chanceUpTo(won, draw);
  // Beyond the middle, there are fewer failures than successes, so these are counted.
  const lost = drawn - won - 1;
  // At most `won` good items means more than `lost` bad ones, so the kinds are swapped. If `won`
  // equals `good`, `lost` bad items would be an impossible draw, so this must be answered before
  // calling `chanceUpTo`.
  return lost < 0 || won === good ? 1 : 1 - chanceUpTo(lost, { drawn, good: bad, bad: good });
}

export const hypergeometricFunctions: FunctionGroup = {
  plain: {
    "HYPGEOM.DIST": hypergeometric,
    HYPGEOMDIST: (successes: number, sample: number, populationSuccesses: number, population: number) =>
      hypergeometric(successes, sample, populationSuccesses, population, false),
  },
};
