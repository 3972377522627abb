import { type HistoryCommand, isTreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { compareStructural } from "@zorvy/signals";
import { groupBy } from "@zorvy/utils";
import type { KeptSelection } from "./replica/KeptPlaces.ts";

/** A step of undo that is complete. */
export interface ClosedStep {
  /** The events that undo or redo takes back, in their order. */
  events: string[];
  /** What is selected when it is undone, and when it is done again. */
  readonly undo: KeptSelection;
  readonly redo: KeptSelection;
  /** The step that it takes back, to put elsewhere what that has deleted. */
  readonly takesBack?: HistoryCommand;
  /** Whether the user has undone it in vain, as others had settled it. It is still in effect. */
  isPassed?: boolean;
  /** Whether it has changed nothing, as one that takes away a format which isn't there. */
  readonly isIdle: boolean;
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

  findStepOf(event: string): HistoryCommand | undefined {
    return [...this.#steps].find(([, { events }]) => events.includes(event))?.[0];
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

/** Whether a step does the same as what undoes it. */
export function isIdle({ command, rollback }: HistoryCommand): boolean {
  const undoing = groupBy(rollback.bundle, ([, id]) => id);
  return command.bundle.every((change) => {
    if (!isTreeInstruction(change) || change[0] === TreeOp.Empty) return true;
    return undoing.get(change[1])?.some((other) => compareStructural(change, other));
  });
}
