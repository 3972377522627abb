import {
  Calculation,
  currentSerialNumber,
  type FormulaRequest,
  type PlainValue,
  type Scalar,
} from "@zorvy/calculation";
import { appStore, isPrintPreparationRenderer, runInSlices } from "@zorvy/editor-shared";
import { growColumnsToNumbers } from "@zorvy/grid";
import { getLocale } from "@zorvy/i18n";
import { changesMerges, type EditInstruction } from "@zorvy/instructions";
import type { CellPath } from "@zorvy/ranges";
import {
  type CalculatedCell,
  fitRowHeights,
  type InstructionContext,
  type LinkFinder,
  processCalculationResult,
} from "@zorvy/sheet-operations";
import { Initable, logger, service } from "@zorvy/signals";
import { sleep, type Task, toError } from "@zorvy/utils";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import type { CalculatedWorkbook } from "../outside/CalculatedWorkbook.ts";
import { externalValueProvider, type WorkbookExternalValues } from "../outside/externalValueProvider.ts";
import { BackgroundCalculation } from "./BackgroundCalculation.ts";

/** The number of results written in one change. More would block the renderer for too long. */
const MAX_RESULTS_PER_CHANGE = 4000;
const MANY_FORMULAS = 5000;
/**
 * In milliseconds. A single step that takes longer noticeably blocks the renderer; a shorter delay can also be a pause
 * of the machine.
 */
const MAX_STEP_MS = 150;
const MAX_FAILURES = 3;

/** The change whose results are written next. */
interface Cause {
  readonly isNewDocument: boolean;
  readonly changesMerges: boolean;
}

const NOTHING: Cause = { isNewDocument: false, changesMerges: false };
const NEW_DOCUMENT: Cause = { ...NOTHING, isNewDocument: true };

/**
 * Recalculates the open workbook after each change, and writes the results into it, without an undo step of their own.
 */
export class CalculationStore extends Initable implements CalculatedWorkbook {
  /** In milliseconds. A calculation that takes longer continues in a worker. */
  maxRendererMs = 2000;
  #calculation!: Calculation;
  #background: BackgroundCalculation | undefined;
  #workerFailures = 0;
  #answers: WorkbookExternalValues | undefined;
  #cause = NEW_DOCUMENT;
  #running: Promise<void> | undefined;

  override init(): void {
    super.init();
    if (isPrintPreparationRenderer()) {
      // A printed copy keeps the results that the user has seen. Only conditional formats need calculation.
      this.#calculation = this.#newCalculation();
      return;
    }
    this.follow(undefined);
    commandManager.emitter.subscribe("afterLoad", () => this.follow(undefined));
    commandManager.emitter.subscribe("afterModelChange", (change) => this.follow(change));
    this.onDestroy(() => this.#endBackground());
    this.onDestroy(() => this.#answers?.destroy());
  }

  get model(): SpreadsheetModel {
    return commandManager.model;
  }

  /** Resolves when every formula has its result. Awaited before the workbook is saved. */
  async finish(): Promise<void> {
    while (this.#running) await this.#running;
  }

  /** Calculates a formula, without its "=", as if it were in `cell`. */
  evaluate(formula: string, cell: CellPath): Scalar | undefined {
    return this.#calculation.evaluateAt(formula, cell);
  }

  /**
   * Like `evaluate`, for many formulas, without blocking the renderer: in the worker if there is one. Returns `false`
   * if `signal` is aborted first.
   */
  async evaluateAll(requests: readonly FormulaRequest[], signal: AbortSignal): Promise<readonly PlainValue[] | false> {
    if (this.#background) return this.#background.evaluate(requests, signal);
    const values = await runInSlices(this.#calculation.evaluateAll(requests));
    return !signal.aborted && values;
  }

  /** Whether a formula, without its "=", returns more than one value in `cell`. */
  returnsSeveralValues(formula: string, cell: CellPath): boolean {
    const found = this.#calculation.evaluateCompletelyAt(formula, cell);
    if (!found) return false;
    if ("values" in found) return found.values.length > 1;
    const [, top, left, bottom, right] = found.cells;
    return top < 0 || left < 0 || top < bottom || left < right;
  }

  /** Returns the target of the link that a formula, without its "=", creates in `cell`. */
  findLink: LinkFinder = (formula, cell) => this.#calculation.linkAt(formula, cell);

  isNew([sheet, row, column]: CellPath): boolean {
    const { sheetData } = this.model.worksheet[sheet]!;
    return sheetData.kindAt(row, column) <= CellKind.Blank || sheetData.cell(row, column)!.errorType === "loading";
  }

  recalculate(cells: readonly CellPath[]): void {
    this.#calculation.markDue(cells);
    this.#start();
  }

  appendToLastStep(edit: (context: InstructionContext) => unknown): void {
    // This edit wasn't requested by the user, so there is no notice that the workbook is read-only.
    if (appStore.isReadonly) return;
    commandManager.change({ actionName: "outsideAnswer", appendUndoToPreviousCommand: true }, edit);
  }

  protected follow(change: CommittedChange | undefined): void {
    const isResult = change?.origin === "calculation";
    if (change) this.#background?.update(change, isResult);
    if (change) this.#answers?.follow(!isResult);
    if (isResult) this.#calculation.accept(change.model);
    else if (change) {
      this.#cause = {
        isNewDocument: this.#cause.isNewDocument,
        changesMerges: this.#cause.changesMerges || change.cmd.bundle.some(changesMerges),
      };
      this.#calculation.update(change.model);
    } else this.#begin();
    if (isResult) return;
    this.#start();
  }

  #begin(): void {
    this.#endBackground();
    this.#answers?.destroy();
    this.#cause = NEW_DOCUMENT;
    this.#answers = externalValueProvider.connect(this);
    this.#calculation = this.#newCalculation();
  }

  #endBackground(): void {
    const background = this.#background;
    this.#background = undefined;
    background?.stop();
  }

  #newCalculation(): Calculation {
    return new Calculation(commandManager.model, {
      locale: getLocale(),
      now: currentSerialNumber,
      onFailure: (error) => logger.error(error.message, "formula-sync-recalc", { error }),
      ...(this.#answers && { external: this.#answers }),
    });
  }

  protected get isCalculating(): boolean {
    return this.#running !== undefined;
  }

  get #isDone(): boolean {
    return (this.#background ?? this.#calculation).isDone;
  }

  #start(): void {
    if (!this.#isDone) this.#running ??= this.#run();
    else if (!this.#running) this.#answers?.afterCalculation();
  }

  async #run(): Promise<void> {
    const [start, failures] = [performance.now(), this.#workerFailures];
    const { dueCount } = this.#calculation;
    const detailsOf = (outcome: "failed" | "recovered") => ({
      recalcId: crypto.randomUUID(),
      outcome,
      durationMs: Math.round(performance.now() - start),
      formulaCount: dueCount,
      retryCount: this.#workerFailures - failures,
    });
    try {
      // Finding this many formulas has already taken up much of the current task.
      if (dueCount > MANY_FORMULAS) await sleep(0);
      while (!this.#isDone && !this.destroyed) {
        if (this.#background) await this.#calculateInBackground(this.#background);
        else await this.#calculateHere(this.#calculation);
      }
      if (this.#workerFailures > failures) {
        const additional = detailsOf("recovered");
        logger.info("Sync formula recalculation recovered", "formula-sync-recalc", { additional });
      }
    } catch (thrown) {
      // The failure may only be due to the workbook being closed.
      if (this.destroyed) return;
      // It is unknown which formulas are still due, so the next change recalculates all of them. Saving continues with
      // the existing results.
      const error = toError(thrown);
      const additional = detailsOf("failed");
      logger.error(error.message || "Sync formula recalculation failed", "formula-sync-recalc", { error, additional });
      this.#calculation = this.#newCalculation();
      this.#calculation.markAllDue();
    } finally {
      // Reset synchronously, because callers that await this may make the next change at once.
      this.#running = undefined;
    }
  }

  async #calculateHere(calculation: Calculation): Promise<void> {
    // Only the renderer receives values from outside the workbook, not the worker.
    const canLeave = !this.#answers && this.#workerFailures < MAX_FAILURES;
    const maxRendererMs = canLeave ? this.maxRendererMs : Number.POSITIVE_INFINITY;
    // The workbook is read only once, so a slow first step doesn't mean that later calculations will be slow.
    const isReading = () => this.#cause.isNewDocument && calculation.isUnread;
    const isLight = await runInSlices(runFor(maxRendererMs, calculation.calculate(), isReading));
    // Another workbook may have been loaded since.
    while (calculation === this.#calculation && !this.destroyed) {
      this.#answers?.afterCalculation();
      const cells = calculation.takeResults(MAX_RESULTS_PER_CHANGE);
      this.#write(cells, calculation.isDone && calculation.hasCalculatedAll);
      if (calculation.isDone || cells.length === 0) {
        // The worker starts with a copy of the workbook, so all results must be written first.
        if (!isLight) this.#moveToBackground();
        return;
      }
      await sleep(0);
    }
  }

  /**
   * Moves all further calculation to a worker. The calculation in the renderer remains for evaluating single formulas.
   */
  #moveToBackground(): void {
    try {
      this.#background = new BackgroundCalculation(this.#calculation);
      this.#calculation = this.#newCalculation();
    } catch (thrown) {
      logger.error("Formula worker can't be started", "formula-sync-recalc", { error: toError(thrown) });
      this.#workerFailures = MAX_FAILURES;
    }
  }

  async #calculateInBackground(background: BackgroundCalculation): Promise<void> {
    const { edits } = background;
    try {
      if (!(await background.calculate()) || background.edits !== edits) return;
      const { cells, hasCalculatedAll } = await background.takeResults(MAX_RESULTS_PER_CHANGE);
      if (background.edits !== edits || background !== this.#background) return;
      background.isDone = cells.length === 0;
      this.#write(cells, hasCalculatedAll);
    } catch (thrown) {
      if (background !== this.#background) return;
      logger.error("Formula worker failed", "formula-sync-recalc", { error: toError(thrown) });
      this.#workerFailures++;
      this.#endBackground();
      this.#calculation = this.#newCalculation();
      this.#calculation.markAllDue();
    }
  }

  protected bringIn(
    context: InstructionContext,
    results: readonly CalculatedCell[],
    update: Parameters<typeof processCalculationResult>[2],
  ): void {
    processCalculationResult(context, results, update);
  }

  #write(results: readonly CalculatedCell[], isComplete: boolean): void {
    const before = commandManager.model;
    let steps: readonly EditInstruction[] = [];
    commandManager.change({ skipAddToUndoManager: true, origin: "calculation" }, (context) => {
      this.bringIn(context, results, { ...this.#cause, isComplete });
      steps = context.steps;
    });
    this.#cause = NOTHING;
    const hasFirstResults = results.some(
      ({ path: [sheet, row, col] }) => before.worksheet[sheet]?.sheetData.kindAt(row, col) === CellKind.Blank,
    );
    // For more results, `RowHeightFitting` fits the rows.
    const fitsRows = results.length < MAX_RESULTS_PER_CHANGE;
    // After an undo, rows and columns already have their sizes.
    if (!steps.length || !(hasFirstResults || fitsRows) || !commandManager.canAppend) return;
    commandManager.change({ actionName: "FitToResults", appendUndoToPreviousCommand: true }, (context) => {
      if (hasFirstResults) growColumnsToNumbers(context, { before, steps });
      if (fitsRows) fitRowHeights(context, { before, steps });
    });
  }
}

/**
 * Runs a task for up to `maxRendererMs` milliseconds. Also stops after a step that has blocked the renderer, unless
 * `isExcused` returns true. Returns whether the task has finished.
 */
function* runFor(maxRendererMs: number, task: Task<void>, isExcused: () => boolean): Task<boolean> {
  for (let total = 0; total <= maxRendererMs; ) {
    const mayHold = isExcused() || !Number.isFinite(maxRendererMs);
    const start = performance.now();
    const { done } = task.next();
    const time = performance.now() - start;
    total += time;
    if (time > MAX_STEP_MS && !mayHold) return false;
    if (done) return true;
    yield;
  }
  return false;
}

export const calculationStore = service(CalculationStore);
