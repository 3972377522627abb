import { DeltaControl } from "./DeltaControl.ts";

export type CounterKey = "counter" | "incCounter" | "decCounter";

const NONE: readonly never[] = [];

/** A value that events change by amounts, so that each of them can be taken out again, in any order. */
export abstract class ControlledValue {
  #controls: readonly DeltaControl[] = NONE;

  abstract get exists(): boolean;

  /** A value of the same kind with the same counters. */
  protected abstract copy(): this;

  /** Adds to one of the counters that this kind of value has. */
  abstract addDelta(key: CounterKey, delta: number): void;

  get stable(): boolean {
    return this.#controls.length === 0;
  }

  /** Whether it exists, or an event in effect has touched it, even if another one has undone that. */
  get meanable(): boolean {
    return this.exists || this.#controls.some((control) => control.isAdvanced);
  }

  /** Takes a change of a counter out of effect. */
  undo(undone: DeltaControl): DeltaControl {
    return this.change(undone.key, 0, undone);
  }

  /** Changes a counter, or undoes such a change, and returns the control of that. */
  change(key: CounterKey, delta: number, undoes?: DeltaControl): DeltaControl {
    const control = new DeltaControl(this, key, delta, undoes);
    this.#controls = [...this.#controls, control];
    control.advance();
    return control;
  }

  /** Takes back for good all that events have done to it. */
  discard(): void {
    for (const control of [...this.#controls]) control.discard();
  }

  /** A value that all events of this one go on changing in the same way. */
  clone(): this {
    const clone = this.copy();
    const copies = new Map<DeltaControl, DeltaControl>();
    clone.#controls = this.#controls.map((control) => control.cloneTo(clone, copies));
    return clone;
  }

  /** A control of this value has ended, with a change if its event was discarded. */
  clearControl(control: DeltaControl, _isChange: boolean): void {
    this.#controls = without(this.#controls, control);
  }
}

function without<Member>(members: readonly Member[], member: Member): readonly Member[] {
  const rest = members.filter((other) => other !== member);
  return rest.length ? rest : NONE;
}
