import { ControlledValue, type CounterKey } from "./ControlledValue.ts";
import type { DeltaControl } from "./DeltaControl.ts";

/** Counts what has made something and what has removed it, so that something removed differs from something never made. */
export class IncDecCounter extends ControlledValue {
  incCounter = 0;
  decCounter = 0;
  acceptCounter = 0;
  rejectCounter = 0;
  /** How many propose to remove it, and knew it when they did. */
  strikeCounter = 0;
  /** How many propose to remove it and haven't undone that, whatever others make of it. */
  proposeCounter = 0;
  /** How many have carried out such a proposal. That holds for as long as somebody proposes it. */
  settleCounter = 0;
  /** How many events need it for something that they have done to others like it. */
  holdCounter = 0;

  get exists(): boolean {
    const isKept = !this.rejectCounter || this.acceptCounter > 0;
    return this.incCounter > this.decCounter && isKept && !(this.settleCounter > 0 && this.proposeCounter > 0);
  }

  /** Makes it exist, however often it was removed. */
  increment(): DeltaControl {
    return this.change("incCounter", this.#incrementDelta);
  }

  /** Removes it, however often it was made. */
  decrement(): DeltaControl {
    return this.change("decCounter", this.#decrementDelta);
  }

  /** Removes it, unless somebody who doesn't know of that accepts it. */
  reject(): DeltaControl {
    return this.acceptCounter > 0 ? this.decrement() : this.change("rejectCounter", 1);
  }

  /** Removes it as others propose. It is there again once they have undone that. */
  settle(): DeltaControl {
    return this.proposeCounter > 0 ? this.change("settleCounter", 1) : this.decrement();
  }

  accept(): DeltaControl {
    return this.change("acceptCounter", 1);
  }

  /** Notes that somebody proposes to remove it, or takes all such proposals back. */
  strike(isStruck: boolean): DeltaControl {
    return this.change("strikeCounter", isStruck ? Math.max(1, 1 - this.strikeCounter) : -this.strikeCounter);
  }

  /** Notes that somebody proposes to remove it. What others have made of an earlier proposal says nothing of this one. */
  propose(): DeltaControl[] {
    const isSettled = this.settleCounter > 0;
    const settled = isSettled ? [this.change("settleCounter", -this.settleCounter)] : [];
    return [...settled, this.change("proposeCounter", 1)];
  }

  /** Changes nothing, but that an event needs it. */
  hold(): DeltaControl {
    return this.change("holdCounter", 1);
  }

  get #incrementDelta(): number {
    return Math.max(1, this.decCounter - this.incCounter + 1);
  }

  get #decrementDelta(): number {
    return Math.max(1, this.incCounter - this.decCounter + 1);
  }

  override addDelta(key: CounterKey, delta: number): void {
    if (key !== "counter") this[key] += delta;
  }

  override clearControl(control: DeltaControl, isChange: boolean): void {
    super.clearControl(control, isChange);
    // Whoever rejects it from here on knows that it was accepted.
    if (this.stable && this.exists) this.acceptCounter = this.rejectCounter = this.settleCounter = this.holdCounter = 0;
  }

  protected override copy(): this {
    const copy = new IncDecCounter();
    copy.takeCounters(this);
    return copy as this;
  }

  protected takeCounters(other: IncDecCounter): void {
    const { incCounter, decCounter, acceptCounter, rejectCounter, strikeCounter } = other;
    const { proposeCounter, settleCounter, holdCounter } = other;
    Object.assign(this, { incCounter, decCounter, acceptCounter, rejectCounter, strikeCounter });
    Object.assign(this, { proposeCounter, settleCounter, holdCounter });
  }
}
