import { appStore, type CommandHistory, HISTORY_LIMIT, type TrackedDocument } from "@zorvy/editor-shared";
import { growColumnsToNumbers, keepDrawingSizes } from "@zorvy/grid";
import {
  type AppliedBundle,
  applyBundle,
  type EditInstruction,
  type InstructionCommand,
  SheetOp,
} from "@zorvy/instructions";
import { findResizedSheets, fitRowHeights, InstructionContext, type Refusal } from "@zorvy/sheet-operations";
import {
  action,
  EditHistory,
  EventEmitter,
  type HistoryPoint,
  logger,
  observable,
  runInAction,
  service,
} from "@zorvy/signals";
import { assert, assertIsDefined, type Failure, isPlainObject, type Result, toError } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { sheetContext } from "./PageSheetContext.ts";
import { recentEntries } from "./RecentEntries.ts";
import { type UndoStep, WorkbookUndoStep } from "./WorkbookUndoStep.ts";

/** The maximum number of cells in the undo steps. Each takes 20 to 40 bytes, and a renderer crashes at 4 GB. */
const MAX_KEPT_CELLS = 40_000_000;

export interface ChangeOptions {
  /** The user's action, for the log. */
  readonly actionName?: string;
  /**
   * Whether the change is neither an undo step nor a change of the file, such as calculated values. It is also possible
   * in a read-only workbook.
   */
  readonly skipAddToUndoManager?: boolean;
  /**
   * Whether the change can't be undone, though it changes the file. For changes without a visible effect, such as the
   * paper size of a sheet.
   */
  readonly isForGood?: boolean;
  /** Whether the change is merged into the last undo step, unless that was undone or captured since. */
  readonly appendUndoToPreviousCommand?: boolean;
  /** Marks the results of formulas, which aren't edits by the user. */
  readonly origin?: "calculation";
}

/** A bundle that has been applied to the workbook. */
export interface CommittedChange extends AppliedBundle {
  readonly origin: "local" | "calculation" | "undo" | "redo" | "remote";
  /** The workbook before the change. */
  readonly before: SpreadsheetModel;
  /** The changes to cells and sheets, without those that the renderer had already applied. */
  readonly steps: readonly EditInstruction[];
  /** The user's action. `undefined` for undo and redo. */
  readonly actionName?: string;
}

export interface CommandEvents {
  /** Fires when another workbook has been loaded. */
  afterLoad: [];
  /**
   * Fires after each change. A listener may make further changes, which are reported after all listeners have received
   * this one.
   */
  afterModelChange: [change: CommittedChange];
  /** Fires when a change has failed. The workbook is unchanged. */
  failure: [actionName: string, error: Error];
  /** Fires when an operation isn't possible. The workbook is unchanged. The caller also receives the reason. */
  refusal: [reason: Refusal];
}

/** Holds the open workbook. All changes to it go through this class, which keeps the undo steps in an `EditHistory`. */
export class CommandManager implements CommandHistory, TrackedDocument {
  readonly emitter = new EventEmitter<CommandEvents>();
  readonly isEGWalkerCommandManager: boolean = false;
  @observable.ref accessor changedAt = 0;
  protected readonly history: EditHistory<UndoStep, unknown> = new EditHistory(HISTORY_LIMIT, MAX_KEPT_CELLS);
  /** The change that is being reported, followed by those that its listeners have made. */
  readonly #news: CommittedChange[] = [];
  #model: SpreadsheetModel | undefined;
  #isChanging = false;

  /** The model itself isn't observable; reading this property observes every change. */
  get model(): SpreadsheetModel {
    void this.changedAt;
    assertIsDefined(this.#model, "There is no workbook yet");
    return this.#model;
  }

  get canUndo(): boolean {
    return this.history.canUndo && !appStore.isReadonly;
  }

  get canRedo(): boolean {
    return this.history.canRedo && !appStore.isReadonly;
  }

  /** Whether a change can be merged into the last undo step, which wasn't undone or captured since. */
  get canAppend(): boolean {
    return this.history.isOpen && !appStore.isReadonly;
  }

  get currentPoint(): HistoryPoint {
    return this.history.currentPoint;
  }

  /** Replaces the workbook, and clears the undo history. */
  @action load(model: SpreadsheetModel): void {
    this.history.resetState();
    this.#model = model;
    recentEntries.clear();
    this.changedAt++;
    this.emitter.emit("afterLoad");
  }

  /**
   * Runs `edit` as one change, and returns its result. If that is a refusal, the workbook stays unchanged. Returns
   * `undefined` if the workbook is read-only or `edit` throws. After changes by the user, rows and columns are fitted
   * to their contents.
   */
  change<Answer>(options: ChangeOptions, edit: (context: InstructionContext) => Answer): Answer | undefined {
    if (!this.#mayChange(options)) return undefined;
    const context = new InstructionContext(this.model, sheetContext);
    let answer: Answer;
    this.#isChanging = true;
    try {
      answer = edit(context);
      if (!isRefusal(answer) && !options.skipAddToUndoManager) this.complete(context);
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

  /** Applies an existing command. Returns whether that succeeded. */
  @action processCommand(command: InstructionCommand, options: ChangeOptions = {}): boolean {
    if (!this.#mayChange(options)) return false;
    if (!command.bundle.length) return true;
    const applied = this.take(options.actionName ?? "processCommand", applyBundle(this.model, command, true));
    if (applied) this.#commitOwn(applied, options);
    return !!applied;
  }

  applyInstructions(instructions: readonly EditInstruction[], options?: ChangeOptions): boolean {
    return this.processCommand({ bundle: instructions }, options);
  }

  @action undo(): void {
    this.replay("undo");
  }

  @action redo(): void {
    this.replay("redo");
  }

  finishGrouping(): void {
    this.history.finishGrouping();
  }

  protected replay(way: "undo" | "redo"): void {
    const [step] = (way === "undo" ? this.canUndo : this.canRedo) ? this.history.entriesTo(way) : [];
    const applied = step && this.take(way, step.revert(this.model));
    if (!applied) return;
    this.history[way](() => {});
    this.commit(applied, way);
  }

  #mayChange({ skipAddToUndoManager }: ChangeOptions): boolean {
    assert(!this.#isChanging, "A change is running already");
    return skipAddToUndoManager || appStore.ensureEditing();
  }

  /** `applyBundle` has already logged the error. */
  protected take<Applied extends AppliedBundle>(
    actionName: string,
    applied: Result<Applied, Error>,
  ): Applied | undefined {
    if (applied.ok) return applied.payload;
    this.emitter.emit("failure", actionName, applied.error);
  }

  #commitOwn(applied: AppliedBundle, options: ChangeOptions): void {
    const { skipAddToUndoManager, isForGood, appendUndoToPreviousCommand, origin = "local", actionName } = options;
    if (isForGood) this.history.renewStateIdentities();
    else if (!skipAddToUndoManager) this.history.add(this.stepOf(applied), appendUndoToPreviousCommand);
    // The paths of undone steps would refer to the wrong elements after an insertion.
    else if (applied.cmd.bundle.some(({ t }) => t === SheetOp.InsertElement)) this.history.dropUndone();
    this.commit(applied, origin, { actionName });
  }

  /** Adds the automatic consequences of a change by the user. */
  protected complete(context: InstructionContext): void {
    growColumnsToNumbers(context);
    fitRowHeights(context);
    for (const sheet of findResizedSheets(context.steps)) keepDrawingSizes(context, sheet);
  }

  protected stepOf(applied: AppliedBundle): UndoStep {
    return new WorkbookUndoStep(applied);
  }

  protected commit(
    applied: AppliedBundle,
    origin: CommittedChange["origin"],
    details?: Partial<CommittedChange>,
  ): void {
    const change = { ...applied, steps: applied.cmd.bundle, origin, before: this.model, ...details };
    this.#model = applied.model;
    recentEntries.follow(change);
    this.changedAt++;
    if (this.#news.push(change) === 1) this.#announceAll();
  }

  protected announce(change: CommittedChange): void {
    this.emitter.emit("afterModelChange", change);
  }

  #announceAll(): void {
    try {
      for (const change of this.#news) this.announce(change);
    } finally {
      this.#news.length = 0;
    }
  }
}

function isRefusal(answer: unknown): answer is Failure<Refusal> {
  return isPlainObject(answer) && answer.ok === false;
}

export const commandManager = service(CommandManager);
