import { applyBundle } from "@zorvy/instructions";
import { type Reason, reasonOf, WorkbookEdit } from "@zorvy/instructions/shared";
import { WHOLE_SHEET } from "@zorvy/ranges";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { Benchmark } from "../../../scripts/build/benchmark.ts";
import { clearContents } from "./clearing/clearCells.ts";
import { InstructionContext } from "./context/InstructionContext.ts";
import { insertRows } from "./shifts/shiftCells.ts";
import { largeWorkbook } from "./testing/largeWorkbook.ts";
import { testHost } from "./testing/runOperation.ts";
import { setCellValueWithType } from "./values/setCellValues.ts";

type Operation = (context: InstructionContext) => unknown;

/** A change, which has with it all that undo needs. */
function commit(before: SpreadsheetModel, operate: Operation) {
  const context = new InstructionContext(before, testHost);
  operate(context);
  return context.finish()!;
}

function withUndo(name: string, limit: number, operate: Operation): Benchmark[] {
  return [
    { name: `history: ${name}`, limit, prepare: largeWorkbook, run: (model) => commit(model, operate) },
    {
      name: `history: ${name}, undone`,
      limit,
      prepare: async () => commit(await largeWorkbook(), operate),
      run: ({ model, rollback }) => unwrap(applyBundle(model, rollback)),
    },
  ];
}

const type: Operation = (context) => setCellValueWithType(context, [0, 25_000, 2], "New");
const insertRow: Operation = (context) => insertRows(context, 0, 0);

export default [
  ...withUndo("one value", 2, type),
  ...withUndo("a row at the top", 400, insertRow),
  ...withUndo("the sheet cleared", 300, (context) => clearContents(context, [[0, ...WHOLE_SHEET]])),
  {
    name: "history: 50 steps moved over another user's row",
    limit: 20,
    prepare: async () => {
      const model = await largeWorkbook();
      return {
        edits: Array.from({ length: 50 }, () => new WorkbookEdit(model, commit(model, type))),
        model,
        cmd: commit(model, insertRow).cmd,
      };
    },
    run: ({ edits, model, cmd }) =>
      edits.reduce((reason: Reason, edit: WorkbookEdit) => edit.transformBy(reason), reasonOf(model, cmd)),
  },
] satisfies Benchmark[];
