import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { isCondition, isRemoval } from "../rebasing/overElements.ts";
import type { Reason } from "../rebasing/Reason.ts";

/** Whether steps are a new edit, or undo one, or redo one that is undone. */
export type Way = "new" | "undo" | "redo";

/** An edit, or a step of undo, that can't be had with what other users have done. */
export interface RefusedEdit {
  readonly way: Way;
  /** What it would have done to a workbook whose sheets have these `names`. */
  readonly steps: readonly EditInstruction[];
  readonly names: readonly string[];
  /** What other users have done to that workbook. */
  readonly since: readonly EditInstruction[];
}

export function refusedEdit(way: Way, steps: readonly EditInstruction[], reasons: readonly Reason[]): RefusedEdit {
  return { way, steps, names: reasons[0]?.names ?? [], since: reasons.flatMap(({ bundle }) => bundle) };
}

/**
 * Of what another user has left no place for, what his edit doesn't explain: a name that has lost against another one of his, and what a filter
 * was to let through in a column that he has deleted.
 */
export function lostToTell(lost: readonly EditInstruction[], { bundle }: Reason): readonly EditInstruction[] {
  return lost.filter((step) => {
    const name = nameIn(step);
    return isToldWhenLost(step) && !(name !== undefined && bundle.some((other) => nameIn(other) === name));
  });
}

/** Whether the user hears that other users have left no place for a step. He may do it again then, and it doesn't come back by itself. */
export function isToldWhenLost(step: EditInstruction): boolean {
  return nameIn(step) !== undefined || (isCondition(step) && !isRemoval(step));
}

/** The name that a step gives to something, unless that only has to follow from an edit. */
export function nameIn(step: EditInstruction): unknown {
  return step.t === SheetOp.UpdateElement && step.prop === "name" && !step.sideEffect ? step.v : undefined;
}
