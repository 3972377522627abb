import { Calculation, type Scalar } from "@zorvy/calculation";
import { runInSlices } from "@zorvy/editor-shared";
import { getLocale } from "@zorvy/i18n";
import { DocumentUpdatesCollector } from "@zorvy/instructions";
import type { CellPath } from "@zorvy/ranges";
import { type CalculatedCell, type InstructionContext, processCalculationResult } from "@zorvy/sheet-operations";
import { collectUnsubscribe, Initable, logger, service } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import type { CalculatedWorkbook } from "../outside/CalculatedWorkbook.ts";
import { type FollowingAnswers, outsideAnswers } from "../outside/outsideAnswers.ts";

/** So many results are written in one change. More would hold the page for too long. */
const PORTION = 4000;
const MANY = 5000;
const DAY = 86_400_000;
const FIRST_DAY = Date.UTC(1899, 11, 30);

/** Calculates the page's workbook whenever it changes, and writes the results into it. That is no edit of the user's. */
export class CalculationStore extends Initable implements CalculatedWorkbook {
  #calculation!: Calculation;
  #answers: FollowingAnswers | undefined;
  #updates = new DocumentUpdatesCollector();
  /** The workbook into which results are being written. */
  #target: SpreadsheetModel | undefined;
  #running: Promise<void> | undefined;

  override init(): void {
    super.init();
    this.#follow(undefined);
    commandManager.onDocumentUpdated((change) => this.#follow(change));
    collectUnsubscribe(() => this.#answers?.destroy());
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

  hasResult([sheet, row, column]: CellPath): boolean {
    const { sheetData } = this.model.worksheet[sheet]!;
    return sheetData.kindAt(row, column) > CellKind.Blank && !sheetData.cell(row, column)!.errorType;
  }

  demand(cells: readonly CellPath[]): void {
    this.#calculation.demand(cells);
    this.#start();
  }

  complete(edit: (context: InstructionContext) => unknown): void {
    commandManager.change({ actionName: "outsideAnswer", appendUndoToPreviousCommand: true }, edit);
  }

  #follow(change: CommittedChange | undefined): void {
    if (change && change.before === this.#target) {
      this.#calculation.accept(change.model);
      return;
    }
    if (change) {
      this.#updates.addUpdates([change]);
      this.#calculation.update(change.model);
    } else this.#begin();
    this.#start();
  }

  #begin(): void {
    this.#answers?.destroy();
    this.#updates = new DocumentUpdatesCollector();
    this.#answers = outsideAnswers.connect(this);
    this.#calculation = new Calculation(commandManager.model, {
      locale: getLocale(),
      now: presentDay,
      onFailure: (error) => logger.error(error.message, "formula-sync-recalc", { error }),
      ...(this.#answers && { external: this.#answers }),
    });
  }

  #start(): void {
    if (!this.#calculation.isDone) this.#running ??= this.#run();
    else if (!this.#running) this.#answers?.afterCalculation();
  }

  async #run(): Promise<void> {
    try {
      // To find so many has taken a good part of this task already.
      if (this.#calculation.dueCount > MANY) await sleep(0);
      while (!this.#calculation.isDone) {
        const calculation = this.#calculation;
        await runInSlices(calculation.calculate());
        // Another workbook may have been loaded meanwhile.
        if (calculation !== this.#calculation) continue;
        this.#answers?.afterCalculation();
        this.#write(calculation.takeResults(PORTION));
        if (!calculation.isDone) await sleep(0);
      }
    } finally {
      // Not a moment later: whoever has awaited this may make the next change at once.
      this.#running = undefined;
    }
  }

  #write(recalculatedCells: readonly CalculatedCell[]): void {
    const { userId, isNewDocument, mergedCellsUpdated, recursionIndex = 0 } = this.#updates.getUpdateInfo();
    const update = { ...(userId !== undefined && { userId: `${userId}` }), isNewDocument, mergedCellsUpdated };
    const canDropDemand = this.#calculation.isDone && this.#calculation.hasCalculatedAll;
    const result = { recalculatedCells, changedCells: [], hyperlinks: [], canDropDemand };
    this.#target = commandManager.model;
    commandManager.change({ skipAddToUndoManager: true, recursionIndex: recursionIndex + 1 }, (context) =>
      processCalculationResult(context, result, update, page),
    );
    this.#target = undefined;
    this.#updates.clearUpdates();
  }
}

const page = {
  invalidateCells() {},
  replaceVirtualHyperlinks: () => [],
  takeValidationCheck: () => undefined,
};

/** The present moment where the user is, as cells hold it. */
export function presentDay(): number {
  const now = new Date();
  return (now.getTime() - now.getTimezoneOffset() * 60_000 - FIRST_DAY) / DAY;
}

export const calculationStore = service(CalculationStore);
