import betaincinv from "@stdlib/math-base-special-betaincinv";
import betaln from "@stdlib/math-base-special-betaln";
import { WRONG_NUMBER } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import type { FunctionFamily } from "../FunctionBody.ts";
import { chanceOfShare, isChance } from "./shares.ts";

function beta(x: number, a: number, b: number, isCumulative: boolean, from = 0, to = 1): Value {
  if (a <= 0 || b <= 0 || x < from || x > to || from === to) return WRONG_NUMBER;
  if (isCumulative) return chanceOfShare(x - from, to - x, a, b, false);
  const [part, rest] = [(x - from) / (to - from), (to - x) / (to - from)];
  return (part ** (a - 1) * rest ** (b - 1)) / Math.exp(betaln(a, b)) / (to - from);
}

function inverse(chance: number, a: number, b: number, from = 0, to = 1): Value {
  if (!isChance(chance) || a <= 0 || b <= 0 || from >= to) return WRONG_NUMBER;
  return from + betaincinv(chance, a, b) * (to - from);
}

export const betaDistribution: FunctionFamily = {
  plain: {
    "BETA.DIST": beta,
    "BETA.INV": inverse,
    BETADIST: (x: number, a: number, b: number, from?: number, to?: number) => beta(x, a, b, true, from, to),
    BETAINV: inverse,
  },
};
