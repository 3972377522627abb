/*
 * Gathers the implementations of worksheet functions and finds one by its name. When the module
 * loads, `add` copies the listed families into two maps, one for functions that take only their
 * arguments and one for those that also take the context. `loadDistributions` puts further
 * families into the same maps later, so what `bodyOf` finds can grow while the program runs.
 * `bodyOf` hides the difference between the maps behind one way of calling.
 */
import { cellInformation } from "./cellInformation.ts";
import { conditional } from "./criteria/conditional.ts";
import { database } from "./criteria/database.ts";
import { dates } from "./dates/dates.ts";
import { workdays } from "./dates/workdays.ts";
import { bits } from "./engineering/bits.ts";
import { complexNumbers } from "./engineering/complexNumbers.ts";
import { units } from "./engineering/units.ts";
import { external } from "./external.ts";
import type { ContextualBody, FunctionBody, FunctionFamily } from "./FunctionBody.ts";
import { annuities } from "./financial/annuities.ts";
import { bonds } from "./financial/bonds.ts";
import { cashFlows } from "./financial/cashFlows.ts";
import { depreciation } from "./financial/depreciation.ts";
import { discounts } from "./financial/discounts.ts";
import { interest } from "./financial/interest.ts";
import { information } from "./information.ts";
import { logical } from "./logical.ts";
import { arrays } from "./lookup/arrays.ts";
import { lookups } from "./lookup/lookups.ts";
import { references } from "./lookup/references.ts";
import { sorting } from "./lookup/sorting.ts";
import { xlookup } from "./lookup/xlookup.ts";
import { counting } from "./math/combinations.ts";
import { elementary } from "./math/elementary.ts";
import { generated } from "./math/generated.ts";
import { matrices } from "./math/matrices.ts";
import { numerals } from "./math/numerals.ts";
import { rounding } from "./math/rounding.ts";
import { subtotals } from "./math/subtotals.ts";
import { sums } from "./math/sums.ts";
import { correlations } from "./statistics/correlation.ts";
import { ranks } from "./statistics/ranks.ts";
import { regression } from "./statistics/regression.ts";
import { summaries } from "./statistics/summaries.ts";
import { characters } from "./text/characters.ts";
import { joined } from "./text/joined.ts";
import { numbers } from "./text/numbers.ts";
import { pieces } from "./text/pieces.ts";

/**
 * If two families declare the same name for the same map, the later one in this list wins, because
 * `add` overwrites.
 */
const families: readonly FunctionFamily[] = [
  annuities,
  arrays,
  bits,
  bonds,
  cashFlows,
  cellInformation,
  characters,
  complexNumbers,
  conditional,
  correlations,
  counting,
  database,
  dates,
  depreciation,
  discounts,
  elementary,
  external,
  generated,
  information,
  interest,
  joined,
  logical,
  lookups,
  matrices,
  numbers,
  numerals,
  pieces,
  ranks,
  references,
  regression,
  rounding,
  sorting,
  subtotals,
  summaries,
  sums,
  units,
  workdays,
  xlookup,
];

/**
 * Both maps must be initialised above the call of `add`, which fills them at once. `add` itself is
 * hoisted, so it may stand below its call.
 */
const plain = new Map<string, FunctionBody>();
const contextual = new Map<string, ContextualBody>();
add(families);

function add(families: readonly FunctionFamily[]): void {
  for (const family of families) {
    for (const [name, body] of Object.entries(family.plain ?? {})) plain.set(name, body);
    for (const [name, body] of Object.entries(family.contextual ?? {})) contextual.set(name, body);
  }
}

/**
 * Loads functions that need much code and are rarely used, while the renderer waits for its workbook. Until they are
 * loaded, formulas with these functions keep their stored results.
 */
export async function loadDistributions(): Promise<void> {
  // Nothing is added until the import has succeeded, so a failed load rejects the promise and
  // leaves both maps as they were.
  const { distributions } = await import("./distributions/distributions.ts");
  add(distributions);
}

/** Returns the implementation of a function. The context is always its first parameter. */
export function bodyOf(name: string): ContextualBody | undefined {
  const body = plain.get(name);
  // A contextual implementation wins over a plain one of the same name. The wrapper of a plain one
  // drops the context and is created anew on each call, so results can't be compared by identity.
  return contextual.get(name) ?? (body && ((_context, ...values) => body(...values)));
}
