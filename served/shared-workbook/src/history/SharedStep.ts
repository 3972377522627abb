import type { AppliedBundle } from "@zorvy/instructions";
import type { SheetContext } from "@zorvy/sheet-operations";
import type { HistoryEntry } from "@zorvy/signals";
import { err, ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { Reason } from "../rebasing/Reason.ts";
import { applyKept, type MadeAgain, OwnEdit } from "./OwnEdit.ts";

/** What others have done, as it is behind all own edits, and what has become of those that were made without it. */
export interface Followed extends Reason {
  readonly again: ReadonlyMap<OwnEdit, MadeAgain>;
}

interface TakenBack extends AppliedBundle {
  /** The edit that this is. */
  readonly edit: OwnEdit;
}

/** A step of undo, or of redo once it is undone, in a workbook that others edit, too. */
export class SharedStep implements HistoryEntry<Followed> {
  #edits: readonly OwnEdit[];

  constructor(
    edit: OwnEdit,
    private readonly host: SheetContext,
  ) {
    this.#edits = [edit];
  }

  /** Others have left nothing of it to take back. */
  get isGone(): boolean {
    return this.#edits.every(({ back }) => !back.length);
  }

  absorb(next: this): void {
    this.#edits = [...this.#edits, ...next.#edits];
  }

  transformBy({ again, ...reason }: Followed): Followed {
    for (const edit of this.#edits.toReversed()) reason = again.get(edit)?.inFront ?? edit.followBack(reason);
    return { ...reason, again };
  }

  /** Leaves alone what others have done since. Fails where the step can't be had with that. */
  takeBack(model: SpreadsheetModel): Result<TakenBack, Error> {
    const steps = this.#edits.toReversed().flatMap(({ back }) => back);
    const applied = applyKept(this.host, model, steps);
    if (!applied?.cmd.bundle.length) return err(new Error("Others have made the step impossible"));
    const edit = new OwnEdit(model, applied, this.#edits);
    this.#edits = [edit];
    return ok({ ...applied, edit });
  }
}
