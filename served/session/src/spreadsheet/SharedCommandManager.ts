import { HISTORY_LIMIT } from "@zorvy/editor-shared";
import { type AppliedBundle, applyBundle, type InstructionCommand } from "@zorvy/instructions";
import { type Followed, OwnEdit, reasonOf, SharedStep } from "@zorvy/shared-workbook";
import { action, EditHistory } from "@zorvy/signals";
import { CommandManager, type CommittedChange, othersEdits, sheetContext } from "@zorvy/spreadsheet-editor/shared";

/** A change that others may have made. */
export interface SharedChange extends CommittedChange {
  /** What they have done, as it is for the workbook before the change. */
  readonly theirs: Followed;
  /** There are edits of this page in it, so it calculates what follows. */
  readonly isOurs: boolean;
}

/** Also takes in what others do to the workbook, and carries the steps of undo over that. */
export class SharedCommandManager extends CommandManager {
  protected override readonly history = new EditHistory<SharedStep, Followed>(HISTORY_LIMIT);
  readonly #edits = new WeakMap<InstructionCommand, OwnEdit>();

  /**
   * Applies another user's command, which was made for the workbook as it is. Undo leaves it alone. Returns whether it
   * fits.
   */
  @action receive(command: InstructionCommand): boolean {
    const applied = this.take("receive", applyBundle(this.model, command));
    if (applied) this.follow(applied, { ...reasonOf(this.model, command.bundle), again: new Map() });
    return !!applied;
  }

  /**
   * Goes on with the workbook that others have led to. It may also have this user's own edits, made again behind
   * theirs.
   */
  @action follow(applied: AppliedBundle, theirs: Followed, isOurs = false): void {
    this.history.finishGrouping();
    this.history.transform(theirs);
    for (const [edit, made] of theirs.again) edit.become(made);
    if (this.history.entries.some(({ isGone }) => isGone)) this.history.forget(({ isGone }) => isGone);
    const details: Partial<SharedChange> = { isOurs, theirs, steps: theirs.steps };
    this.commit(applied, "remote", details);
  }

  /** The edit that a change of this page is. */
  editOf(before: CommittedChange["before"], applied: AppliedBundle): OwnEdit {
    let edit = this.#edits.get(applied.cmd);
    if (!edit) this.#edits.set(applied.cmd, (edit = new OwnEdit(before, applied)));
    return edit;
  }

  protected override announce(change: CommittedChange): void {
    super.announce(change);
    if (change.origin === "remote") othersEdits.changed.fire(change);
  }

  protected override stepOf(applied: AppliedBundle): SharedStep {
    return new SharedStep(this.editOf(this.model, applied), sheetContext);
  }

  /** A step that others have made impossible is none any more. */
  protected override replay(way: "undo" | "redo"): void {
    while (way === "undo" ? this.canUndo : this.canRedo) {
      const [step] = this.history.entriesTo(way);
      const taken = step!.takeBack(this.model);
      if (taken.ok) {
        const { edit, ...applied } = taken.payload;
        this.#edits.set(applied.cmd, edit);
        this.history[way](() => {});
        this.commit(applied, way);
        return;
      }
      this.history.forget((other) => other === step);
    }
  }
}
