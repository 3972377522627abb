/*
 * Measures how long calculation takes, and how much memory it holds, on generated workbooks. Rows
 * of numbers and formulas are written through a draft, and the finished model goes to a new
 * `Calculation`. One workbook is a long chain in which each formula needs the one above; the
 * others search 10,000 rows. As 7919 and 10,000 share no factor, column A there holds each number
 * from 0 to 9999 once, so each lookup has exactly one match.
 */
import { cellText } from "@zorvy/ranges";
import { type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { Calculation } from "./Calculation.ts";

type Content = number | string;

async function workbookOf(rows: number, contentsOf: (row: number) => readonly Content[]): Promise<SpreadsheetModel> {
  const draft = new WorkbookDraft(await openWorkbook());
  for (let row = 0; row < rows; row++) put(draft, row, contentsOf(row));
  return draft.finish();
}

function put(draft: WorkbookDraft, row: number, contents: readonly Content[]): void {
  const cells = draft.cells(0)!;
  contents.forEach((content, column) => {
    // A string becomes a formula without a stored value, so it has to be calculated.
    if (typeof content === "number") cells.setCell(row, column, { v: { v_: `${content}` } });
    else cells.setCell(row, column, { f: { v_: content } });
  });
}

function calculate(model: SpreadsheetModel): Calculation {
  const calculation = new Calculation(model, { locale: "en", now: () => 46_000 });
  calculation.run();
  return calculation;
}

function calculated(model: SpreadsheetModel): Calculation {
  const calculation = calculate(model);
  calculation.takeResults();
  return calculation;
}

const CHAINED = 100_000;
/**
 * The extra row holds the starting number, which leaves exactly `CHAINED` formulas.
 */
const chain = () => workbookOf(CHAINED + 1, (row) => (row ? [`${cellText(row - 1, 0)}+1`] : [1]));
const lookups = (formula: (row: number) => string) => () =>
  workbookOf(10_000, (row) => [(row * 7919) % 10_000, row, formula(row + 1)]);

function changed(calculation: Calculation, row: number): SpreadsheetModel {
  const draft = new WorkbookDraft(calculation.model);
  put(draft, row, [2]);
  return draft.finish();
}

/**
 * Overwrites one cell of the chain with 2. Row 99,990 leaves the formulas in rows 99,991 to
 * 100,000 to recalculate, which are ten.
 */
function timedEdit(name: string, limit: number, row: number): Benchmark {
  return {
    name: `calculation: ${name}`,
    limit,
    prepare: async () => {
      const calculation = calculated(await chain());
      return { calculation, model: changed(calculation, row) };
    },
    run: ({ calculation, model }) => {
      calculation.update(model);
      calculation.run();
    },
  };
}

async function megabytesForChain(): Promise<number> {
  const used = () => {
    for (const _ of [1, 2]) globalThis.gc?.();
    // Typed arrays keep their contents outside the JavaScript heap, so `heapUsed` alone would miss
    // them.
    return process.memoryUsage().heapUsed + process.memoryUsage().arrayBuffers;
  };
  const model = await chain();
  const before = used();
  const calculation = calculated(model);
  // Reading `formulaCount` after measuring keeps the calculation reachable until then. A wrong
  // count turns the result into NaN.
  return (used() - before) / 1e6 + (calculation.formulaCount === CHAINED ? 0 : Number.NaN);
}

export default [
  { name: "calculation: read and calculate 100,000 chained formulas", limit: 500, prepare: chain, run: calculate },
  {
    name: "calculation: calculate 100,000 chained formulas anew",
    limit: 60,
    prepare: async () => {
      const calculation = calculated(await chain());
      // Marking happens here so that `run` contains only the calculation.
      calculation.markAllDue();
      return calculation;
    },
    run: (calculation) => void calculation.run(),
  },
  timedEdit("an edit that feeds 100,000 formulas", 100, 0),
  timedEdit("an edit that feeds ten of them", 5, CHAINED - 10),
  {
    name: "calculation: 10,000 lookups in 10,000 rows",
    limit: 150,
    prepare: lookups((row) => `VLOOKUP(B${row},A$1:B$10000,2,FALSE)`),
    run: calculate,
  },
  {
    name: "calculation: 10,000 conditional sums of 10,000 rows",
    limit: 150,
    prepare: lookups((row) => `SUMIF(A$1:A$10000,B${row},B$1:B$10000)`),
    run: calculate,
  },
  {
    name: "calculation: memory for 100,000 chained formulas",
    unit: "MB",
    limit: 40,
    rounds: 1,
    run: megabytesForChain,
  },
] satisfies Benchmark[];
