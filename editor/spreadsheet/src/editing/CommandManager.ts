import { appStore, type CommandHistory, HISTORY_LIMIT, type TrackedDocument } from "@zorvy/editor-shared";
import { growColumnsToNumbers } from "@zorvy/grid";
import {
  type AppliedBundle,
  type AppliedEdit,
  applyBundle,
  type EditInstruction,
  type EditSummary,
  type FormerStates,
  type InstructionCommand,
  type PathStep,
  type Reason,
  type RefusedEdit,
  reasonOf,
  summarizeEdit,
  WorkbookEdit,
  WorkbookHistory,
} from "@zorvy/instructions";
import type { CellPath } from "@zorvy/ranges";
import { fitRowHeights, InstructionContext, type Refusal } from "@zorvy/sheet-operations";
import { action, EventEmitter, type HistoryPoint, logger, observable, runInAction, service } from "@zorvy/signals";
import { assert, assertIsDefined, type Failure, isPlainObject, type Result, toError } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { newEntries } from "./NewEntries.ts";
import { doAgainHere, filterAgainHere, mendWorkbookHere, sheetContext } from "./PageSheetContext.ts";

export interface ChangeOptions {
  /** What the user did, for the log. */
  readonly actionName?: string;
  /** It is no step of undo and leaves the file clean, also where that is read-only: calculated values are like that. */
  readonly skipAddToUndoManager?: boolean;
  /** It changes the file, but nothing that undo would show, and so it is no step of undo either: a sheet's paper is like that. */
  readonly isForGood?: boolean;
  /** The change completes the one before it, and is undone with that one unless that was undone or captured since. */
  readonly appendUndoToPreviousCommand?: boolean;
  /** How many calculations have led to it, one after another. */
  readonly recursionIndex?: number;
  /** What it may replace though the user couldn't know that. */
  readonly unseen?: readonly UnseenEntry[];
}

/** A cell that another user has written, and the id of the edit in which he did. */
export interface UnseenEntry {
  readonly by: string;
  readonly cell: CellPath;
}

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
  /** Those of them that can't be had with the others', which have been taken back. */
  readonly givenUp?: readonly RefusedEdit[];
}

/** A bundle that is part of the workbook now. */
export interface CommittedChange extends AppliedEdit {
  readonly origin: "local" | "undo" | "redo" | "remote";
  /** The workbook that it was applied to. */
  readonly before: SpreadsheetModel;
  /** Whether this page calculates what follows, and not that of another user. */
  readonly isOurs: boolean;
  /** What others have done, if it comes from them. */
  readonly reasons: readonly Reason[];
  /** Edits of this page that they have made impossible. */
  readonly givenUp: readonly RefusedEdit[];
  /** What the user did. Nothing of undo, redo and others' edits. */
  readonly actionName?: string;
  /** How many calculations have led to it, one after another. */
  readonly recursionIndex?: number;
  /** What it may replace though its user couldn't know that. */
  readonly unseen?: readonly UnseenEntry[] | undefined;
}

export interface CommandEvents {
  /** Another workbook has been loaded. */
  afterLoad: [];
  /** A listener may make a change of its own, of which all hear when they have heard of this one. */
  afterModelChange: [change: CommittedChange];
  /** A change has failed, and the workbook is as it was before. */
  failure: [actionName: string, error: Error];
  /**
   * Undo or redo has come to a step that can't be had with what others have done since, and stays in the history. Or nothing has changed with
   * undo, since others have done the same.
   */
  heldStep: [way: "undo" | "redo", edit: EditSummary, isDoneTwice: boolean];
  /** Undo or redo has changed nothing, since others have replaced all that the step had. */
  vainStep: [way: "undo" | "redo"];
  /** A paste or a dialog has lost its place to what others have done, with what the user has typed there. */
  lostStep: [edit: EditSummary, typed?: string];
  /** An operation can't be done on this workbook, which is as it was. Whoever asked for the change has the reason too. */
  refusal: [reason: Refusal];
}

/** Holds the page's workbook, and is the one way in which that changes. It keeps the steps of undo in a `WorkbookHistory`. */
export class CommandManager implements CommandHistory, TrackedDocument {
  readonly emitter = new EventEmitter<CommandEvents>();
  readonly isEGWalkerCommandManager: boolean = false;
  @observable.ref accessor changedAt = 0;
  readonly #history = new WorkbookHistory(HISTORY_LIMIT);
  /** The change that is being announced, and those that its listeners have made. */
  readonly #news: CommittedChange[] = [];
  /** Where the user has heard last that undo or redo was in vain. */
  #toldAt: HistoryPoint | undefined;
  #model: SpreadsheetModel | undefined;
  #isChanging = false;

  /** Nothing in it is observable: who reads this observes every change. */
  get model(): SpreadsheetModel {
    void this.changedAt;
    assertIsDefined(this.#model, "There is no workbook yet");
    return this.#model;
  }

  get canUndo(): boolean {
    return this.#history.canUndo && !appStore.isReadonly;
  }

  get canRedo(): boolean {
    return this.#history.canRedo && !appStore.isReadonly;
  }

  /** Whether a change can complete the last one, which wasn't undone or captured since. */
  get canAppend(): boolean {
    return this.#history.isOpen && !appStore.isReadonly;
  }

  get currentPoint(): HistoryPoint {
    return this.#history.currentPoint;
  }

  /** Begins with a workbook, and with nothing to undo. */
  @action load(model: SpreadsheetModel): void {
    this.#history.resetState();
    this.#model = model;
    newEntries.clear();
    this.changedAt++;
    this.emitter.emit("afterLoad");
  }

  /**
   * Runs operations as one change, and returns what they return. The workbook stays as it is when that is a refusal. Returns
   * nothing where it can't be edited, and where they throw. What the user does gives rows and columns the room
   * that they need then.
   */
  change<Answer>(options: ChangeOptions, edit: (context: InstructionContext) => Answer): Answer | undefined {
    if (!this.#mayChange(options)) return undefined;
    const context = new InstructionContext(this.model, sheetContext);
    let answer: Answer;
    this.#isChanging = true;
    try {
      answer = edit(context);
      if (!isRefusal(answer) && !options.skipAddToUndoManager) {
        growColumnsToNumbers(context);
        fitRowHeights(context);
      }
    } catch (thrown) {
      const [actionName, error] = [options.actionName ?? "change", toError(thrown)];
      logger.error(error.message, "command", { error, additional: { actionName } });
      this.emitter.emit("failure", actionName, error);
      return undefined;
    } finally {
      this.#isChanging = false;
    }
    if (isRefusal(answer)) {
      this.emitter.emit("refusal", answer.error);
      return answer;
    }
    const applied = context.finish();
    if (applied) runInAction(() => this.#commitOwn(applied, options));
    return answer;
  }

  /** Applies a command that is built already. Returns whether it has succeeded. */
  @action processCommand(command: InstructionCommand, options: ChangeOptions = {}): boolean {
    if (!this.#mayChange(options)) return false;
    if (!command.bundle.length) return true;
    const applied = this.#take(options.actionName ?? "processCommand", applyBundle(this.model, command));
    if (applied) this.#commitOwn(applied, options);
    return !!applied;
  }

  applyInstructions(instructions: readonly EditInstruction[], options?: ChangeOptions): boolean {
    return this.processCommand({ bundle: instructions }, options);
  }

  /** Applies another user's command, which was made for the workbook as it is. Undo leaves it alone. Returns whether it fits. */
  @action receive(command: InstructionCommand): boolean {
    const applied = this.#take("receive", applyBundle(this.model, command));
    if (!applied) return false;
    const path = [{ ...applied, mark: command.bundle[0]?.mark }];
    this.follow({ applied, path, reasons: [reasonOf(this.model, command)] });
    return true;
  }

  /** Goes on with the workbook that others have led to. */
  @action follow({ applied, path, reasons, isOurs = false, givenUp = [] }: RemoteChange): void {
    if (reasons.length) this.#history.finishGrouping();
    this.#history.follow(reasons, path);
    this.#commit(applied, "remote", { isOurs, reasons, givenUp });
  }

  /** The states of the workbook that will be known once this has come of others' edits. */
  statesBehind(path: readonly PathStep[]): FormerStates {
    return this.#history.statesBehind(path);
  }

  @action undo(): void {
    this.#step("undo");
  }

  @action redo(): void {
    this.#step("redo");
  }

  finishGrouping(): void {
    this.#history.finishGrouping();
  }

  /**
   * Where others have replaced all that a step had, the user doesn't mean the next one, which may be out of sight. He is told, and gets that if he
   * asks again.
   */
  #step(way: "undo" | "redo"): void {
    const canStep = () => (way === "undo" ? this.canUndo : this.canRedo);
    const isAskedAgain = this.currentPoint === this.#toldAt;
    this.#toldAt = undefined;
    if (!canStep()) return;
    do if (!isNothing(this.#replay(way))) return;
    while (isAskedAgain && canStep());
    this.#toldAt = this.currentPoint;
    this.emitter.emit("vainStep", way);
  }

  /** Returns what it has done. */
  #replay(origin: "undo" | "redo"): AppliedEdit | undefined {
    const result = this.#history.replay(origin, this.model);
    const applied = result && this.#take(origin, result);
    if (applied) this.#commit(applied, origin);
    const held = applied?.refused ?? applied?.doneTwice;
    if (held) this.emitter.emit("heldStep", origin, summarizeEdit(held, this.model), !applied?.refused);
    return applied;
  }

  #mayChange({ skipAddToUndoManager }: ChangeOptions): boolean {
    assert(!this.#isChanging, "A change is running already");
    return skipAddToUndoManager || appStore.ensureEditing();
  }

  /** Whoever applies bundles logs their failures. */
  #take<Applied extends AppliedBundle>(actionName: string, applied: Result<Applied, Error>): Applied | undefined {
    if (applied.ok) return applied.payload;
    this.emitter.emit("failure", actionName, applied.error);
  }

  #commitOwn(applied: AppliedBundle, options: ChangeOptions): void {
    const { skipAddToUndoManager, isForGood, appendUndoToPreviousCommand, recursionIndex, actionName, unseen } =
      options;
    if (isForGood) this.#history.renewPoints();
    else if (!skipAddToUndoManager)
      this.#history.add(
        new WorkbookEdit(this.model, applied, doAgainHere, filterAgainHere, mendWorkbookHere),
        appendUndoToPreviousCommand,
      );
    this.#commit(applied, "local", { recursionIndex, actionName, unseen });
  }

  #commit(
    applied: AppliedEdit,
    origin: CommittedChange["origin"],
    details?: Partial<
      Pick<CommittedChange, "isOurs" | "reasons" | "givenUp" | "recursionIndex" | "actionName" | "unseen">
    >,
  ): void {
    const own = { isOurs: true, reasons: [], givenUp: [] };
    const change = { ...applied, ...own, origin, before: this.model, ...details };
    this.#model = applied.model;
    newEntries.follow(change);
    this.changedAt++;
    if (this.#news.push(change) === 1) this.#announce();
  }

  #announce(): void {
    try {
      for (const change of this.#news) this.emitter.emit("afterModelChange", change);
    } finally {
      this.#news.length = 0;
    }
  }
}

/** Whether only what has followed from a step is left of it. Of one that can't be had, or that others have done as well, the user hears anyway. */
function isNothing(applied: AppliedEdit | undefined): boolean {
  return !!applied?.cmd.bundle.every((step) => step.sideEffect) && !(applied.refused ?? applied.doneTwice);
}

function isRefusal(answer: unknown): answer is Failure<Refusal> {
  return isPlainObject(answer) && answer.ok === false;
}

export const commandManager = service(CommandManager);
