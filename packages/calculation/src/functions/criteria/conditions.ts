import { FormulaError, VALUE_ERROR } from "../../values/FormulaError.ts";
import { NumberOrder } from "../../values/NumberOrder.ts";
import type { Reference } from "../../values/Reference.ts";
import type { Scalar } from "../../values/Value.ts";
import { ValueIndex } from "../../values/ValueIndex.ts";
import type { CallContext } from "../FunctionImplementation.ts";
import { type Criterion, parseCriterion } from "./Criterion.ts";
import { NumericTextIndex } from "./NumericTextIndex.ts";

/**
 * A criterion with the cells that it applies to. Positions in them are counted row by row from 0, so they match between
 * conditions.
 */
interface Condition extends Criterion {
  readonly cells: Reference;
}

/** Parses alternating ranges and criteria. All ranges must have the same size as the first. */
export function parseConditions(
  context: CallContext,
  { rows, columns }: Reference,
  values: readonly (Reference | Scalar)[],
): Condition[] | FormulaError {
  const conditions: Condition[] = [];
  for (let at = 0; at < values.length; at += 2) {
    const cells = values[at] as Reference;
    if (cells.rows !== rows || cells.columns !== columns) return VALUE_ERROR;
    conditions.push({ cells, ...parseCriterion(values[at + 1] as Scalar, context) });
  }
  return conditions;
}

/** Up to this many positions are tested one by one, which is faster than using the index of another condition. */
const FEW_PLACES = 100;

const isSameRange = (a: Reference, b: Reference) =>
  a.sheet === b.sheet && a.range.every((edge, at) => edge === b.range[at]);

const valueAt = (cells: Reference, place: number) => cells.at(Math.floor(place / cells.columns), place % cells.columns);

/** Returns the positions that match a condition according to an index, or `undefined` if no index can be used. */
function indexedPlaces(
  context: CallContext,
  { cells, wanted, numbers }: Condition,
  conditions: readonly Condition[],
): readonly number[] | undefined {
  if (numbers) {
    // A lower and an upper limit for the same cells are combined into one search.
    const limits = conditions.filter((other) => other.numbers && isSameRange(other.cells, cells));
    const isBeyond = (side: Condition["numbers"]) => (number: number) =>
      limits.some((limit) => limit.numbers === side && !limit.test(number));
    return cells.reader.derived(cells, NumberOrder.ofCells).between(isBeyond("above"), isBeyond("below"));
  }
  if (wanted === undefined) return undefined;
  const places = cells.reader.derived(cells, ValueIndex.ofCells).all(wanted);
  if (typeof wanted !== "number") return places;
  const inTexts = cells.reader.derived(cells, NumericTextIndex.ofCells).placesOf(wanted, context);
  return inTexts.length ? [...places, ...inTexts] : places;
}

/**
 * Returns the positions that meet all conditions, or `undefined` if empty cells meet them, as these can't be
 * enumerated.
 */
function placesOf(context: CallContext, conditions: readonly Condition[]): readonly number[] | undefined {
  let [found, source]: [readonly number[] | undefined, Condition | undefined] = [undefined, undefined];
  // Conditions for equal values come first: they are fast and usually have few matches, while an interval may match
  // half of the cells.
  for (const condition of conditions.toSorted((a, b) => Number(Boolean(a.numbers)) - Number(Boolean(b.numbers)))) {
    if (found && found.length <= FEW_PLACES) break;
    const places = indexedPlaces(context, condition, conditions);
    if (places && (!found || places.length < found.length)) [found, source] = [places, condition];
  }
  source ??= conditions.find(({ test }) => !test(null));
  if (!source) return undefined;
  found ??= placesThat(source.cells, source.test);
  const others = conditions.filter((condition) => condition !== source);
  return others.length
    ? found.filter((place) => others.every(({ cells, test }) => test(valueAt(cells, place))))
    : found;
}

function placesThat(cells: Reference, test: (value: Scalar) => boolean): number[] {
  const places: number[] = [];
  cells.walk((value, row, column) => void (test(value) && places.push(row * cells.columns + column)));
  return places;
}

export function countMatches(context: CallContext, conditions: readonly Condition[]): number {
  const places = placesOf(context, conditions);
  if (places) return places.length;
  const { rows, columns } = conditions[0]!.cells;
  const failing = new Set(conditions.flatMap(({ cells, test }) => placesThat(cells, (value) => !test(value))));
  return rows * columns - failing.size;
}

/** Returns the numbers of `target` at all positions that meet the conditions, or the first error there. */
export function matchingNumbers(
  context: CallContext,
  target: Reference,
  conditions: readonly Condition[],
): number[] | FormulaError {
  const numbers: number[] = [];
  let error: FormulaError | undefined;
  let errorPlace = Number.POSITIVE_INFINITY;
  const take = (value: Scalar, place: number) => {
    if (typeof value === "number") numbers.push(value);
    // Indexes don't return the positions in order.
    else if (value instanceof FormulaError && place < errorPlace) [error, errorPlace] = [value, place];
  };
  const places = placesOf(context, conditions);
  if (places) for (const place of places) take(valueAt(target, place), place);
  else {
    target.walk((value, row, column) => {
      if (conditions.every(({ cells, test }) => test(cells.at(row, column))))
        take(value, row * target.columns + column);
    });
  }
  return error ?? numbers;
}
