import { VError } from "@zorvy/utils";
import type { Control } from "./Control.ts";
import type { ControlledValue, CounterKey } from "./ControlledValue.ts";

enum State {
  Advanced,
  Retreated,
  Ended,
}

/** An amount that one counter of a value has more while the control is in effect. Values make their controls themselves. */
export class DeltaControl implements Control {
  #state = State.Advanced;
  #set: Set<Control> | undefined;

  constructor(
    private readonly target: ControlledValue,
    readonly key: CounterKey,
    readonly delta: number,
  ) {}

  get isAdvanced(): boolean {
    return this.#state === State.Advanced;
  }

  retreat(): void {
    if (!this.isAdvanced) return;
    this.#state = State.Retreated;
    this.target.addDelta(this.key, -this.delta);
  }

  advance(): void {
    if (this.#state !== State.Retreated) return;
    this.#state = State.Advanced;
    this.target.addDelta(this.key, this.delta);
  }

  discard(): void {
    if (!this.isAdvanced) return;
    this.target.addDelta(this.key, -this.delta);
    this.#end(true);
  }

  release(): void {
    if (this.isAdvanced) this.#end(false);
  }

  undo(): DeltaControl | undefined {
    if (this.#state === State.Retreated) throw new VError("What is undone isn't in effect");
    return this.#state === State.Ended ? undefined : this.target.change(this.key, -this.delta);
  }

  collectToSet(set: Set<Control>): void {
    this.#set = set;
    set.add(this);
  }

  /** A control that does the same to a copy of the value, for the same event. */
  cloneTo(target: ControlledValue): DeltaControl {
    const clone = new DeltaControl(target, this.key, this.delta);
    clone.#state = this.#state;
    if (this.#set) clone.collectToSet(this.#set);
    return clone;
  }

  #end(isChange: boolean): void {
    this.#state = State.Ended;
    this.#set?.delete(this);
    this.#set = undefined;
    this.target.clearControl(this, isChange);
  }
}
