/*
 * Defines one benchmark in which 50 edits, each typing into the same cell of a large workbook, are
 * moved over a row that was inserted at its top.
 */
import { insertRows, setCellValueWithType } from "@zorvy/sheet-operations";
import { commit, largeWorkbook } from "@zorvy/sheet-operations/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { type Reason, reasonOf } from "../rebasing/Reason.ts";
import { WorkbookEdit } from "./WorkbookEdit.ts";

export default [
  {
    name: "history: 50 steps moved over another user's row",
    limit: 20,
    prepare: async () => {
      const model = await largeWorkbook();
      const typed = () => commit(model, (context) => setCellValueWithType(context, [0, 25_000, 2], "New"));
      return {
        edits: Array.from({ length: 50 }, () => new WorkbookEdit(model, typed())),
        model,
        cmd: commit(model, (context) => insertRows(context, 0, 0)).cmd,
      };
    },
    // Each transformBy returns the reason for the next edit, so the row passes through all 50 in
    // turn.
    run: ({ edits, model, cmd }) =>
      edits.reduce((reason: Reason, edit: WorkbookEdit) => edit.transformBy(reason), reasonOf(model, cmd)),
  },
] satisfies Benchmark[];
