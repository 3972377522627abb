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
import { normalizeSteps } from "../rebasing/normalizeSteps.ts";
import { ItemFinder, type StoredInstruction, storeInstruction } from "./StoredInstruction.ts";

export type Steps = readonly StoredInstruction[];

/** The instructions of an edit and their reversal, stored for a workbook that others may have changed. */
export interface ReversibleSteps {
  readonly steps: Steps;
  readonly back: Steps;
}

export function reversibleStepsOf(before: SpreadsheetModel, { model, cmd, rollback }: AppliedBundle): ReversibleSteps {
  return {
    steps: normalizeSteps(before, cmd.bundle).map((step) => storeInstruction(step, [model, before])),
    back: normalizeSteps(model, rollback.bundle).map((step) => storeInstruction(step, [before, model])),
  };
}

export function emptyEditOf(model: SpreadsheetModel): AppliedBundle {
  return { model, cmd: { bundle: [] }, rollback: { bundle: [] } };
}

/** Applies stored instructions, and then those that `lackOf` returns. Returns `undefined` if they no longer fit. */
export function runStored(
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
  return context.finish() ?? emptyEditOf(model);
}

const faultsOf = memoizeByObject(findFaults);

/** Like `runStored`, but returns `undefined` if the result has new faults. */
export function applyStored(...[host, model, ...rest]: Parameters<typeof runStored>): AppliedBundle | undefined {
  const applied = runStored(host, model, ...rest);
  const known = faultsOf(model);
  return applied && [...faultsOf(applied.model)].every((fault) => known.has(fault)) ? applied : undefined;
}

/** Another user may have concurrently used the name of a new sheet. */
function withFreeName(model: SpreadsheetModel, step: EditInstruction): EditInstruction {
  if (step.t !== SheetOp.AddWorksheet) return step;
  const { names } = SheetNames.of(model);
  return isSheetNameTaken(step.name, names) ? { ...step, name: nameOfCopy(step.name, names) } : step;
}
