import { movesCells, SheetOp } from "@zorvy/instructions";
import { limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { hasData } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { CommittedChange } from "./CommandManager.ts";
import { cellsAfterSteps, rearranges } from "./cellsAfter.ts";

/** No more are known, since all are followed wherever cells are moved. */
const LIMIT = 1000;

/**
 * Knows what has been written into blank cells since the user came to where he is, other than by Enter and Tab, and
 * where that is now.
 */
export class NewEntries {
  #entries: readonly RangePath[] = [];
  protected isGoingOn = false;

  get latest(): readonly RangePath[] {
    return this.#entries;
  }

  /** Has to be told when the user goes elsewhere. */
  look(): void {
    if (!this.isGoingOn) this.#entries = [];
  }

  /** Runs what leads the user from one entry to the next. */
  goOn(work: () => void): void {
    this.isGoingOn = true;
    try {
      work();
    } finally {
      this.isGoingOn = false;
    }
  }

  clear(): void {
    this.#entries = [];
  }

  follow(change: CommittedChange): void {
    const moving = change.steps.filter((step) => movesCells(step) || rearranges(step));
    if (moving.length)
      this.#entries = this.#entries.map((entry) => cellsAfterSteps(entry, moving)).filter((path) => path !== undefined);
    // What undo brings back may be old.
    if (change.origin === "local") this.#entries = [...this.#entries, ...entriesIn(change)].slice(-LIMIT);
  }
}

/**
 * The blank cells that some steps of a change fill. Where they have moved lines, a cell's place no longer tells whether
 * it was blank.
 */
function entriesIn({ before, model, steps }: CommittedChange, some = steps): readonly RangePath[] {
  if (steps.some((step) => movesCells(step) || (step.t === SheetOp.UpdateCells && step.movedRows))) return [];
  return some.flatMap((step): RangePath[] => {
    if (step.t !== SheetOp.UpdateCells || step.sideEffect) return [];
    const [sheet, range] = [step.path[0], limitRangeToGrid(rangeOf(step.path))];
    const isFilled = ({ worksheet }: SpreadsheetModel) => hasData(worksheet[sheet]!.sheetData, range);
    return !isFilled(before) && isFilled(model) ? [[sheet, ...range]] : [];
  });
}

export const newEntries = service(NewEntries);
