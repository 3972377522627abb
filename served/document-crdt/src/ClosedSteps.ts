import type { HistoryCommand } from "@zorvy/document-editor/editing";
import type { KeptSelection } from "./replica/KeptPlaces.ts";

/** A step of undo that is complete. */
export interface ClosedStep {
  /** The events that undo or redo takes back, in their order. */
  events: string[];
  /** What is selected when it is undone, and when it is done again. */
  readonly undo: KeptSelection;
  readonly redo: KeptSelection;
}

/** Which events the steps of undo are, once these are complete. */
export class ClosedSteps {
  readonly #steps = new Map<HistoryCommand, ClosedStep>();

  get(step: HistoryCommand): ClosedStep | undefined {
    return this.#steps.get(step);
  }

  set(step: HistoryCommand, closed: ClosedStep): void {
    this.#steps.set(step, closed);
  }

  /** The events that undo or redo may still take back. */
  get events(): Set<string> {
    return new Set([...this.#steps.values()].flatMap(({ events }) => events));
  }

  /** Lets go of all steps but these. */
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
