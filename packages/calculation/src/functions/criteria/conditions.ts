import { FormulaError, WRONG_VALUE } from "../../values/FormulaError.ts";
import { NumberOrder } from "../../values/NumberOrder.ts";
import type { Reference } from "../../values/Reference.ts";
import type { Scalar } from "../../values/Value.ts";
import { ValueIndex } from "../../values/ValueIndex.ts";
import type { CallContext } from "../FunctionBody.ts";
import { type Criterion, criterionOf } from "./Criterion.ts";
import { NumericTexts } from "./NumericTexts.ts";

/** Cells that have to meet a criterion. Those of several conditions are counted alike, from 0 and row by row. */
interface Condition extends Criterion {
  readonly cells: Reference;
}

/** Reads ranges and their criteria, which take turns. All ranges must be as large as the first. */
export function conditionsOf(
  context: CallContext,
  { rows, columns }: Reference,
  values: readonly (Reference | Scalar)[],
): Condition[] | FormulaError {
  const conditions: Condition[] = [];
  for (let at = 0; at < values.length; at += 2) {
    const cells = values[at] as Reference;
    if (cells.rows !== rows || cells.columns !== columns) return WRONG_VALUE;
    conditions.push({ cells, ...criterionOf(values[at + 1] as Scalar, context) });
  }
  return conditions;
}

/** So many places are sooner looked at than others are collected. */
const FEW_PLACES = 100;

const isSameRange = (a: Reference, b: Reference) =>
  a.sheet === b.sheet && a.range.every((edge, at) => edge === b.range[at]);

const valueAt = (cells: Reference, place: number) => cells.at(Math.floor(place / cells.columns), place % cells.columns);

/** The places that an index gives for a condition; nothing if none can. */
function indexedPlaces(
  context: CallContext,
  { cells, wanted, numbers }: Condition,
  conditions: readonly Condition[],
): readonly number[] | undefined {
  if (numbers) {
    // A lower and an upper limit for the same cells are one search.
    const limits = conditions.filter((other) => other.numbers && isSameRange(other.cells, cells));
    const isBeyond = (side: Condition["numbers"]) => (number: number) =>
      limits.some((limit) => limit.numbers === side && !limit.test(number));
    return cells.reader.derived(cells, NumberOrder.ofCells).between(isBeyond("above"), isBeyond("below"));
  }
  if (wanted === undefined) return undefined;
  const places = cells.reader.derived(cells, ValueIndex.ofCells).all(wanted);
  if (typeof wanted !== "number") return places;
  const inTexts = cells.reader.derived(cells, NumericTexts.ofCells).placesOf(wanted, context);
  return inTexts.length ? [...places, ...inTexts] : places;
}

/** The places that meet all conditions; nothing if they are met by empty cells, which nobody can go through. */
function placesOf(context: CallContext, conditions: readonly Condition[]): readonly number[] | undefined {
  let [found, source]: [readonly number[] | undefined, Condition | undefined] = [undefined, undefined];
  // Equal values are found at once, and mostly few. An interval can have half of the cells.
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

/** The numbers that stand where all conditions are met, or the first error there. */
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
    // An index doesn't give the places in their order.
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
