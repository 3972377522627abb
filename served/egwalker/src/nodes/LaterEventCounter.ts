import type { CounterKey } from "../controls/ControlledValue.ts";
import { ExistenceCounter } from "../controls/ExistenceCounter.ts";
import type { TreeChange } from "./TreeChange.ts";

/** Counts the later events that keep a change in effect. The change can become permanent before they do. */
export class LaterEventCounter extends ExistenceCounter {
  constructor(private readonly kept: TreeChange) {
    super();
  }

  override addDelta(key: CounterKey, delta: number): void {
    const { exists } = this.kept;
    super.addDelta(key, delta);
    if (this.kept.exists !== exists) this.kept.log?.invalidate(this.kept);
  }
}
