import type { HistoryCommand } from "@zorvy/document-editor/editing";
import type { TrackedSelection } from "./replica/PositionTracker.ts";

/** A completed undo step. */
export interface CompletedStep {
  /** The events that undo or redo reverts, in their order. */
  events: string[];
  /** The selection after undoing and after redoing the step. */
  readonly undo: TrackedSelection;
  readonly redo: TrackedSelection;
}

/** The events of each completed undo step. */
export class CompletedSteps {
  readonly #steps = new Map<HistoryCommand, CompletedStep>();

  get(step: HistoryCommand): CompletedStep | undefined {
    return this.#steps.get(step);
  }

  set(step: HistoryCommand, closed: CompletedStep): void {
    this.#steps.set(step, closed);
  }

  /** The events that undo or redo may still revert. */
  get events(): Set<string> {
    return new Set([...this.#steps.values()].flatMap(({ events }) => events));
  }

  /** Removes all steps except these. */
  keepOnly(steps: readonly HistoryCommand[]): void {
    const kept = new Set(steps);
    for (const [step, { undo, redo }] of this.#steps) {
      if (kept.has(step)) continue;
      for (const selection of [undo, redo]) selection.release();
      this.#steps.delete(step);
    }
  }

  clear(): void {
    this.#steps.clear();
  }
}
