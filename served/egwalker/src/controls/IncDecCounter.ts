import { ControlledValue, type CounterKey } from "./ControlledValue.ts";
import type { DeltaControl } from "./DeltaControl.ts";

/**
 * Counts what has made something and what has removed it, so that something removed differs from something never made.
 */
export class IncDecCounter extends ControlledValue {
  incCounter = 0;
  decCounter = 0;

  get exists(): boolean {
    return this.incCounter > this.decCounter;
  }

  /** Makes it exist, however often it was removed. */
  increment(): DeltaControl {
    return this.change("incCounter", Math.max(1, this.decCounter - this.incCounter + 1));
  }

  /** Removes it, however often it was made. */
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
