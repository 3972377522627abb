import { EditHistory } from "@zorvy/signals";
import type { Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { Reason } from "../rebasing/Reason.ts";
import type { AppliedEdit, WorkbookEdit } from "./WorkbookEdit.ts";

/** The steps of a workbook that can be undone and redone. One that can't leaves the user all others. */
export class WorkbookHistory extends EditHistory<WorkbookEdit, Reason> {
  override transform(remote: Reason): void {
    super.transform(remote);
    if (this.entries.some(({ isGone }) => isGone)) this.forget(({ isGone }) => isGone);
  }

  /** Undoes the next step, or redoes one. Returns what has come of it, and nothing if there is no such step. */
  replay(way: "undo" | "redo", model: SpreadsheetModel): Result<AppliedEdit, Error> | undefined {
    let result: Result<AppliedEdit, Error> | undefined;
    let edit: WorkbookEdit | undefined;
    this[way]((next) => {
      edit = next;
      result = next.takeBack(model);
    });
    if (!result || !edit) return undefined;
    if (!result.ok || result.payload.refused) {
      for (const next of this.entriesTo(way)) next.settleFor(edit);
      this.entriesTo(way).reduce((carried, next) => next.transformBy(carried), edit.asLasting(model));
      this.forget((entry) => entry === edit);
    }
    return result;
  }
}
