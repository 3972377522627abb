import { movesCells, SheetOp } from "@zorvy/instructions";
import { limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { hasData } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { CommittedChange } from "./CommandManager.ts";
import { cellsAfterSteps, onlyMovesCells } from "./cellsAfterChange.ts";

/** Every change that moves cells has to adjust all entries, so only the latest are kept. */
const LIMIT = 1000;

/**
 * The empty cells that were filled since the active cell last changed other than by Enter or Tab. Updated when cells
 * move.
 */
export class RecentEntries {
  #entries: readonly RangePath[] = [];
  protected isGoingOn = false;

  get latest(): readonly RangePath[] {
    return this.#entries;
  }

  /** Must be called when the selection changes. */
  onSelectionChange(): void {
    if (!this.isGoingOn) this.#entries = [];
  }

  /** Runs a move of the selection by Enter or Tab, which keeps the entries. */
  runKeepingEntries(work: () => void): void {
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
    const moving = change.steps.filter((step) => movesCells(step) || onlyMovesCells(step));
    if (moving.length)
      this.#entries = this.#entries.map((entry) => cellsAfterSteps(entry, moving)).filter((path) => path !== undefined);
    // Values that undo restores may be older.
    if (change.origin === "local") this.#entries = [...this.#entries, ...entriesIn(change)].slice(-LIMIT);
  }
}

/**
 * Returns the empty cells that the steps have filled. If they have moved rows or columns, a cell's address no longer
 * tells whether it was empty, so the result is an empty array.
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

export const recentEntries = service(RecentEntries);
