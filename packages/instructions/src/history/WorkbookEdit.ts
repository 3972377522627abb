import type { HistoryEntry } from "@zorvy/signals";
import { ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { AppliedBundle } from "../execution/applyBundle.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { applyKept } from "./applyKept.ts";
import { idOf } from "./editMark.ts";
import { goBack, wayBackOf } from "./ReasonBehind.ts";
import { WaitingSteps } from "./WaitingSteps.ts";

/** What has come of an edit. */
export interface AppliedEdit extends AppliedBundle {
  /** The steps that it was made of, if these have waited. */
  readonly waited?: WaitingSteps;
  /** Whether undo or redo has done nothing, since others have made it impossible, or what it would take back. */
  readonly isGivenUp?: boolean;
}

/** A step of a workbook's history. It keeps the way back from where it was last taken, which is for undo and redo in turn. */
export class WorkbookEdit implements HistoryEntry<Reason> {
  #wayBack: WaitingSteps;
  #isRebased = false;
  /** Whether others have made impossible what it takes back. */
  #isEditGivenUp = false;

  constructor(before: SpreadsheetModel, applied: AppliedBundle) {
    this.#wayBack = WaitingSteps.of(wayBackOf(before, applied), [idOf(applied)]);
  }

  absorb(next: this): void {
    const [{ steps, edits }, own] = [next.#wayBack, this.#wayBack];
    this.#wayBack = WaitingSteps.of([...steps, ...own.steps], [...edits, ...own.edits]);
  }

  transformBy(remote: Reason): Reason {
    const back = goBack(this.#wayBack.edits, remote);
    if (back) {
      const { steps, behind, isEditGone, isEditGivenUp } = back;
      this.#isEditGivenUp = isEditGivenUp;
      this.#wayBack = isEditGone ? WaitingSteps.of(steps, this.#wayBack.edits) : this.#wayBack.moveOnTop(steps, behind);
      this.#isRebased = false;
      return back.before;
    }
    const { waiting, reason } = this.#wayBack.moveBehind(remote);
    [this.#wayBack, this.#isRebased] = [waiting, true];
    return reason;
  }

  /** Undoes the step, or redoes it if it is undone. Nothing is left of one that another user's change has made impossible. */
  takeBack(model: SpreadsheetModel): Result<AppliedEdit, Error> {
    const result = applyKept(model, this.#wayBack.steps, this.#isRebased);
    if (!result.ok) return result;
    const isGivenUp = !result.payload.cmd.bundle.length && (this.#wayBack.isGivenUp || this.#isEditGivenUp);
    const applied = { ...result.payload, waited: this.#wayBack, isGivenUp };
    this.#isEditGivenUp = false;
    [this.#wayBack, this.#isRebased] = [WaitingSteps.of(wayBackOf(model, applied), [idOf(applied)]), false];
    return ok(applied);
  }
}
