import { ControlledValue, type CounterKey } from "./ControlledValue.ts";
import type { DeltaControl } from "./DeltaControl.ts";

/** Counts insertions and deletions separately, so that a deleted value differs from one that was never inserted. */
export class IncDecCounter extends ControlledValue {
  incCounter = 0;
  decCounter = 0;

  get exists(): boolean {
    return this.incCounter > this.decCounter;
  }

  /** Makes the value exist, however often it was deleted. */
  increment(): DeltaControl {
    return this.change("incCounter", Math.max(1, this.decCounter - this.incCounter + 1));
  }

  /** Deletes the value, however often it was inserted. */
  decrement(): DeltaControl {
    return this.change("decCounter", Math.max(1, this.incCounter - this.decCounter + 1));
  }

  override addDelta(key: CounterKey, delta: number): void {
    if (key !== "counter") this[key] += delta;
  }

  protected override copy(): this {
    const copy = new IncDecCounter();
    copy.takeCounters(this);
    return copy as this;
  }

  protected takeCounters({ incCounter, decCounter }: IncDecCounter): void {
    this.incCounter = incCounter;
    this.decCounter = decCounter;
  }
}
