import { isSameText } from "@zorvy/i18n";
import { toText } from "../../values/convert.ts";
import { FormulaError, NUM_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import type { Reference } from "../../values/Reference.ts";
import type { Scalar, Value } from "../../values/Value.ts";
import type { CallContext, ContextualImplementation, FunctionGroup } from "../FunctionImplementation.ts";
import { COUNT_SUMMARY, summarizeItems } from "../math/subtotalFunctions.ts";
import { parseCriterion } from "./Criterion.ts";

type Test = (record: number) => boolean;

/** Returns the index of the column with this name in its first cell, or -1. */
function columnNamed(context: CallContext, database: Reference, name: Scalar): number {
  const text = toText(name, context);
  for (let column = 0; typeof text === "string" && column < database.columns; column++) {
    const title = toText(database.at(0, column), context);
    if (typeof title === "string" && isSameText(title.trim(), text.trim())) return column;
  }
  return -1;
}

/**
 * Returns a test for the records of a database: a record must meet all conditions of at least one row. The conditions
 * are below the names of their columns.
 */
function testsOf(context: CallContext, database: Reference, criteria: Reference): Test | FormulaError {
  if (criteria.rows < 2) return VALUE_ERROR;
  const columns = Array.from({ length: criteria.columns }, (_, at) =>
    columnNamed(context, database, criteria.at(0, at)),
  );
  const alternatives: Test[][] = [];
  for (let row = 1; row < criteria.rows; row++) {
    const tests: Test[] = [];
    for (const [at, column] of columns.entries()) {
      const condition = criteria.at(row, at);
      if (condition === null) continue;
      if (column === -1) return VALUE_ERROR;
      const { test } = parseCriterion(condition, context, true);
      tests.push((record) => test(database.at(record, column)));
    }
    alternatives.push(tests);
  }
  return (record) => alternatives.some((tests) => tests.every((test) => test(record)));
}

/** Returns the values of a column in the matching records. */
function itemsOf(context: CallContext, database: Reference, field: Scalar, criteria: Reference) {
  const test = testsOf(context, database, criteria);
  if (test instanceof FormulaError) return test;
  const column = typeof field === "string" ? columnNamed(context, database, field) : Math.trunc(Number(field)) - 1;
  if (!(column >= 0 && column < database.columns)) return VALUE_ERROR;
  const items: Scalar[] = [];
  const [lastRow] = database.reader.lastCell(database.sheet);
  const end = Math.min(database.rows, lastRow + 1 - database.range[0]);
  for (let record = 1; record < end; record++) {
    if (test(record)) items.push(database.at(record, column));
  }
  return items;
}

/**
 * Returns the implementation of a database function, which summarises a column like the SUBTOTAL function with the
 * number `summary`.
 */
const summarize =
  (summary: number): ContextualImplementation =>
  (context, database: Reference, field: Scalar, criteria: Reference) => {
    // Without a column, the matching records are counted.
    const isCountOfRecords = field === null && (summary === COUNT_SUMMARY || summary === COUNT_SUMMARY + 1);
    const items = itemsOf(context, database, isCountOfRecords ? 1 : field, criteria);
    if (items instanceof FormulaError) return items;
    if (isCountOfRecords) return items.length;
    return summarizeItems(
      summary,
      items.filter((item) => item !== null),
    );
  };

const names = [
  "DAVERAGE",
  "DCOUNT",
  "DCOUNTA",
  "DMAX",
  "DMIN",
  "DPRODUCT",
  "DSTDEV",
  "DSTDEVP",
  "DSUM",
  "DVAR",
  "DVARP",
];

export const databaseFunctions: FunctionGroup = {
  contextual: {
    ...Object.fromEntries(names.map((name, at) => [name, summarize(at + 1)])),
    DGET: (context, records: Reference, field: Scalar, criteria: Reference): Value => {
      const items = itemsOf(context, records, field, criteria);
      if (items instanceof FormulaError) return items;
      return items.length > 1 ? NUM_ERROR : (items[0] ?? VALUE_ERROR);
    },
  },
};
