import type { CounterKey } from "./ControlledValue.ts";
import type { DeltaControl, Reason } from "./DeltaControl.ts";
import { ExistenceCounter } from "./ExistenceCounter.ts";

/** Lets what undoes an event have its effect, unless a later one stands that has done the same work anew: that needs nothing back. */
export class UndoPermission extends ExistenceCounter implements Reason {
  readonly carriedOutBy = new Set<DeltaControl>();

  /** It counts the later events. */
  override get exists(): boolean {
    return this.counter <= 0;
  }

  withdraw(): DeltaControl {
    return this.increment();
  }

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    for (const control of this.carriedOutBy) control.update();
  }
}
