import type { AppliedBundle } from "@zorvy/instructions";
import type { SheetContext } from "@zorvy/sheet-operations";
import type { HistoryEntry } from "@zorvy/signals";
import { err, ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { newEditMark } from "../rebasing/editMarks.ts";
import type { RemoteChanges } from "../rebasing/RemoteChanges.ts";
import { rebase, remoteChangesWithout } from "../rebasing/rebase.ts";
import { applyStored, type Steps } from "./applyStored.ts";
import type { EditLog } from "./EditLog.ts";
import { OwnEdit, type RebasedEdit } from "./OwnEdit.ts";

/** The edits of other users, rebased on all own ones, and the rebased own edits. */
export interface RebasedHistory extends RemoteChanges {
  readonly log: EditLog;
  readonly again: ReadonlyMap<OwnEdit, RebasedEdit>;
}

/** Provides the log of edits that steps undo. */
export interface LoggedWorkbook {
  readonly host: SheetContext;
  readonly log: EditLog;
}

export interface ReplayedStep extends AppliedBundle {
  /** The new edit that undoes or redoes the step. */
  readonly edit: OwnEdit;
  readonly log: EditLog;
}

/** An undo step, or a redo step once it is undone, in a shared workbook. */
export class SharedStep implements HistoryEntry<RebasedHistory> {
  /** The edit that has undone the step, and the instructions to redo it. */
  #undone: { readonly by: OwnEdit; readonly redo: Steps } | undefined;

  /** `ids` are the ids of its edits, newest first. */
  constructor(
    private ids: readonly string[],
    private readonly workbook: LoggedWorkbook,
  ) {}

  /** Whether there is nothing left to undo or redo. */
  get isGone(): boolean {
    return this.#undone ? !this.#undone.redo.length : !this.ids.some((id) => this.workbook.log.has(id));
  }

  absorb(next: this): void {
    this.ids = [...next.ids, ...this.ids];
  }

  transformBy({ log, again, ...reason }: RebasedHistory): RebasedHistory {
    if (!this.#undone) return { ...reason, log, again };
    const { by, redo } = this.#undone;
    const made = again.get(by);
    const both = made ? undefined : rebase(redo, reason, true);
    this.#undone = { by, redo: made?.back ?? both?.own ?? [] };
    return { ...(made?.inFront ?? both?.reason ?? remoteChangesWithout(redo, reason)), log, again };
  }

  /** Undoes or redoes the step, and keeps later changes of other users. Fails if that isn't possible. */
  revert(model: SpreadsheetModel): Result<ReplayedStep, Error> {
    const { host, log } = this.workbook;
    if (this.#undone) {
      const applied = applyStored(host, model, this.#undone.redo);
      if (!applied?.cmd.bundle.length) return err(new Error("Others have made the step impossible"));
      const edit = new OwnEdit(model, applied);
      this.ids = [edit.mark.id!];
      this.#undone = undefined;
      return ok({ ...applied, edit, log: log.with(edit.mark, edit.ways) });
    }
    const ids = this.ids.filter((id) => log.has(id));
    const taken = ids.length ? log.without(host, model, ids) : undefined;
    if (!taken) return err(new Error("Others' edits rest on the step"));
    const edit = new OwnEdit(model, taken.applied, newEditMark(ids));
    this.#undone = { by: edit, redo: edit.ways.back };
    return ok({ ...taken.applied, edit, log: taken.log });
  }
}
