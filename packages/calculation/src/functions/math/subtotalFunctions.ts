/*
 * Summarises cells by a function number while leaving out certain rows, errors or nested
 * subtotals. Both formula functions translate their numbers into a set of things to ignore,
 * collect the remaining items from all areas, and pass them to the summary with that number. The
 * functions from 14 on take another path: they sort the numbers and pick a place or percentile
 * from them.
 */
import { sum } from "@zorvy/utils";
import { ArrayValue } from "../../values/ArrayValue.ts";
import { FormulaError, VALUE_ERROR } from "../../values/FormulaError.ts";
import { isGrid } from "../../values/grids.ts";
import { Reference } from "../../values/Reference.ts";
import { ReferenceUnion } from "../../values/ReferenceUnion.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { CallContext, FunctionGroup } from "../FunctionImplementation.ts";
import {
  exclusivePercentile,
  exclusiveQuartile,
  largestOf,
  percentile,
  quartile,
  smallestOf,
} from "../statistics/rankFunctions.ts";
import {
  average,
  greatest,
  median,
  mode,
  populationDeviation,
  populationVariance,
  product,
  type SummaryFunction,
  sampleDeviation,
  sampleVariance,
  smallest,
} from "../statistics/summaryFunctions.ts";

/** The function for each number in SUBTOTAL and AGGREGATE, from 1 on. The second and third count values. */
const SUMMARIES: readonly SummaryFunction[] = [
  average,
  (numbers) => numbers.length,
  (numbers) => numbers.length,
  greatest,
  smallest,
  product,
  sampleDeviation,
  populationDeviation,
  sum,
  sampleVariance,
  populationVariance,
  median,
  mode,
];

/** The functions of AGGREGATE from 14 on, which have an additional argument. */
const PLACES = [largestOf, smallestOf, percentile, quartile, exclusivePercentile, exclusiveQuartile];

export const COUNT_SUMMARY = 2;
const COUNTA = 3;

/** Summarises cells that aren't empty. The counting functions ignore errors, or count them as values. */
export function summarizeItems(summary: number, items: readonly Scalar[]): Value {
  // Strings, booleans and errors count here, so this comes before the check for errors.
  if (summary === COUNTA) return items.length;
  const error = summary === COUNT_SUMMARY ? undefined : items.find((item) => item instanceof FormulaError);
  // Function numbers start at 1, so callers must have checked the range. Items other than numbers
  // are dropped.
  return error ?? SUMMARIES[summary - 1]!(items.filter((item) => typeof item === "number"));
}

interface Ignored {
  /** Filtered-out rows. */
  readonly filtered: boolean;
  /** All hidden rows, including filtered-out ones. */
  readonly hidden: boolean;
  readonly errors: boolean;
  /**
   * Cells that contain subtotals themselves, which would otherwise be counted twice in a grand
   * total.
   */
  readonly subtotals: boolean;
}

/** Returns the values of a range that are neither empty nor ignored. */
function itemsOf({ workbook }: CallContext, grid: ValueGrid, ignored: Ignored): Scalar[] {
  const items: Scalar[] = [];
  for (const area of grid instanceof ReferenceUnion ? grid.areas : [grid]) {
    // Only references have a sheet and rows that can be hidden. For arrays, nothing but errors can
    // be ignored.
    const cells = area instanceof Reference ? area : undefined;
    let [checkedRow, isRowIgnored] = [-1, false];
    area.walk((value, row, column) => {
      if (ignored.errors && value instanceof FormulaError) return;
      if (cells) {
        const [top, left] = cells.range;
        // The state of a row is looked up once and reused for its other cells. The initial -1
        // matches no row, so the first one is looked up too.
        if (row !== checkedRow) {
          checkedRow = row;
          isRowIgnored =
            (ignored.filtered && workbook.isRowFiltered(cells.sheet, top + row)) ||
            (ignored.hidden && workbook.isRowHidden(cells.sheet, top + row));
        }
        if (isRowIgnored) return;
        // The walk gives offsets within the area, while the workbook needs positions on the sheet.
        if (ignored.subtotals && workbook.isSubtotal(cells.sheet, top + row, left + column)) return;
      }
      items.push(value);
    });
  }
  return items;
}

function aggregate(context: CallContext, functionNumber: number, options: number, ...grids: ValueGrid[]): Value {
  const [summary, option] = [Math.trunc(functionNumber), Math.trunc(options)];
  if (summary < 1 || summary > 19 || option < 0 || option > 7) return VALUE_ERROR;
  // Options below 4 skip subtotals, odd ones skip hidden rows, and 2, 3, 6 and 7 skip errors. So 3
  // skips all of them, 4 nothing and 6 only errors.
  const ignored = { subtotals: option < 4, filtered: false, hidden: option % 2 === 1, errors: (option & 2) === 2 };
  const [first, second] = grids;
  if (summary <= SUMMARIES.length) {
    return summarizeItems(
      summary,
      grids.flatMap((grid) => itemsOf(context, grid, ignored)),
    );
  }
  // These functions need a second argument, which holds the places to return.
  if (!isGrid(second)) return VALUE_ERROR;
  const items = itemsOf(context, first!, ignored);
  const error = items.find((item) => item instanceof FormulaError);
  if (error) return error;
  // Sorted numerically in ascending order, because the default order of `sort` compares numbers as
  // text.
  const sorted = items.filter((item) => typeof item === "number").sort((a, b) => a - b);
  // Gives one result for each place, so {1,2} with function 14 returns the largest and the second
  // largest number. An invalid place affects only its own result.
  const places = ArrayValue.from(second.rows, second.columns, (row, column) => {
    const place = second.at(row, column);
    if (place instanceof FormulaError) return place;
    return typeof place === "string" ? VALUE_ERROR : PLACES[summary - 14]!(sorted, Number(place));
  });
  return places.items.length === 1 ? places.items[0]! : places;
}

export const subtotalFunctions: FunctionGroup = {
  contextual: {
    AGGREGATE: aggregate,
    SUBTOTAL: (context, functionNumber: number, ...cells: (Reference | ReferenceUnion)[]) => {
      const summary = Math.trunc(functionNumber);
      // Numbers above 100 select the same functions but skip all hidden rows: 109 is the sum, like
      // 9. Filtered-out rows are skipped in both cases.
      const hidden = summary > 100;
      const plain = hidden ? summary - 100 : summary;
      if (plain < 1 || plain > 11) return VALUE_ERROR;
      const ignored = { filtered: true, hidden, errors: false, subtotals: true };
      return summarizeItems(
        plain,
        cells.flatMap((area) => itemsOf(context, area, ignored)),
      );
    },
  },
};
