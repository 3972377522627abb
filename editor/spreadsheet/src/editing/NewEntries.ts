import { movesCells, type Reason, SheetOp } from "@zorvy/instructions";
import { type CellPath, containsCell, intersectRanges, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { hasData } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { CommittedChange, UnseenEntry } from "./CommandManager.ts";
import { cellsAfterSteps, rearranges, stepsOf } from "./cellsAfter.ts";

interface NewEntry {
  readonly path: RangePath;
  /** When it has come. */
  readonly time: number;
  /** The id of the edit, if it comes from another user. */
  readonly by: string | undefined;
}

/** No more are known, since all are followed wherever cells are moved. */
const LIMIT = 1000;

/** Whoever makes for a cell hasn't seen yet what has come there in so short a time. */
const GLANCE_MS = 1000;

/** Knows what has been written into blank cells since the user came to where he is, other than by Enter and Tab, and where that is now. */
export class NewEntries {
  #entries: readonly NewEntry[] = [];
  #isGoingOn = false;
  /** How many cells the user has begun to edit since then. */
  #begun = 0;

  /** Whether the user is writing into a cell, or has come to where he is by Enter and Tab from one into which he has written. */
  get isEntering(): boolean {
    return this.#begun > 0;
  }

  /** Where others have filled cells since then, and the user himself. */
  get latest(): readonly RangePath[] {
    return this.#entries.map(({ path }) => path);
  }

  /** Has to be told when the user begins to edit a cell. */
  begin(): void {
    this.#begun++;
  }

  /** Has to be told when he leaves that cell as it was. */
  giveUp(): void {
    this.#begun = Math.max(this.#begun - 1, 0);
  }

  /** Has to be told when the user goes elsewhere. */
  look(): void {
    if (this.#isGoingOn) return;
    this.#begun = 0;
    if (!this.#entries.length) return;
    const since = performance.now() - GLANCE_MS;
    this.#entries = this.#entries.filter(({ by, time }) => by !== undefined && time > since);
  }

  /** Runs what leads the user from one entry to the next. */
  goOn(work: () => void): void {
    this.#isGoingOn = true;
    try {
      work();
    } finally {
      this.#isGoingOn = false;
    }
  }

  clear(): void {
    this.#entries = [];
  }

  /** The id of the edit in which another user has filled a cell since then. */
  writerOf([sheet, row, col]: CellPath): string | undefined {
    return this.#entries.findLast(
      ({ path, by }) => by !== undefined && path[0] === sheet && containsCell(rangeOf(path), row, col),
    )?.by;
  }

  /** What others have written into some cells since then. */
  writtenIn([sheet, ...range]: RangePath, { worksheet }: SpreadsheetModel): readonly UnseenEntry[] {
    const written = new Map<string, UnseenEntry>();
    for (const { path, by } of this.#entries) {
      const common = by && path[0] === sheet && intersectRanges(limitRangeToGrid(range), rangeOf(path));
      if (!common) continue;
      worksheet[sheet]!.sheetData.walk(common, (row, col) => {
        written.set(`${row},${col}`, { by, cell: [sheet, row, col] });
      });
    }
    return [...written.values()];
  }

  follow(change: CommittedChange): void {
    const { origin, before, model, reasons } = change;
    const steps = stepsOf(change);
    const moving = steps.filter((step) => movesCells(step) || rearranges(step));
    if (moving.length)
      this.#entries = this.#entries.flatMap((entry) => {
        const path = cellsAfterSteps(entry.path, moving);
        return path ? { ...entry, path } : [];
      });
    // Where lines have moved, a cell's place no longer tells whether it was blank. What undo brings back may be old.
    const hasMovedLines = steps.some((step) => movesCells(step) || (step.t === SheetOp.UpdateCells && step.movedRows));
    if (hasMovedLines || origin === "undo" || origin === "redo") return;
    const edits: readonly Pick<Reason, "bundle" | "mark">[] = origin === "remote" ? reasons : [{ bundle: steps }];
    const added = edits.flatMap(({ bundle, mark }) => {
      if (mark?.takesBack) return [];
      const by = origin === "remote" ? (mark?.id ?? "") : undefined;
      return bundle.flatMap((step): NewEntry | [] => {
        if (step.t !== SheetOp.UpdateCells || step.sideEffect) return [];
        const [sheet, range] = [step.path[0], limitRangeToGrid(rangeOf(step.path))];
        const isFilled = ({ worksheet }: SpreadsheetModel) => hasData(worksheet[sheet]!.sheetData, range);
        return !isFilled(before) && isFilled(model) ? { path: [sheet, ...range], time: performance.now(), by } : [];
      });
    });
    if (added.length) this.#entries = [...this.#entries, ...added].slice(-LIMIT);
  }
}

export const newEntries = service(NewEntries);
