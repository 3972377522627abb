/*
 * Defines benchmarks for committing an edit to a large workbook and for taking it back. Each
 * operation gives a pair with the same limit, and the second applies the rollback that the commit
 * returned.
 */
import { applyBundle } from "@zorvy/instructions";
import { WHOLE_SHEET } from "@zorvy/ranges";
import { unwrap } from "@zorvy/utils";
import type { Benchmark } from "../../../scripts/build/benchmark.ts";
import { clearContents } from "./clearing/clearCells.ts";
import type { InstructionContext } from "./context/InstructionContext.ts";
import { insertRows } from "./shifts/shiftCells.ts";
import { commit, largeWorkbook } from "./testing/largeWorkbook.ts";
import { setCellValueWithType } from "./values/setCellValues.ts";

type Operation = (context: InstructionContext) => unknown;

function withUndo(name: string, limit: number, operate: Operation): Benchmark[] {
  return [
    { name: `history: ${name}`, limit, prepare: largeWorkbook, run: (model) => commit(model, operate) },
    {
      name: `history: ${name}, undone`,
      limit,
      // The edit is committed during preparation, so that `run` consists of the undo alone.
      prepare: async () => commit(await largeWorkbook(), operate),
      run: ({ model, rollback }) => unwrap(applyBundle(model, rollback)),
    },
  ];
}

/**
 * Rows and columns count from 0, so this is cell C25001, deep in the first sheet.
 */
const type: Operation = (context) => setCellValueWithType(context, [0, 25_000, 2], "New");
/**
 * A row inserted at index 0 moves all existing rows down.
 */
const insertRow: Operation = (context) => insertRows(context, 0, 0);

export default [
  ...withUndo("one value", 2, type),
  ...withUndo("a row at the top", 400, insertRow),
  ...withUndo("the sheet cleared", 300, (context) => clearContents(context, [[0, ...WHOLE_SHEET]])),
] satisfies Benchmark[];
