import { ControlledValue, type CounterKey } from "./ControlledValue.ts";
import type { DeltaControl } from "./DeltaControl.ts";

/** Counts what has made something and what has removed it, so that something removed differs from something never made. */
export class IncDecCounter extends ControlledValue {
  incCounter = 0;
  decCounter = 0;

  get exists(): boolean {
    return this.incCounter > this.decCounter;
  }

  /** Makes it exist, however often it was removed. */
  increment(): DeltaControl {
    return this.change("incCounter", this.#incrementDelta);
  }

  /** Removes it, however often it was made. */
  decrement(): DeltaControl {
    return this.change("decCounter", this.#decrementDelta);
  }

  /** Whether only events have removed it that can still be taken back. */
  get isRestorable(): boolean {
    const removals = this.inEffect("decCounter").reduce((sum, { delta }) => sum + delta, 0);
    return !this.exists && this.incCounter > this.decCounter - removals;
  }

  /** Takes back for good what has removed it. */
  restore(): void {
    for (const control of this.inEffect("decCounter")) control.discard();
  }

  get #incrementDelta(): number {
    return Math.max(1, this.decCounter - this.incCounter + 1);
  }

  get #decrementDelta(): number {
    return Math.max(1, this.incCounter - this.decCounter + 1);
  }

  override addDelta(key: CounterKey, delta: number): void {
    if (key === "incCounter") this.incCounter += delta;
    else this.decCounter += delta;
  }

  protected override copy(): this {
    const copy = new IncDecCounter();
    copy.incCounter = this.incCounter;
    copy.decCounter = this.decCounter;
    return copy as this;
  }
}
