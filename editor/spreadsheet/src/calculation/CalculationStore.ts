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
import { outsideAnswers, type WorkbookAnswers } from "../outside/outsideAnswers.ts";
import { BackgroundCalculation } from "./BackgroundCalculation.ts";

/** So many results are written in one change. More would hold the page for too long. */
const PORTION = 4000;
const MANY = 5000;
/** A single formula that takes longer is felt. Less can also be a pause of the machine. */
const LONGEST_STEP = 150;
const MOST_FAILURES = 3;

/** What has led to the results that are written next. */
interface Cause {
  readonly isNewDocument: boolean;
  readonly changesMerges: boolean;
}

const NOTHING: Cause = { isNewDocument: false, changesMerges: false };
const NEW_DOCUMENT: Cause = { ...NOTHING, isNewDocument: true };

/**
 * Calculates the page's workbook whenever it changes, and writes the results into it. That is no edit of the user's.
 */
export class CalculationStore extends Initable implements CalculatedWorkbook {
  /** What takes longer than this many milliseconds goes on in a worker. */
  patience = 2000;
  #calculation!: Calculation;
  #background: BackgroundCalculation | undefined;
  #workerFailures = 0;
  #answers: WorkbookAnswers | undefined;
  #cause = NEW_DOCUMENT;
  #running: Promise<void> | undefined;

  override init(): void {
    super.init();
    if (isPrintPreparationRenderer()) {
      // What is printed has the values that the user has seen. Only conditional formats ask for more.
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

  /** Ends when every formula has its result. Whoever saves the workbook awaits this. */
  async finish(): Promise<void> {
    while (this.#running) await this.#running;
  }

  /** What a formula without its "=" gives as it reads from a cell. */
  evaluate(formula: string, cell: CellPath): Scalar | undefined {
    return this.#calculation.evaluateAt(formula, cell);
  }

  /**
   * The same for many formulas, while the page goes on: in the worker if there is one. Gives `false` when the signal
   * has come first.
   */
  async evaluateAll(requests: readonly FormulaRequest[], signal: AbortSignal): Promise<readonly PlainValue[] | false> {
    if (this.#background) return this.#background.evaluate(requests, signal);
    const values = await runInSlices(this.#calculation.evaluateAll(requests));
    return !signal.aborted && values;
  }

  /** Whether such a formula gives more than one value. */
  givesSeveral(formula: string, cell: CellPath): boolean {
    const found = this.#calculation.evaluateCompletelyAt(formula, cell);
    if (!found) return false;
    if ("values" in found) return found.values.length > 1;
    const [, top, left, bottom, right] = found.cells;
    return top < 0 || left < 0 || top < bottom || left < right;
  }

  /** Where a formula without its "=" leads as it reads from a cell. */
  findLink: LinkFinder = (formula, cell) => this.#calculation.linkAt(formula, cell);

  isNew([sheet, row, column]: CellPath): boolean {
    const { sheetData } = this.model.worksheet[sheet]!;
    return sheetData.kindAt(row, column) <= CellKind.Blank || sheetData.cell(row, column)!.errorType === "loading";
  }

  demand(cells: readonly CellPath[]): void {
    this.#calculation.markDue(cells);
    this.#start();
  }

  complete(edit: (context: InstructionContext) => unknown): void {
    // The user hasn't asked for it, so there is nobody to tell that nothing can be edited.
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
    this.#answers = outsideAnswers.connect(this);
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
      // To find so many has taken a good part of this task already.
      if (dueCount > MANY) await sleep(0);
      while (!this.#isDone && !this.destroyed) {
        if (this.#background) await this.#calculateInBackground(this.#background);
        else await this.#calculateHere(this.#calculation);
      }
      if (this.#workerFailures > failures) {
        const additional = detailsOf("recovered");
        logger.info("Sync formula recalculation recovered", "formula-sync-recalc", { additional });
      }
    } catch (thrown) {
      // Whatever it needed may have gone with the workbook.
      if (this.destroyed) return;
      // The next change begins anew, with every formula: nobody knows which were still due. A save goes on with the
      // results that there are.
      const error = toError(thrown);
      const additional = detailsOf("failed");
      logger.error(error.message || "Sync formula recalculation failed", "formula-sync-recalc", { error, additional });
      this.#calculation = this.#newCalculation();
      this.#calculation.markAllDue();
    } finally {
      // Not a moment later: whoever has awaited this may make the next change at once.
      this.#running = undefined;
    }
  }

  async #calculateHere(calculation: Calculation): Promise<void> {
    // Only the page hears what is answered from outside.
    const canLeave = !this.#answers && this.#workerFailures < MOST_FAILURES;
    const patience = canLeave ? this.patience : Number.POSITIVE_INFINITY;
    // No later calculation has to read the whole workbook, so this says nothing about them.
    const isReading = () => this.#cause.isNewDocument && calculation.isUnread;
    const isLight = await runInSlices(runFor(patience, calculation.calculate(), isReading));
    // Another workbook may have been loaded meanwhile.
    while (calculation === this.#calculation && !this.destroyed) {
      this.#answers?.afterCalculation();
      const cells = calculation.takeResults(PORTION);
      this.#write(cells, calculation.isDone && calculation.hasCalculatedAll);
      if (calculation.isDone || cells.length === 0) {
        // Only now: the worker knows nothing of results that aren't written.
        if (!isLight) this.#moveToBackground();
        return;
      }
      await sleep(0);
    }
  }

  /** From now on a worker calculates. The page's own calculation is left for those who ask for a single formula. */
  #moveToBackground(): void {
    try {
      this.#background = new BackgroundCalculation(this.#calculation);
      this.#calculation = this.#newCalculation();
    } catch (thrown) {
      logger.error("Formula worker can't be started", "formula-sync-recalc", { error: toError(thrown) });
      this.#workerFailures = MOST_FAILURES;
    }
  }

  async #calculateInBackground(background: BackgroundCalculation): Promise<void> {
    const { edits } = background;
    try {
      if (!(await background.calculate()) || background.edits !== edits) return;
      const { cells, hasCalculatedAll } = await background.takeResults(PORTION);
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
    // The rows of so many the sheet in the window measures by itself.
    const fitsRows = results.length < PORTION;
    // After an undo, rows and columns have their sizes already.
    if (!steps.length || !(hasFirstResults || fitsRows) || !commandManager.canAppend) return;
    commandManager.change({ actionName: "FitToResults", appendUndoToPreviousCommand: true }, (context) => {
      if (hasFirstResults) growColumnsToNumbers(context, { before, steps });
      if (fitsRows) fitRowHeights(context, { before, steps });
    });
  }
}

/**
 * Runs a task for so many milliseconds, and not on after a step that has held the page, unless that is excused. Returns
 * whether it has finished.
 */
function* runFor(patience: number, task: Task<void>, isExcused: () => boolean): Task<boolean> {
  for (let total = 0; total <= patience; ) {
    const mayHold = isExcused() || !Number.isFinite(patience);
    const start = performance.now();
    const { done } = task.next();
    const time = performance.now() - start;
    total += time;
    if (time > LONGEST_STEP && !mayHold) return false;
    if (done) return true;
    yield;
  }
  return false;
}

export const calculationStore = service(CalculationStore);
