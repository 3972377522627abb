import { conditional } from "./criteria/conditional.ts";
import { database } from "./criteria/database.ts";
import { dates } from "./dates/dates.ts";
import { workdays } from "./dates/workdays.ts";
import { bessel } from "./engineering/bessel.ts";
import { bits } from "./engineering/bits.ts";
import { complexNumbers } from "./engineering/complexNumbers.ts";
import { units } from "./engineering/units.ts";
import type { ContextualBody, FunctionBody, FunctionFamily } from "./FunctionBody.ts";
import { counting } from "./math/combinations.ts";
import { elementary } from "./math/elementary.ts";
import { generated } from "./math/generated.ts";
import { matrices } from "./math/matrices.ts";
import { numerals } from "./math/numerals.ts";
import { rounding } from "./math/rounding.ts";
import { subtotals } from "./math/subtotals.ts";
import { sums } from "./math/sums.ts";
import { betaFamily } from "./statistics/betaFamily.ts";
import { correlations } from "./statistics/correlation.ts";
import { gammaFamily } from "./statistics/gammaFamily.ts";
import { hypergeometricDistribution } from "./statistics/hypergeometric.ts";
import { normalDistributions } from "./statistics/normal.ts";
import { ranks } from "./statistics/ranks.ts";
import { regression } from "./statistics/regression.ts";
import { significance } from "./statistics/significance.ts";
import { summaries } from "./statistics/summaries.ts";

const families: readonly FunctionFamily[] = [
  bessel,
  betaFamily,
  bits,
  complexNumbers,
  conditional,
  correlations,
  counting,
  database,
  dates,
  elementary,
  gammaFamily,
  generated,
  hypergeometricDistribution,
  matrices,
  normalDistributions,
  numerals,
  ranks,
  regression,
  rounding,
  significance,
  subtotals,
  summaries,
  sums,
  units,
  workdays,
];

const plain = new Map<string, FunctionBody>();
const contextual = new Map<string, ContextualBody>();
for (const family of families) {
  for (const [name, body] of Object.entries(family.plain ?? {})) plain.set(name, body);
  for (const [name, body] of Object.entries(family.contextual ?? {})) contextual.set(name, body);
}

/** What works a function out, in the form in which all get the context. */
export function bodyOf(name: string): ContextualBody | undefined {
  const body = plain.get(name);
  return contextual.get(name) ?? (body && ((_context, ...values) => body(...values)));
}
