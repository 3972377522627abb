import type { HistoryPoint } from "@zorvy/signals";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import type { SheetSelection } from "../grid/fileView.ts";

/** What is selected on a sheet. */
export interface Selected {
  readonly sheetId: number;
  readonly selection: SheetSelection;
}

/** What was selected before each step of undo, and behind it. */
export class StepSelections {
  readonly #bySteps = new WeakMap<HistoryPoint, { readonly before: Selected; after: Selected }>();
  #last: HistoryPoint | undefined;

  /** Comes after each change with what is selected now. Returns what undo and redo have to select. */
  follow({ origin }: CommittedChange, selected: Selected): Selected | undefined {
    const [former, last] = [this.#last, commandManager.currentPoint];
    this.#last = last;
    if (origin === "undo") return former && this.#bySteps.get(former)?.before;
    if (origin === "redo") return this.#bySteps.get(last)?.after;
    // What only completes a step is none of its own.
    if (origin === "local" && last !== former) this.#bySteps.set(last, { before: selected, after: selected });
    return undefined;
  }

  /** The last step has selected what it has made, which isn't what was selected before. */
  noteResult(selected: Selected): void {
    const step = this.#last && this.#bySteps.get(this.#last);
    if (step) step.after = selected;
  }
}
