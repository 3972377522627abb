/*
 * Collects the steps of large changes and fits the row heights once the calculation has settled.
 * Each committed change passes through `#follow`, which starts, extends or drops the pending cause
 * and sees to it that one loop runs. The loop waits for the calculation, fits in slices and starts
 * over if the cause was replaced meanwhile. The heights are then appended to the undo step of the
 * previous command.
 */
import { runInSlices } from "@zorvy/editor-shared";
import { keepDrawingSizes } from "@zorvy/grid";
import type { EditInstruction } from "@zorvy/instructions";
import { limitRangeToGrid, rangeOf } from "@zorvy/ranges";
import { findCellsToFit, findResizedSheets, fitRowHeightsDeferred, InstructionContext } from "@zorvy/sheet-operations";
import { Initable, service } from "@zorvy/signals";
import { runUntilStale } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { calculationStore } from "./CalculationStore.ts";

/** Changes of fewer rows fit the heights themselves. */
const MANY_ROWS = 400;

/**
 * The model before the first change, with the steps of all changes since. It is replaced, not
 * mutated, so a different identity means that a running fitting is stale.
 */
interface Cause {
  readonly before: SpreadsheetModel;
  readonly steps: readonly EditInstruction[];
}

/**
 * Fits row heights after changes that were too large to do so themselves. This happens in the background after the
 * calculation, and belongs to the same undo step.
 */
export class RowHeightFitting extends Initable {
  #cause: Cause | undefined;
  #running: Promise<void> | undefined;
  #isWriting = false;

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterLoad", () => (this.#cause = undefined));
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
  }

  /** Resolves when all rows have their heights. Awaited before the workbook is saved. */
  async finish(): Promise<void> {
    // Another change may have started a new run by the time the awaited one ends, hence the loop.
    while (this.#running) await this.#running;
  }

  #follow({ origin, before, steps }: CommittedChange): void {
    // The fitting's own command also arrives here and must not become a cause itself.
    if (this.#isWriting) return;
    // Undo and redo restore the previous heights.
    const isResult = origin === "calculation";
    // Calculated results extend a cause, since they can alter the needed heights, but don't begin
    // one.
    if (origin !== "local" && !isResult) this.#cause = undefined;
    else if (this.#cause) this.#cause = { before: this.#cause.before, steps: [...this.#cause.steps, ...steps] };
    else if (!isResult && changesManyRows(steps)) this.#cause = { before, steps };
    if (this.#cause) this.#running ??= this.#run().finally(() => (this.#running = undefined));
  }

  async #run(): Promise<void> {
    while (this.#cause && !this.destroyed) {
      await calculationStore.finish();
      // Read after the wait, because results that came in have extended the cause, and an undo may
      // have removed it.
      const cause = this.#cause;
      if (!cause) return;
      const isStale = () => this.#cause !== cause || this.destroyed;
      const context = new InstructionContext(commandManager.model, sheetContext);
      await runInSlices(runUntilStale(fitRowHeightsDeferred(context, cause), isStale));
      // Discards the unfinished context; the next round fits for the newer cause, or the loop ends
      // if there is none.
      if (isStale()) continue;
      this.#cause = undefined;
      for (const sheet of findResizedSheets(context.steps)) keepDrawingSizes(context, sheet);
      const fitted = context.finish();
      if (!fitted || !commandManager.canAppend) return;
      this.#isWriting = true;
      commandManager.processCommand(fitted.cmd, { actionName: "FitRows", appendUndoToPreviousCommand: true });
      this.#isWriting = false;
    }
  }
}

export const rowHeightFitting = service(RowHeightFitting);

/**
 * Adds up the rows area by area and stops once the sum passes the limit: 400 rows are not many,
 * 401 are. Areas side by side count separately, so two of 250 rows give 500.
 */
function changesManyRows(steps: readonly EditInstruction[]): boolean {
  let count = 0;
  return findCellsToFit(steps).some((area) => {
    const [top, , bottom] = limitRangeToGrid(rangeOf(area));
    return (count += bottom - top + 1) > MANY_ROWS;
  });
}
