import { ControlledValue, type CounterKey } from "./ControlledValue.ts";
import type { DeltaControl, Reason } from "./DeltaControl.ts";

const COUNTERS = [
  "incCounter",
  "decCounter",
  "acceptCounter",
  "rejectCounter",
  "withdrawCounter",
  "strikeCounter",
  "proposeCounter",
  "holdCounter",
] as const;

/** Counts what has made something and what has removed it, so that something removed differs from something never made. */
export class IncDecCounter extends ControlledValue {
  incCounter = 0;
  decCounter = 0;
  acceptCounter = 0;
  rejectCounter = 0;
  /** How many have undone that they made it, though they knew that it was accepted. */
  withdrawCounter = 0;
  /** How many propose to remove it who know it, as far as nobody has rejected that who knew of it. */
  strikeCounter = 0;
  /** How many events have made it a part of a proposal, though it was there already. */
  proposeCounter = 0;
  /** How many events need it for something that they have done to others like it. */
  holdCounter = 0;

  get exists(): boolean {
    const isRefused = this.rejectCounter + this.withdrawCounter > 0;
    return this.incCounter > this.decCounter && (!isRefused || this.isAgreed);
  }

  protected override get isAgreed(): boolean {
    return this.acceptCounter > 0;
  }

  /** Makes it exist, however often it was removed. */
  increment(): DeltaControl {
    return this.change("incCounter", this.#incrementDelta);
  }

  /** Removes it, however often it was made. */
  decrement(reasons?: readonly Reason[]): DeltaControl {
    return this.change("decCounter", this.#decrementDelta, undefined, reasons);
  }

  /** Removes it, unless somebody who doesn't know of that accepts it. What was there before somebody proposed it is back once he has undone that. */
  reject(): DeltaControl {
    const proposals = this.inEffect("proposeCounter").flatMap(({ reasons }) => reasons);
    return this.acceptCounter > 0 ? this.decrement(proposals) : this.change("rejectCounter", 1, undefined, proposals);
  }

  /** Removes it as others propose. It is there again once one of them has undone that who didn't know, as the others only propose it. */
  settle(): DeltaControl {
    const proposals = this.inEffect("strikeCounter").flatMap(({ reasons }) => reasons);
    const agreements = proposals.map((proposal) => proposal.agreement ?? proposal);
    return this.decrement(agreements);
  }

  accept(): DeltaControl {
    return this.change("acceptCounter", 1);
  }

  /** Notes that somebody proposes to remove it. */
  strike(proposal: Reason): DeltaControl {
    return this.change("strikeCounter", 1, undefined, [proposal]);
  }

  /** Takes back all such proposals. */
  unstrike(): DeltaControl[] {
    return this.inEffect("strikeCounter").map((control) => control.undo()!);
  }

  propose(proposal: Reason): DeltaControl {
    return this.change("proposeCounter", 1, undefined, [proposal]);
  }

  /** Changes nothing, but that an event needs it, or only names it. */
  hold(isNeeded = true): DeltaControl {
    return this.change("holdCounter", isNeeded ? 1 : 0);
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
    if (!this.stable || !this.exists) return;
    this.acceptCounter = this.rejectCounter = this.withdrawCounter = this.holdCounter = 0;
  }

  protected override copy(): this {
    const copy = new IncDecCounter();
    copy.takeCounters(this);
    return copy as this;
  }

  protected takeCounters(other: IncDecCounter): void {
    for (const key of COUNTERS) this[key] = other[key];
  }
}
