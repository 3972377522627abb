import { HISTORY_LIMIT } from "@zorvy/editor-shared";
import { type AppliedBundle, applyBundle, type InstructionCommand } from "@zorvy/instructions";
import {
  type EditLog,
  OwnEdit,
  type RebasedHistory,
  remoteChangesOf,
  SharedHistory,
  type SharedStep,
} from "@zorvy/shared-workbook";
import { action } from "@zorvy/signals";
import { CommandManager, type CommittedChange, remoteEdits, sheetContext } from "@zorvy/spreadsheet-editor/shared";

/** A change by this user, by other users, or by both. */
export interface SharedChange extends CommittedChange {
  /** The edits of other users, adjusted to the workbook before the change. */
  readonly theirs: RebasedHistory;
  /** Whether the change includes edits of this web page, which then has to calculate the results. */
  readonly isOurs: boolean;
  /** The user's own edit, and the edit log of the workbook before it. */
  readonly own: { readonly edit: OwnEdit; readonly logBefore: EditLog };
}

/** A command manager that also applies the edits of other users, and adjusts the undo history to them. */
export class SharedCommandManager extends CommandManager {
  protected override readonly history = new SharedHistory(sheetContext, HISTORY_LIMIT);
  readonly #edits = new WeakMap<InstructionCommand, OwnEdit>();

  /** The log of all edits in the current workbook. */
  get log(): EditLog {
    return this.history.log;
  }

  /**
   * Applies another user's command to the current workbook, without adding it to the undo history. Returns whether it
   * fits the workbook.
   */
  @action receive(command: InstructionCommand): boolean {
    const applied = this.take("receive", applyBundle(this.model, command));
    if (!applied) return false;
    const log = this.log.follow(sheetContext, this.model, applied);
    this.follow(applied, { ...remoteChangesOf(this.model, command.bundle), log, again: new Map() });
    return true;
  }

  /**
   * Switches to the workbook after the edits of other users. It may include this user's own edits, which have been
   * applied again after theirs.
   */
  @action follow(applied: AppliedBundle, theirs: RebasedHistory, isOurs = false): void {
    this.history.follow(theirs);
    const details: Partial<SharedChange> = { isOurs, theirs, steps: theirs.steps };
    super.commit(applied, "remote", details);
  }

  protected override announce(change: CommittedChange): void {
    super.announce(change);
    if (change.origin === "remote") remoteEdits.changed.fire(change);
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

  /** Skips steps that edits of other users have made impossible. */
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
