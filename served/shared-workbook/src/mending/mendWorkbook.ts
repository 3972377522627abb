import { cellsOf, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { InstructionContext, type SheetContext, takeInEntries } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { isGrowing, writtenBelow } from "../rebasing/newRows.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { followNewNames } from "./followNewNames.ts";
import { readGrownTables } from "./grownTables.ts";
import { mendTables } from "./mendTables.ts";

type Steps = readonly EditInstruction[];

/**
 * What lets a workbook agree with itself again once an edit has been joined with those of other users. Its `steps` have
 * led here from `before`, behind the `reasons`, which are the other users' steps.
 */
export function mendWorkbook(
  host: SheetContext,
  before: SpreadsheetModel,
  after: SpreadsheetModel,
  steps: Steps,
  reasons: readonly Reason[],
): Steps {
  const context = new InstructionContext(after, host);
  followNewNames(context, before);
  mendTables(context, before, steps);
  const others = reasons.flatMap(({ bundle }) => bundle);
  if (steps.some(writesFormulas)) readGrownTables(context, others);
  if (others.some(writesFormulas)) readGrownTables(context, steps);
  // Side effects, since another user may still undo what they follow from.
  const mended = context.steps.map((step) => (step.t === SheetOp.UpdateElement ? { ...step, sideEffect: true } : step));
  for (const below of others.length ? writtenBelow(steps, others) : []) takeInEntries(context, below);
  const taken = context.steps.slice(mended.length);
  if (!steps.some(isGrowing)) return [...mended, ...taken];
  // Rows that other users have written keep what they get here when the edit is taken back.
  const asOthers = taken.map((step) => {
    if (step.t === SheetOp.UpdateElement) return { ...step, ofOthers: true };
    return step.t === SheetOp.UpdateCells ? { ...step, ofRow: true } : step;
  });
  return [...mended, ...asOthers];
}

/** Whether a user has written formulas, which may read all that a table had by then. */
function writesFormulas(step: EditInstruction): boolean {
  let has = false;
  if (step.t === SheetOp.UpdateCells && !step.sideEffect)
    cellsOf(step.rows).walkFormulas(() => {
      has = true;
    });
  return has;
}
