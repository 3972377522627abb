import { movesCells, SheetOp } from "@zorvy/instructions";
import { type CellPath, containsCell, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import type { Reason } from "@zorvy/shared-workbook";
import {
  type CommittedChange,
  cellsAfterSteps,
  entriesIn,
  formulaBarStore,
  NewEntries,
  rearranges,
  selectionStore,
  sheetsStore,
} from "@zorvy/spreadsheet-editor/shared";
import type { SharedChange } from "../SharedCommandManager.ts";

interface OthersEntry {
  readonly path: RangePath;
  /** When it has come. */
  readonly time: number;
  /** The id of the edit. */
  readonly by: string;
}

/** A cell that another user has written, and the id of the edit in which he did. */
export interface UnseenEntry {
  readonly by: string;
  readonly cell: CellPath;
}

const LIMIT = 1000;

/** What the user does where he has just come to, without looking. */
const ENTERING = ["InputUpdate", "paste"];

/** Whoever makes for a cell hasn't seen yet what has come there in so short a time. */
const GLANCE_MS = 1000;

/** Also knows where others have filled blank cells since the user came to where he is. */
export class SharedNewEntries extends NewEntries {
  #others: readonly OthersEntry[] = [];

  override get latest(): readonly RangePath[] {
    return [...super.latest, ...this.#others.map(({ path }) => path)];
  }

  override look(): void {
    super.look();
    if (this.isGoingOn || !this.#others.length) return;
    const since = performance.now() - GLANCE_MS;
    const forget = () => (this.#others = this.#others.filter(({ time }) => time > since));
    // Whoever leaves a cell has yet to write what he has typed there.
    if (formulaBarStore.isEditing) queueMicrotask(forget);
    else forget();
  }

  /** Whoever writes one row after another doesn't look where that is, so it comes below those that others have written there meanwhile. */
  override goOn(work: () => void): void {
    super.goOn(() => {
      const [former] = selectionStore.current.activeCell;
      work();
      const [next, column] = selectionStore.current.activeCell;
      let row = next;
      while (row > former && this.#isOthers([sheetsStore.activeSheetIndex, row, column])) row++;
      if (row > next) selectionStore.selectCell([row, column]);
    });
  }

  override clear(): void {
    super.clear();
    this.#others = [];
  }

  /** Which of others' entries the user has written over without having seen them. */
  unseenIn({ steps, before, actionName = "" }: CommittedChange): readonly UnseenEntry[] {
    if (!this.#others.length || !ENTERING.includes(actionName) || steps.some(movesCells)) return [];
    const written = new Map<string, UnseenEntry>();
    for (const step of steps) {
      if (step.t !== SheetOp.UpdateCells || step.sideEffect) continue;
      const [sheet, range] = [step.path[0], limitRangeToGrid(rangeOf(step.path))];
      for (const { path, by } of this.#others) {
        if (path[0] !== sheet) continue;
        before.worksheet[sheet]!.sheetData.walk(rangeOf(path), (row, col) => {
          if (containsCell(range, row, col)) written.set(`${row},${col}`, { by, cell: [sheet, row, col] });
        });
      }
    }
    return [...written.values()];
  }

  override follow(change: CommittedChange): void {
    super.follow(change);
    const moving = change.steps.filter((step) => movesCells(step) || rearranges(step));
    if (moving.length)
      this.#others = this.#others.flatMap((entry) => {
        const path = cellsAfterSteps(entry.path, moving);
        return path ? { ...entry, path } : [];
      });
    if (change.origin !== "remote") return;
    const added = (change as SharedChange).reasons.flatMap(({ bundle, mark }: Reason) =>
      // What they bring back by undo has been there before.
      mark?.takesBack
        ? []
        : entriesIn(change, bundle).map((path) => ({ path, time: performance.now(), by: mark?.id ?? "" })),
    );
    if (added.length) this.#others = [...this.#others, ...added].slice(-LIMIT);
  }

  #isOthers([sheet, row, column]: CellPath): boolean {
    return this.#others.some(({ path }) => path[0] === sheet && containsCell(rangeOf(path), row, column));
  }
}
