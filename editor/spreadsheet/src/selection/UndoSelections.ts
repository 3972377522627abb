import type { HistoryPoint } from "@zorvy/signals";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import type { SheetSelection } from "../grid/fileView.ts";

/** The selection of a sheet. */
export interface SelectionOnSheet {
  readonly sheetId: number;
  readonly selection: SheetSelection;
}

/** The selections before and after each undo step. */
export class UndoSelections {
  readonly #bySteps = new WeakMap<HistoryPoint, { readonly before: SelectionOnSheet; after: SelectionOnSheet }>();
  #last: HistoryPoint | undefined;

  /**
   * Must be called after each change with the current selection. Returns the selection to restore after undo or redo.
   */
  follow({ origin }: CommittedChange, selected: SelectionOnSheet): SelectionOnSheet | undefined {
    const [former, last] = [this.#last, commandManager.currentPoint];
    this.#last = last;
    if (origin === "undo") return former && this.#bySteps.get(former)?.before;
    if (origin === "redo") return this.#bySteps.get(last)?.after;
    // A change that was merged into the last step has no entry of its own.
    if (origin === "local" && last !== former) this.#bySteps.set(last, { before: selected, after: selected });
    return undefined;
  }

  /** Replaces the selection after the last step, for steps that select their result. */
  setResult(selected: SelectionOnSheet): void {
    const step = this.#last && this.#bySteps.get(this.#last);
    if (step) step.after = selected;
  }
}
