import { applyBundle } from "@zorvy/instructions";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import type { InstructionContext } from "../InstructionContext.ts";
import { renameSheet } from "../sheets/sheets.ts";
import { commit, LARGE_ROWS, largeWorkbook } from "../testing/largeWorkbook.ts";
import { deleteRows, insertColumns, insertRows } from "./shiftCells.ts";

type Operation = (context: InstructionContext) => unknown;

function withUndo(name: string, limit: number, operate: Operation): Benchmark[] {
  return [
    { name: `shifts: ${name}`, limit, prepare: largeWorkbook, run: (model) => commit(model, operate) },
    {
      name: `shifts: ${name}, undone`,
      limit,
      prepare: async () => commit(await largeWorkbook(), operate),
      run: ({ model, rollback }) => applyBundle(model, rollback),
    },
  ];
}

export default [
  ...withUndo("a row inserted at the top", 400, (context) => insertRows(context, 0, 0)),
  ...withUndo("a row deleted at the top", 400, (context) => deleteRows(context, 0, 0)),
  ...withUndo("a column inserted", 400, (context) => insertColumns(context, 0, 1)),
  ...withUndo("a row inserted near the end", 400, (context) => insertRows(context, 0, LARGE_ROWS - 10)),
  ...withUndo("the sheet renamed", 400, (context) => renameSheet(context, 0, "Plan")),
] satisfies Benchmark[];
