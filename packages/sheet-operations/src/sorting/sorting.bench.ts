/*
 * Measures sorting and filtering on a large workbook. `timed` gives `prepare` the building of the
 * workbook and `run` the operation, which goes through `commit`, so a run covers the committing as
 * well. The last entry only reads a filter.
 */
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { applyFilterColumn, createAutoFilter } from "../filters/autoFilter.ts";
import { NumberFilterOperator } from "../filters/conditions.ts";
import { readFilterColumn } from "../filters/readFilterColumn.ts";
import { commit, largeWorkbook } from "../testing/largeWorkbook.ts";
import { testHost } from "../testing/runOperation.ts";
import { sortRows } from "./sortRows.ts";

/** Runs an operation on 20,000 rows of 10 columns, half of them text. */
function timed(name: string, operate: (context: InstructionContext) => unknown): Benchmark {
  return { name: `sorting: ${name}`, limit: 1000, prepare: largeWorkbook, run: (model) => commit(model, operate) };
}

/**
 * An area is the sheet, then top, left, bottom and right from 0, so this one has rows 0 to 19,999
 * and columns 0 to 9.
 */
const sortBy = (column: number) => (context: InstructionContext) =>
  sortRows(context, { area: [0, 0, 0, 19_999, 9], column, order: { descending: true } });

export default [
  timed("sort by texts", sortBy(0)),
  timed("sort by numbers", sortBy(9)),
  timed("sort with two columns of formulas", (context) =>
    sortRows(context, { area: [0, 0, 10, 19_999, 19], column: 10, order: { descending: true } }),
  ),
  timed("filter numbers", (context) => {
    // The filter comes first, because the condition below belongs to one of its columns. A
    // location without a table index means the sheet's own filter.
    createAutoFilter(context, [0, 0, 0, 19_999, 9]);
    const numberFilter = { operator: NumberFilterOperator.GreaterThan, value1: 900 };
    applyFilterColumn(context, { sheet: 0 }, { column: 9, numberFilter });
  }),
  timed("filter texts", (context) => {
    createAutoFilter(context, [0, 0, 0, 19_999, 9]);
    // The numbers go from 0 to 29,997 in steps of 3.
    const textValues = new Set(Array.from({ length: 10_000 }, (_, at) => `Строка ${at * 3}`));
    applyFilterColumn(context, { sheet: 0 }, { column: 0, matchFilter: { textValues } });
  }),
  {
    name: "sorting: read 20,000 different texts of a filter",
    limit: 200,
    // The filter is created here, so that `run` covers only the reading of column 0.
    prepare: async () => commit(await largeWorkbook(), (context) => createAutoFilter(context, [0, 0, 0, 19_999, 9])),
    run: ({ model }) => readFilterColumn(model, testHost, { sheet: 0 }, 0),
  },
] satisfies Benchmark[];
