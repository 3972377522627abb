import { ControlledValue, type CounterKey } from "./ControlledValue.ts";
import type { DeltaControl } from "./DeltaControl.ts";

/** A value that exists while its counter is positive. */
export class ExistenceCounter extends ControlledValue {
  counter = 0;

  get exists(): boolean {
    return this.counter > 0;
  }

  /** Makes the value exist, regardless of the current counter. */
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
