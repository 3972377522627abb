import { type AppliedBundle, applyBundle, type InstructionCommand } from "@zorvy/instructions";
import type { HistoryEntry } from "@zorvy/signals";
import type { Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** A step of undo, or of redo once it is undone. */
export interface UndoStep extends HistoryEntry<unknown> {
  /** Goes back to where the workbook was before the step was last taken. */
  takeBack(model: SpreadsheetModel): Result<AppliedBundle, Error>;
}

/** Keeps what takes a change back. To take that back is to do the change again. */
export class WorkbookStep implements UndoStep {
  #wayBack: InstructionCommand;

  constructor({ rollback }: AppliedBundle) {
    this.#wayBack = rollback;
  }

  absorb(next: this): void {
    this.#wayBack = { bundle: [...next.#wayBack.bundle, ...this.#wayBack.bundle] };
  }

  takeBack(model: SpreadsheetModel): Result<AppliedBundle, Error> {
    const taken = applyBundle(model, this.#wayBack);
    if (taken.ok) this.#wayBack = taken.payload.rollback;
    return taken;
  }
}
