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
import { newEntries } from "./NewEntries.ts";
import { sheetContext } from "./PageSheetContext.ts";
import { type UndoStep, WorkbookStep } from "./WorkbookStep.ts";

/** How many cells the steps of undo may hold. They take 20 to 40 bytes each, and a page crashes at 4 GB. */
const MAX_KEPT_CELLS = 40_000_000;

export interface ChangeOptions {
  /** What the user did, for the log. */
  readonly actionName?: string;
  /** It is no step of undo and leaves the file clean, also where that is read-only: calculated values are like that. */
  readonly skipAddToUndoManager?: boolean;
  /**
   * It changes the file, but nothing that undo would show, and so it is no step of undo either: a sheet's paper is like
   * that.
   */
  readonly isForGood?: boolean;
  /** The change completes the one before it, and is undone with that one unless that was undone or captured since. */
  readonly appendUndoToPreviousCommand?: boolean;
  /** The results of formulas are no edit of the user's. */
  readonly origin?: "calculation";
}

/** A bundle that is part of the workbook now. */
export interface CommittedChange extends AppliedBundle {
  readonly origin: "local" | "calculation" | "undo" | "redo" | "remote";
  /** The workbook that it was applied to. */
  readonly before: SpreadsheetModel;
  /** What it has done to cells and sheets, as far as the page didn't know it before. */
  readonly steps: readonly EditInstruction[];
  /** What the user did. Nothing of undo and redo. */
  readonly actionName?: string;
}

export interface CommandEvents {
  /** Another workbook has been loaded. */
  afterLoad: [];
  /** A listener may make a change of its own, of which all hear when they have heard of this one. */
  afterModelChange: [change: CommittedChange];
  /** A change has failed, and the workbook is as it was before. */
  failure: [actionName: string, error: Error];
  /**
   * An operation can't be done on this workbook, which is as it was. Whoever asked for the change has the reason too.
   */
  refusal: [reason: Refusal];
}

/**
 * Holds the page's workbook, and is the one way in which that changes. It keeps the steps of undo in an `EditHistory`.
 */
export class CommandManager implements CommandHistory, TrackedDocument {
  readonly emitter = new EventEmitter<CommandEvents>();
  readonly isEGWalkerCommandManager: boolean = false;
  @observable.ref accessor changedAt = 0;
  protected readonly history: EditHistory<UndoStep, unknown> = new EditHistory(HISTORY_LIMIT, MAX_KEPT_CELLS);
  /** The change that is being announced, and those that its listeners have made. */
  readonly #news: CommittedChange[] = [];
  #model: SpreadsheetModel | undefined;
  #isChanging = false;

  /** Nothing in it is observable: who reads this observes every change. */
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

  /** Whether a change can complete the last one, which wasn't undone or captured since. */
  get canAppend(): boolean {
    return this.history.isOpen && !appStore.isReadonly;
  }

  get currentPoint(): HistoryPoint {
    return this.history.currentPoint;
  }

  /** Begins with a workbook, and with nothing to undo. */
  @action load(model: SpreadsheetModel): void {
    this.history.resetState();
    this.#model = model;
    newEntries.clear();
    this.changedAt++;
    this.emitter.emit("afterLoad");
  }

  /**
   * Runs operations as one change, and returns what they return. The workbook stays as it is when that is a refusal.
   * Returns nothing where it can't be edited, and where they throw. What the user does gives rows and columns the room
   * that they need then.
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

  /** Applies a command that is built already. Returns whether it has succeeded. */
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
    const applied = step && this.take(way, step.takeBack(this.model));
    if (!applied) return;
    this.history[way](() => {});
    this.commit(applied, way);
  }

  #mayChange({ skipAddToUndoManager }: ChangeOptions): boolean {
    assert(!this.#isChanging, "A change is running already");
    return skipAddToUndoManager || appStore.ensureEditing();
  }

  /** Whoever applies bundles logs their failures. */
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
    // Undone steps would find other formats and the like at the places of their own.
    else if (applied.cmd.bundle.some(({ t }) => t === SheetOp.InsertElement)) this.history.dropUndone();
    this.commit(applied, origin, { actionName });
  }

  /** Adds what follows from each of the user's changes. */
  protected complete(context: InstructionContext): void {
    growColumnsToNumbers(context);
    fitRowHeights(context);
    for (const sheet of findResizedSheets(context.steps)) keepDrawingSizes(context, sheet);
  }

  protected stepOf(applied: AppliedBundle): UndoStep {
    return new WorkbookStep(applied);
  }

  protected commit(
    applied: AppliedBundle,
    origin: CommittedChange["origin"],
    details?: Partial<CommittedChange>,
  ): void {
    const change = { ...applied, steps: applied.cmd.bundle, origin, before: this.model, ...details };
    this.#model = applied.model;
    newEntries.follow(change);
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
