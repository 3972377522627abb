import { HISTORY_LIMIT } from "@zorvy/editor-shared";
import type { EditSummary } from "@zorvy/instructions";
import { type AppliedBundle, applyBundle, type InstructionCommand, SheetOp } from "@zorvy/instructions";
import type { RangePath } from "@zorvy/ranges";
import {
  type AppliedEdit,
  type FormerStates,
  fillLastRows,
  type PathStep,
  type Reason,
  reasonOf,
  summarizeEdit,
  WorkbookEdit,
  WorkbookHistory,
} from "@zorvy/shared-workbook";
import type { InstructionContext } from "@zorvy/sheet-operations";
import { action, event, type HistoryPoint } from "@zorvy/signals";
import { CommandManager, type CommittedChange, othersEdits } from "@zorvy/spreadsheet-editor/shared";
import { doAgainHere, filterAgainHere, mendWorkbookHere } from "./mending.ts";

/** What others have done, and the workbook that comes of it. */
export interface RemoteChange {
  /** It may also take this user's own edits back, and make them again behind the others'. */
  readonly applied: AppliedBundle;
  /** The same step by step. */
  readonly path: readonly PathStep[];
  /** The others' bundles as they are for the present workbook. */
  readonly reasons: readonly Reason[];
  /** There are edits of this page in it, so it calculates what follows. */
  readonly isOurs?: boolean;
}

/**
 * A step to which undo or redo has come, and that can't be had with what others have done since. It stays in the history. Or nothing has
 * changed with undo, since others have done the same.
 */
export interface HeldStep {
  readonly way: "undo" | "redo";
  readonly edit: EditSummary;
  readonly isDoneTwice: boolean;
}

/** A change that others may have made. */
export interface SharedChange extends CommittedChange {
  /** What they have done, bundle by bundle. */
  readonly reasons: readonly Reason[];
  /** There are edits of this page in it, so it calculates what follows. */
  readonly isOurs: boolean;
}

/** Also takes in what others do to the workbook, and carries the steps of undo over that. */
export class SharedCommandManager extends CommandManager {
  readonly heldStep = event<HeldStep>();
  /** Undo or redo has changed nothing, since others have replaced all that the step had. */
  readonly vainStep = event<"undo" | "redo">();
  protected override readonly history = new WorkbookHistory(HISTORY_LIMIT);
  /** Where the user has heard last that undo or redo was in vain. */
  #toldAt: HistoryPoint | undefined;

  /** Applies another user's command, which was made for the workbook as it is. Undo leaves it alone. Returns whether it fits. */
  @action receive(command: InstructionCommand): boolean {
    const applied = this.take("receive", applyBundle(this.model, command));
    if (!applied) return false;
    const path = [{ ...applied, mark: command.bundle[0]?.mark }];
    this.follow({ applied, path, reasons: [reasonOf(this.model, command)] });
    return true;
  }

  /** Goes on with the workbook that others have led to. */
  @action follow({ applied, path, reasons, isOurs = false }: RemoteChange): void {
    if (reasons.length) this.history.finishGrouping();
    this.history.follow(reasons, path);
    const details: Partial<SharedChange> = { isOurs, reasons, steps: reasons.flatMap(({ bundle }) => bundle) };
    this.commit(applied, "remote", details);
  }

  /** The states of the workbook that will be known once this has come of others' edits. */
  statesBehind(path: readonly PathStep[]): FormerStates {
    return this.history.statesBehind(path);
  }

  protected override announce(change: CommittedChange): void {
    super.announce(change);
    if (change.origin === "remote") othersEdits.changed.fire(change);
  }

  protected override stepOf(applied: AppliedBundle): WorkbookEdit {
    return new WorkbookEdit(this.model, applied, doAgainHere, filterAgainHere, mendWorkbookHere);
  }

  /** Whoever writes into a row that others have filtered away meanwhile wants to see it. */
  protected override complete(context: InstructionContext): void {
    fillLastRows(context);
    const written = context.steps.flatMap((step): RangePath[] =>
      step.t === SheetOp.UpdateCells && !step.sideEffect ? [step.path] : [],
    );
    for (const sheet of new Set(written.map(([sheet]) => sheet))) {
      const cells = written.filter((path) => path[0] === sheet);
      context.add(...filterAgainHere(sheet, context.model, context.model, [], cells));
    }
    super.complete(context);
  }

  /**
   * Where others have replaced all that a step had, the user doesn't mean the next one, which may be out of sight. He is told, and gets that if he
   * asks again.
   */
  protected override replay(way: "undo" | "redo"): void {
    const canStep = () => (way === "undo" ? this.canUndo : this.canRedo);
    const isAskedAgain = this.currentPoint === this.#toldAt;
    this.#toldAt = undefined;
    if (!canStep()) return;
    do if (!isNothing(this.#takeStep(way))) return;
    while (isAskedAgain && canStep());
    this.#toldAt = this.currentPoint;
    this.vainStep.fire(way);
  }

  /** Returns what it has done. */
  #takeStep(way: "undo" | "redo"): AppliedEdit | undefined {
    const result = this.history.replay(way, this.model);
    const applied = result && this.take(way, result);
    if (applied) this.commit(applied, way);
    const held = applied?.refused ?? applied?.doneTwice;
    if (held) this.heldStep.fire({ way, edit: summarizeEdit(held, this.model), isDoneTwice: !applied?.refused });
    return applied;
  }
}

/** Whether only what has followed from a step is left of it. Of one that can't be had, or that others have done as well, the user hears anyway. */
function isNothing(applied: AppliedEdit | undefined): boolean {
  return !!applied?.cmd.bundle.every((step) => step.sideEffect) && !(applied.refused ?? applied.doneTwice);
}
