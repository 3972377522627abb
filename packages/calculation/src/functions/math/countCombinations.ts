import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

/** Returns the product of every `step`th number, from `from` down to `to` (exclusive). */
function productDown(from: number, to: number, step = 1): number {
  let product = 1;
  for (let factor = from; factor > to && product < Infinity; factor -= step) product *= factor;
  return product;
}

/** Returns the number of ways to choose `chosen` of `things`. */
export function countCombinations(things: number, chosen: number): number {
  const count = Math.min(chosen, things - chosen);
  let ways = 1;
  for (let at = 1; at <= count && ways < Infinity; at++) ways = (ways * (things - count + at)) / at;
  return ways < 2 ** 53 ? Math.round(ways) : ways;
}

/** Returns the implementation of a function of two integers that must not be negative. Decimals are truncated. */
const ofCounts = (work: (things: number, chosen: number) => number) => (things: number, chosen: number) => {
  const [first, second] = [Math.trunc(things), Math.trunc(chosen)];
  return first < 0 || second < 0 ? NUM_ERROR : work(first, second);
};

/** `NaN` becomes an error in the caller. */
export const combinatoricFunctions: FunctionGroup = {
  plain: {
    COMBIN: ofCounts((things, chosen) => (chosen > things ? NaN : countCombinations(things, chosen))),
    COMBINA: ofCounts((things, chosen) => {
      if (chosen > things) return NaN;
      return chosen === 0 ? 1 : countCombinations(things + chosen - 1, chosen);
    }),
    FACT: (number: number) => (number < 0 ? NUM_ERROR : productDown(Math.trunc(number), 1)),
    FACTDOUBLE: (number: number) => (number < 0 ? NUM_ERROR : productDown(Math.trunc(number), 1, 2)),
    PERMUT: ofCounts((things, chosen) => (chosen > things ? NaN : productDown(things, things - chosen))),
    PERMUTATIONA: ofCounts((things, chosen) => things ** chosen),
  },
};
