/*
 * Finds the code behind a function name. When the module loads, the function groups are merged
 * into two maps, one for functions that take only values and one for those that also need the call
 * context. Lookups read these maps on every call and give both kinds the same shape, so callers
 * always pass a context. The distribution functions join the same maps later, once they have been
 * loaded on demand.
 */
import { cellInformationFunctions } from "./cellInformationFunctions.ts";
import { conditionalFunctions } from "./criteria/conditionalFunctions.ts";
import { databaseFunctions } from "./criteria/databaseFunctions.ts";
import { dateFunctions } from "./dates/dateFunctions.ts";
import { workdayFunctions } from "./dates/workdayFunctions.ts";
import { bitFunctions } from "./engineering/bitFunctions.ts";
import { complexNumberFunctions } from "./engineering/complexNumberFunctions.ts";
import { unitFunctions } from "./engineering/unitFunctions.ts";
import { externalFunctions } from "./externalFunctions.ts";
import type { ContextualImplementation, FunctionGroup, FunctionImplementation } from "./FunctionImplementation.ts";
import { annuityFunctions } from "./financial/annuityFunctions.ts";
import { bondFunctions } from "./financial/bondFunctions.ts";
import { cashFlowFunctions } from "./financial/cashFlowFunctions.ts";
import { depreciationFunctions } from "./financial/depreciationFunctions.ts";
import { discountFunctions } from "./financial/discountFunctions.ts";
import { interestFunctions } from "./financial/interestFunctions.ts";
import { informationFunctions } from "./informationFunctions.ts";
import { logicalFunctions } from "./logicalFunctions.ts";
import { arrayFunctions } from "./lookup/arrayFunctions.ts";
import { lookupFunctions } from "./lookup/lookupFunctions.ts";
import { referenceFunctions } from "./lookup/referenceFunctions.ts";
import { sortingFunctions } from "./lookup/sortingFunctions.ts";
import { xlookupFunctions } from "./lookup/xlookupFunctions.ts";
import { combinatoricFunctions } from "./math/countCombinations.ts";
import { elementaryFunctions } from "./math/elementaryFunctions.ts";
import { generatorFunctions } from "./math/generatorFunctions.ts";
import { matrixFunctions } from "./math/matrixFunctions.ts";
import { numeralFunctions } from "./math/numeralFunctions.ts";
import { roundingFunctions } from "./math/roundingFunctions.ts";
import { subtotalFunctions } from "./math/subtotalFunctions.ts";
import { sumFunctions } from "./math/sumFunctions.ts";
import { correlationFunctions } from "./statistics/correlation.ts";
import { rankFunctions } from "./statistics/rankFunctions.ts";
import { regressionFunctions } from "./statistics/regressionFunctions.ts";
import { summaryFunctions } from "./statistics/summaryFunctions.ts";
import { characterFunctions } from "./text/characterFunctions.ts";
import { numberTextFunctions } from "./text/numberTextFunctions.ts";
import { substringFunctions } from "./text/substringFunctions.ts";
import { textArrayFunctions } from "./text/textArrayFunctions.ts";

/**
 * A group has to be listed here for its functions to be found. If two groups define the same name
 * in the same map, the later one replaces the earlier one.
 */
const families: readonly FunctionGroup[] = [
  annuityFunctions,
  arrayFunctions,
  bitFunctions,
  bondFunctions,
  cashFlowFunctions,
  cellInformationFunctions,
  characterFunctions,
  complexNumberFunctions,
  conditionalFunctions,
  correlationFunctions,
  combinatoricFunctions,
  databaseFunctions,
  dateFunctions,
  depreciationFunctions,
  discountFunctions,
  elementaryFunctions,
  externalFunctions,
  generatorFunctions,
  informationFunctions,
  interestFunctions,
  textArrayFunctions,
  logicalFunctions,
  lookupFunctions,
  matrixFunctions,
  numberTextFunctions,
  numeralFunctions,
  substringFunctions,
  rankFunctions,
  referenceFunctions,
  regressionFunctions,
  roundingFunctions,
  sortingFunctions,
  subtotalFunctions,
  summaryFunctions,
  sumFunctions,
  unitFunctions,
  workdayFunctions,
  xlookupFunctions,
];

/**
 * Maps, unlike plain objects, have no inherited keys, so a name such as "constructor" is not found
 * by accident.
 */
const plain = new Map<string, FunctionImplementation>();
const contextual = new Map<string, ContextualImplementation>();
// Has to stay below the two maps and the list, which cannot be read before they are initialized.
// The function itself may follow, as function declarations are hoisted.
add(families);

/**
 * The parameter hides the list of the same name, so that groups loaded later can be added in the
 * same way.
 */
function add(families: readonly FunctionGroup[]): void {
  for (const family of families) {
    for (const [name, body] of Object.entries(family.plain ?? {})) plain.set(name, body);
    for (const [name, body] of Object.entries(family.contextual ?? {})) contextual.set(name, body);
  }
}

/**
 * Loads functions that need much code and are rarely used, while the renderer waits for its workbook. Until they are
 * loaded, formulas with these functions keep their stored results.
 */
export async function loadDistributionFunctions(): Promise<void> {
  // The dynamic import keeps this code out of the initial load. Calling this again is harmless, as
  // the module is evaluated once and the same entries are set again.
  const { distributionFunctions } = await import("./distributions/distributionFunctions.ts");
  // Results of earlier lookups do not change. Whoever got `undefined` for one of these names has
  // to ask again.
  add(distributionFunctions);
}

/** Returns the implementation of a function. The context is always its first parameter. */
export function implementationOf(name: string): ContextualImplementation | undefined {
  const body = plain.get(name);
  // A contextual entry wins over a plain one of the same name. Plain functions get a wrapper that
  // drops the context, so SLN called with a context, 30000, 7500 and 10 receives just the three
  // numbers and returns 2250. The wrapper is new for each call, so results should not be compared
  // by identity. Names must match exactly, including case, and unknown ones give `undefined`.
  return contextual.get(name) ?? (body && ((_context, ...values) => body(...values)));
}
