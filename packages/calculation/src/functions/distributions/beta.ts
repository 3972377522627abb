/*
 * Calculates the beta distribution on any interval, and its inverse. Values are moved from
 * `from`..`to` to a share between 0 and 1, where the special functions work, and results are
 * stretched back.
 */
import betaincinv from "@stdlib/math-base-special-betaincinv";
import betaln from "@stdlib/math-base-special-betaln";
import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { betaProbability, isProbability } from "./shares.ts";

function beta(x: number, a: number, b: number, isCumulative: boolean, from = 0, to = 1): Value {
  // If `from` is above `to`, no `x` passes both comparisons, so only equal bounds need their own
  // check.
  if (a <= 0 || b <= 0 || x < from || x > to || from === to) return NUM_ERROR;
  if (isCumulative) return betaProbability(x - from, to - x, a, b, false);
  // The density is divided by the width, because the same area is spread over it. For x = 2, a = b
  // = 2 and the bounds 1 and 3, it is 1.5 / 2 = 0.75.
  const [part, rest] = [(x - from) / (to - from), (to - x) / (to - from)];
  return (part ** (a - 1) * rest ** (b - 1)) / Math.exp(betaln(a, b)) / (to - from);
}

function inverse(chance: number, a: number, b: number, from = 0, to = 1): Value {
  if (!isProbability(chance) || a <= 0 || b <= 0 || from >= to) return NUM_ERROR;
  return from + betaincinv(chance, a, b) * (to - from);
}

export const betaFunctions: FunctionGroup = {
  plain: {
    "BETA.DIST": beta,
    "BETA.INV": inverse,
    BETADIST: (x: number, a: number, b: number, from?: number, to?: number) => beta(x, a, b, true, from, to),
    BETAINV: inverse,
  },
};
