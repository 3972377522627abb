import type { HistoryCommand } from "@zorvy/document-editor/editing";
import type { KeptSelection } from "./replica/KeptPlaces.ts";

/** A completed undo step. */
export interface ClosedStep {
  /** The events that undo or redo reverts, in their order. */
  events: string[];
  /** The selection after undoing and after redoing the step. */
  readonly undo: KeptSelection;
  readonly redo: KeptSelection;
}

/** The events of each completed undo step. */
export class ClosedSteps {
  readonly #steps = new Map<HistoryCommand, ClosedStep>();

  get(step: HistoryCommand): ClosedStep | undefined {
    return this.#steps.get(step);
  }

  set(step: HistoryCommand, closed: ClosedStep): void {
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
