import {
  type AppliedBundle,
  type EditInstruction,
  isSheetNameTaken,
  nameOfCopy,
  SheetNames,
  SheetOp,
} from "@zorvy/instructions";
import { findFaults, InstructionContext, nameFilterRanges, type SheetContext } from "@zorvy/sheet-operations";
import { memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import { spellOut } from "../rebasing/spellOut.ts";
import { ItemFinder, type KeptInstruction, keep } from "./KeptInstruction.ts";

export type Steps = readonly KeptInstruction[];

/** The instructions of an edit and their reversal, stored for a workbook that others may have changed. */
export interface Ways {
  readonly steps: Steps;
  readonly back: Steps;
}

export function waysOf(before: SpreadsheetModel, { model, cmd, rollback }: AppliedBundle): Ways {
  return {
    steps: spellOut(before, cmd.bundle).map((step) => keep(step, [model, before])),
    back: spellOut(model, rollback.bundle).map((step) => keep(step, [before, model])),
  };
}

export function nothingOn(model: SpreadsheetModel): AppliedBundle {
  return { model, cmd: { bundle: [] }, rollback: { bundle: [] } };
}

/** Applies stored instructions, and then those that `lackOf` returns. Returns `undefined` if they no longer fit. */
export function runKept(
  host: SheetContext,
  model: SpreadsheetModel,
  steps: Steps,
  lackOf: (reached: SpreadsheetModel) => Iterable<EditInstruction> = () => [],
): AppliedBundle | undefined {
  const context = new InstructionContext(model, host);
  const finder = new ItemFinder(context);
  try {
    for (const step of steps) for (const fitted of finder.fit(step)) context.add(withFreeName(context.model, fitted));
    context.add(...lackOf(context.model));
    nameFilterRanges(context);
  } catch {
    return undefined;
  }
  return context.finish() ?? nothingOn(model);
}

const faultsOf = memoizeByObject(findFaults);

/** Like `runKept`, but returns `undefined` if the result has new faults. */
export function applyKept(...[host, model, ...rest]: Parameters<typeof runKept>): AppliedBundle | undefined {
  const applied = runKept(host, model, ...rest);
  const known = faultsOf(model);
  return applied && [...faultsOf(applied.model)].every((fault) => known.has(fault)) ? applied : undefined;
}

/** Another user may have concurrently used the name of a new sheet. */
function withFreeName(model: SpreadsheetModel, step: EditInstruction): EditInstruction {
  if (step.t !== SheetOp.AddWorksheet) return step;
  const { names } = SheetNames.of(model);
  return isSheetNameTaken(step.name, names) ? { ...step, name: nameOfCopy(step.name, names) } : step;
}
