/*
 * Times row and column shifts and a sheet rename, each once forwards and once undone. An operation
 * is committed to a prepared workbook, and for the undone half the rollback bundle that this
 * commit returns is applied to the changed model. The shifts run on a large workbook, except for
 * the one that deletes from a filtered list.
 */
import { applyBundle } from "@zorvy/instructions";
import { openWorkbook } from "@zorvy/workbook/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { renameSheet } from "../sheets/sheets.ts";
import { commit, LARGE_ROWS, largeWorkbook } from "../testing/largeWorkbook.ts";
import { deleteRows, insertColumns, insertRows } from "./shiftCells.ts";

type Operation = (context: InstructionContext) => unknown;

function withUndo(name: string, limit: number, operate: Operation, prepare = largeWorkbook): Benchmark[] {
  return [
    { name: `shifts: ${name}`, limit, prepare, run: (model) => commit(model, operate) },
    {
      name: `shifts: ${name}, undone`,
      limit,
      // The commit belongs to the preparation here, so that `run` does nothing but apply the
      // rollback.
      prepare: async () => commit(await prepare(), operate),
      run: ({ model, rollback }) => applyBundle(model, rollback),
    },
  ];
}

/** A workbook with 5,000 rows with a formula each. A filter shows every fifth row. */
function filteredList() {
  // These are rows 2 to 5001. `hidden` has to agree with the filter below: rows 2, 7, 12 and so on
  // have the value 0 and stay visible.
  const rows = Array.from({ length: 5000 }, (_, at) => {
    const r = at + 2;
    return `<row r="${r}" hidden="${at % 5 ? 1 : 0}"><c><v>${at % 5}</v></c><c><f>A${r}/SUM(A$2:A$5001)</f><v>0</v></c></row>`;
  });
  const filter =
    '<autoFilter ref="A1:B5001"><filterColumn colId="0"><filters><filter val="0"/></filters></filterColumn></autoFilter>';
  return openWorkbook({ sheets: { List: `<sheetData>${rows.join("")}</sheetData>${filter}` } });
}

/**
 * In the filtered list, indexes 1 to 5000 contain 1,000 visible rows with four hidden ones after
 * each, so deleteRows gets 1,000 spans, far more than its MANY_RUNS of 8.
 */
export default [
  ...withUndo("a row inserted at the top", 400, (context) => insertRows(context, 0, 0)),
  ...withUndo("a row deleted at the top", 400, (context) => deleteRows(context, 0, 0)),
  ...withUndo("1,000 runs of filtered rows deleted", 500, (context) => deleteRows(context, 0, 1, 5000), filteredList),
  ...withUndo("a column inserted", 400, (context) => insertColumns(context, 0, 1)),
  ...withUndo("a row inserted near the end", 400, (context) => insertRows(context, 0, LARGE_ROWS - 10)),
  ...withUndo("the sheet renamed", 400, (context) => renameSheet(context, 0, "Plan")),
] satisfies Benchmark[];
