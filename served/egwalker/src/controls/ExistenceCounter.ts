import { ControlledValue, type CounterKey } from "./ControlledValue.ts";
import type { DeltaControl } from "./DeltaControl.ts";

/** Counts who wants something to exist. */
export class ExistenceCounter extends ControlledValue {
  counter = 0;

  get exists(): boolean {
    return this.counter > 0;
  }

  /** Makes it exist, however often it was taken away. */
  increment(): DeltaControl {
    return this.change("counter", Math.max(1, 1 - this.counter));
  }

  override addDelta(_key: CounterKey, delta: number): void {
    this.counter += delta;
  }

  protected override copy(): this {
    const copy = new ExistenceCounter();
    copy.counter = this.counter;
    return copy as this;
  }
}
