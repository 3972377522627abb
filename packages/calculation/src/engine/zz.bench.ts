/*
 * Measures whole calculations of a sheet with 20,000 rows, with one formula pattern for each
 * benchmark. The workbook is built in the preparation step, so the run covers only creating the
 * calculation and running it.
 */
import { type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { Calculation } from "./Calculation.ts";

type Content = number | string;
async function workbookOf(rows: number, contentsOf: (row: number) => readonly Content[]): Promise<SpreadsheetModel> {
  const draft = new WorkbookDraft(await openWorkbook());
  const cells = draft.cells(0)!;
  for (let row = 0; row < rows; row++)
    contentsOf(row).forEach((content, column) => {
      // Numbers are stored as text in the model, and formulas without their equals sign.
      if (typeof content === "number") cells.setCell(row, column, { v: { v_: `${content}` } });
      else if (content.startsWith("=")) cells.setCell(row, column, { f: { v_: content.slice(1) } });
      else cells.setCell(row, column, { t: "str", v: { v_: content } });
    });
  return draft.finish();
}
const N = 20_000;
const of = (name: string, formula: (row: number) => string): Benchmark =>
  ({
    name: `zz: ${name}`,
    limit: 300,
    rounds: 2,
    // As 7919 and 31 share no factor with 20,000, column B holds each number below N once, and D
    // repeats the names of A in another order, so every exact lookup of D succeeds. The formula
    // goes to column E, outside the columns it reads.
    prepare: () =>
      workbookOf(N, (row) => [
        `Товар ${row}`,
        (row * 7919) % N,
        45_000 + (row % 700),
        `Товар ${(row * 31) % N}`,
        formula(row + 1),
      ]),
    run: (model: SpreadsheetModel) => {
      // The fixed time keeps runs comparable.
      const calculation = new Calculation(model, { locale: "ru", now: () => 46_000 });
      calculation.run();
    },
  }) as Benchmark;

/**
 * The first entry only reads one cell, as a baseline for the others. Running ranges grow with each
 * row: adding them up cell by cell would take about 200 million reads.
 */
export default [
  of("nothing", (r) => `=B${r}`),
  of("text vlookup in whole columns", (r) => `=IFERROR(VLOOKUP(D${r},A:C,3,FALSE),"")`),
  of("index match twice", (r) => `=INDEX(C:C,MATCH(D${r},A:A,0))&INDEX(B:B,MATCH(D${r},A:A,0))`),
  of("sumifs of two", (r) => `=SUMIFS(B:B,A:A,D${r},C:C,">="&C${r})`),
  of("countif of text", (r) => `=COUNTIF(A:A,D${r})`),
  of("running total", (r) => `=SUM(B$1:B${r})`),
  of("running countif", (r) => `=COUNTIF(A$1:A${r},A${r})`),
  of("dates", (r) => `=TEXT(C${r},"ДД.ММ.ГГГГ")&DATEDIF(C${r},46000,"m")`),
  of("wildcards", (r) => (r % 20 ? `=LEN(A${r})` : `=VLOOKUP("*"&B${r},A:B,2,0)`)),
  of("approximate", (r) => `=VLOOKUP(B${r}/3,B$1:C$20000,2)`),
] satisfies Benchmark[];
