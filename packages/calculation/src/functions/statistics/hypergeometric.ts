/*
 * Calculates the chance of drawing a number of successes without replacement, alone or together
 * with all smaller numbers.
 */
import { WRONG_NUMBER } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionFamily } from "../FunctionBody.ts";
import { binomialChance } from "./betaFamily.ts";

function hypergeometric(
  successes: number,
  sample: number,
  populationSuccesses: number,
  population: number,
  isCumulative: boolean,
): Value {
  const [won, drawn, good, all] = [successes, sample, populationSuccesses, population].map(Math.trunc) as number[] as [
    number,
    number,
    number,
    number,
  ];
  const bad = all - good;
  if (won < 0 || drawn <= 0 || good <= 0 || all <= 0 || drawn > all || good > all) return WRONG_NUMBER;
  if (won > drawn || won > good || drawn - won > bad) return WRONG_NUMBER;
  const share = drawn / all;
  // The powers of share cancel out, which leaves the quotient of binomial coefficients.
  // Calculating these as chances keeps large ones from overflowing.
  let chance =
    (binomialChance(won, good, share, false) * binomialChance(drawn - won, bad, share, false)) /
    binomialChance(drawn, all, share, false);
  let total = chance;
  // Each chance gives the one for a success less.
  for (let count = won; isCumulative && count > 0 && chance > total * 1e-17; count--) {
    // With won = 1, drawn = 2, good = 2 and bad = 2, the chance 2/3 is multiplied by 1/4. The
    // result 1/6 raises the total to 5/6.
    chance *= (count * (bad - drawn + count)) / ((good - count + 1) * (drawn - count + 1));
    total += chance;
  }
  return total;
}

export const hypergeometricDistribution: FunctionFamily = {
  plain: {
    "HYPGEOM.DIST": hypergeometric,
    HYPGEOMDIST: (successes: number, sample: number, populationSuccesses: number, population: number) =>
      hypergeometric(successes, sample, populationSuccesses, population, false),
  },
};
