import type { HistoryEntry } from "@zorvy/signals";
import { ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { AppliedBundle } from "../execution/applyBundle.ts";
import type { InstructionCommand } from "../instruction/EditInstruction.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { rebaseEdits } from "../rebasing/rebaseEdits.ts";
import { applyKept } from "./applyKept.ts";
import type { KeptInstruction } from "./namedItems.ts";
import { goBack, wayBackOf } from "./ReasonBehind.ts";

/** A step of a workbook's history. It keeps the way back from where it was last taken, which is for undo and redo in turn. */
export class WorkbookEdit implements HistoryEntry<Reason> {
  #wayBack: readonly KeptInstruction[];
  #isRebased = false;
  /** What it leads back from, newest first, each by its first rollback. */
  #edits: readonly InstructionCommand[];

  constructor(before: SpreadsheetModel, applied: AppliedBundle) {
    this.#wayBack = wayBackOf(before, applied);
    this.#edits = [applied.rollback];
  }

  absorb(next: this): void {
    this.#wayBack = [...next.#wayBack, ...this.#wayBack];
    this.#edits = [...next.#edits, ...this.#edits];
  }

  transformBy(remote: Reason): Reason {
    const back = goBack(this.#edits, remote);
    if (back) {
      [this.#wayBack, this.#isRebased] = [back.wayBack, false];
      return back.reason;
    }
    // The steps further away may still have been made again.
    if (!this.#wayBack.length) return remote;
    const { bundle, reason } = rebaseEdits(this.#wayBack, remote);
    this.#wayBack = bundle;
    this.#isRebased = true;
    return reason;
  }

  /** Undoes the step, or redoes it if it is undone. Nothing is left of one that another user's change has made impossible. */
  takeBack(model: SpreadsheetModel): Result<AppliedBundle, Error> {
    const result = applyKept(model, this.#wayBack, this.#isRebased);
    if (!result.ok) return result;
    const applied = { ...result.payload, takesBack: this.#edits };
    [this.#wayBack, this.#isRebased] = [wayBackOf(model, applied), false];
    this.#edits = [applied.rollback];
    return ok(applied);
  }
}
