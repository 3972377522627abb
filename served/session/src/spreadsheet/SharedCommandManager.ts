import { HISTORY_LIMIT } from "@zorvy/editor-shared";
import { type AppliedBundle, applyBundle, type InstructionCommand } from "@zorvy/instructions";
import { type EditLog, type Followed, OwnEdit, reasonOf, SharedHistory, type SharedStep } from "@zorvy/shared-workbook";
import { action } from "@zorvy/signals";
import { CommandManager, type CommittedChange, othersEdits, sheetContext } from "@zorvy/spreadsheet-editor/shared";

/** A change that this page's user or others may have made. */
export interface SharedChange extends CommittedChange {
  /** What others have done, as it is for the workbook before the change. */
  readonly theirs: Followed;
  /** There are edits of this page in it, so it calculates what follows. */
  readonly isOurs: boolean;
  /** What an own change is, and the log of the workbook before it. */
  readonly own: { readonly edit: OwnEdit; readonly logBefore: EditLog };
}

/** Also takes in what others do to the workbook, and carries the steps of undo over that. */
export class SharedCommandManager extends CommandManager {
  protected override readonly history = new SharedHistory(sheetContext, HISTORY_LIMIT);
  readonly #edits = new WeakMap<InstructionCommand, OwnEdit>();

  /** The edits that the workbook has. */
  get log(): EditLog {
    return this.history.log;
  }

  /**
   * Applies another user's command, which was made for the workbook as it is. Undo leaves it alone. Returns whether it
   * fits.
   */
  @action receive(command: InstructionCommand): boolean {
    const applied = this.take("receive", applyBundle(this.model, command));
    if (!applied) return false;
    const log = this.log.follow(sheetContext, this.model, applied);
    this.follow(applied, { ...reasonOf(this.model, command.bundle), log, again: new Map() });
    return true;
  }

  /**
   * Goes on with the workbook that others have led to. It may also have this user's own edits, made again behind
   * theirs.
   */
  @action follow(applied: AppliedBundle, theirs: Followed, isOurs = false): void {
    this.history.follow(theirs);
    const details: Partial<SharedChange> = { isOurs, theirs, steps: theirs.steps };
    super.commit(applied, "remote", details);
  }

  protected override announce(change: CommittedChange): void {
    super.announce(change);
    if (change.origin === "remote") othersEdits.changed.fire(change);
  }

  protected override stepOf(applied: AppliedBundle): SharedStep {
    return this.history.stepOf(this.#editOf(applied));
  }

  protected override commit(
    applied: AppliedBundle,
    origin: CommittedChange["origin"],
    details?: Partial<CommittedChange>,
  ): void {
    const edit = origin === "calculation" ? new OwnEdit(this.model, applied, {}) : this.#editOf(applied);
    this.#commitEdit(edit, this.log.with(edit.mark, edit.ways), applied, origin, details);
  }

  /** A step that others have made impossible is passed over. */
  protected override replay(way: "undo" | "redo"): void {
    if (way === "undo" ? !this.canUndo : !this.canRedo) return;
    for (const { edit, log, ...applied } of this.history.replay(way, this.model))
      this.#commitEdit(edit, log, applied, way);
  }

  #commitEdit(edit: OwnEdit, log: EditLog, ...[applied, origin, details]: Parameters<CommandManager["commit"]>): void {
    const own: SharedChange["own"] = { edit, logBefore: this.log };
    this.history.log = log;
    super.commit(applied, origin, { ...details, own } as Partial<SharedChange>);
  }

  #editOf(applied: AppliedBundle): OwnEdit {
    let edit = this.#edits.get(applied.cmd);
    if (!edit) this.#edits.set(applied.cmd, (edit = new OwnEdit(this.model, applied)));
    return edit;
  }
}
