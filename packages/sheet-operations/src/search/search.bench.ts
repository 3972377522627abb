/*
 * Measures searching and replacing in large workbooks. Each benchmark builds its model in
 * `prepare`, and `run` gets the result. Searches go through `runToEnd`, and the replacement is
 * committed to the model.
 */
import { cellText, WHOLE_SHEET } from "@zorvy/ranges";
import { runToEnd } from "@zorvy/utils";
import { type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { commit, largeWorkbook } from "../testing/largeWorkbook.ts";
import { replaceInCells } from "./replaceInCells.ts";
import { searchCells } from "./searchCells.ts";

/** Searches 20,000 rows of 10 columns, half of them text. */
const query = (text: string) => ({ text, isCaseSensitive: false, paths: [[0, 0, 0, 19_999, 9]] as const });

/** Builds 50,000 rows with a date and a formula that could return an array, like lookups. */
async function datesAndLookups(): Promise<SpreadsheetModel> {
  const draft = new WorkbookDraft(await openWorkbook({ styles: `<cellXfs><xf/><xf numFmtId="14"/></cellXfs>` }));
  const cells = draft.cells(0)!;
  for (let row = 0; row < 50_000; row++) {
    const address = cellText(row, 1);
    // The serial numbers repeat after 1,000 rows: row 999 has 45,999 and row 1,000 has 45,000
    // again. Style 1 is the second `xf`, a date.
    cells.setCell(row, 0, { s: 1, v: { v_: `${45_000 + (row % 1000)}` } });
    // The array covers only its own cell, and the stored result is simply the row index.
    cells.setCell(row, 1, { f: { t: "array", ref: address, v_: `INDEX(A:A,${row + 1})` }, v: { v_: `${row}` } });
  }
  return draft.finish();
}

export default [
  {
    name: "search: find in 50,000 dates beside as many lookups",
    limit: 500,
    prepare: datesAndLookups,
    // `paths` must follow the spread, or the smaller range of `query` would replace the whole
    // sheet.
    run: (model) => runToEnd(searchCells(model, { ...query("x"), paths: [[0, ...WHOLE_SHEET]] }, "ru")),
  },
  {
    name: "search: find in 200,000 cells",
    limit: 500,
    prepare: largeWorkbook,
    run: (model) => runToEnd(searchCells(model, query("99"), "ru")),
  },
  {
    name: "search: replace in 100,000 cells",
    limit: 2000,
    prepare: async () => {
      const model = await largeWorkbook();
      // Searching here keeps it out of `run`, which then only replaces and commits.
      return { model, matches: runToEnd(searchCells(model, query("строка"), "ru")) };
    },
    run: ({ model, matches }) =>
      commit(model, (context) => replaceInCells(context, matches, { ...query("строка"), value: "Запись" })),
  },
] satisfies Benchmark[];
