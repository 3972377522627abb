import type { SheetContext } from "@zorvy/sheet-operations";
import { EditHistory } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { EditLog } from "./EditLog.ts";
import type { OwnEdit } from "./OwnEdit.ts";
import { type LoggedWorkbook, type RebasedHistory, type ReplayedStep, SharedStep } from "./SharedStep.ts";

/** The undo and redo steps in a shared workbook, and the log of all its edits. */
export class SharedHistory extends EditHistory<SharedStep, RebasedHistory> implements LoggedWorkbook {
  log = EditLog.empty;

  constructor(
    readonly host: SheetContext,
    limit?: number,
  ) {
    super(limit);
  }

  override resetState(): void {
    super.resetState();
    this.log = EditLog.empty;
  }

  stepOf({ mark }: OwnEdit): SharedStep {
    return new SharedStep([mark.id!], this);
  }

  /**
   * Undoes or redoes the next step on which no other user's edit depends, and skipped steps without visible effect. The
   * caller adds each resulting edit to the workbook.
   */
  *replay(way: "undo" | "redo", model: SpreadsheetModel): Iterable<ReplayedStep> {
    let taken: ReplayedStep | undefined;
    do {
      taken = this.#takeNext(way, model);
      if (taken) yield taken;
    } while (taken?.model === model);
  }

  #takeNext(way: "undo" | "redo", model: SpreadsheetModel): ReplayedStep | undefined {
    for (const [distance, step] of this.entriesTo(way).entries()) {
      const taken = step.revert(model);
      if (!taken.ok) continue;
      if (distance) this.moveToFront(way, distance);
      this[way](() => {});
      return taken.payload;
    }
    return undefined;
  }

  /** Rebases the history on edits of other users. */
  follow(theirs: RebasedHistory): void {
    this.finishGrouping();
    this.transform(theirs);
    this.log = theirs.log;
    for (const [edit, made] of theirs.again) {
      edit.replaceBy(made);
      // Edits of other users depend on the undone steps.
      const { takesBack } = edit.mark;
      if (takesBack && !made.cmd.bundle.length) this.insert(new SharedStep(takesBack, this));
    }
    if (this.entries.some(({ isGone }) => isGone)) this.forget(({ isGone }) => isGone);
  }
}
