import type { HistoryEntry } from "@zorvy/signals";
import type { Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { AppliedBundle } from "../execution/applyBundle.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { rebaseEdits } from "../rebasing/rebaseEdits.ts";
import { applyKept } from "./applyKept.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";

/** A step of a workbook's history. It keeps the way back from where it was last taken, which is for undo and redo in turn. */
export class WorkbookEdit implements HistoryEntry<Reason> {
  #wayBack: readonly KeptInstruction[];
  #isRebased = false;

  constructor(before: SpreadsheetModel, applied: AppliedBundle) {
    this.#wayBack = wayBack(before, applied);
  }

  absorb(next: this): void {
    this.#wayBack = [...next.#wayBack, ...this.#wayBack];
  }

  transformBy(remote: Reason): Reason {
    const { bundle, reason } = rebaseEdits(this.#wayBack, remote);
    this.#wayBack = bundle;
    this.#isRebased = true;
    return reason;
  }

  /** Undoes the step, or redoes it if it is undone. Nothing is left of one that another user's change has made impossible. */
  takeBack(model: SpreadsheetModel): Result<AppliedBundle, Error> {
    const applied = applyKept(model, this.#wayBack, this.#isRebased);
    if (applied.ok) [this.#wayBack, this.#isRebased] = [wayBack(model, applied.payload), false];
    return applied;
  }
}

function wayBack(before: SpreadsheetModel, { model, rollback }: AppliedBundle): KeptInstruction[] {
  return rollback.bundle.map((instruction) => keep(instruction, [before, model]));
}
