import { DeltaControl } from "./DeltaControl.ts";

export type CounterKey = "counter" | "incCounter" | "decCounter";

const NONE: readonly never[] = [];

/** A value to which events add amounts, so that each event can be taken out again in any order. */
export abstract class ControlledValue {
  #controls: readonly DeltaControl[] = NONE;

  abstract get exists(): boolean;

  /** Returns a value of the same kind with the same counters. */
  protected abstract copy(): this;

  /** Adds `delta` to one of the counters. */
  abstract addDelta(key: CounterKey, delta: number): void;

  get stable(): boolean {
    return this.#controls.length === 0;
  }

  /** Whether the value exists, or an event in effect has changed it, even if another event has undone that. */
  get meanable(): boolean {
    return this.exists || this.#controls.some((control) => control.isAdvanced);
  }

  /** Reverts a change of a counter. */
  undo(undone: DeltaControl): DeltaControl {
    return this.change(undone.key, 0, undone);
  }

  /** Changes a counter, or reverts the change `undoes`, and returns the control for it. */
  change(key: CounterKey, delta: number, undoes?: DeltaControl): DeltaControl {
    const control = new DeltaControl(this, key, delta, undoes);
    this.#controls = [...this.#controls, control];
    control.advance();
    return control;
  }

  /** Permanently removes all changes that events have made to the value. */
  discard(): void {
    for (const control of [...this.#controls]) control.discard();
  }

  /** Returns a copy that is also controlled by all events that control this value. */
  clone(): this {
    const clone = this.copy();
    const copies = new Map<DeltaControl, DeltaControl>();
    clone.#controls = this.#controls.map((control) => control.cloneTo(clone, copies));
    return clone;
  }

  /** Must be called when a control of this value ends. `isChange` says whether its event was discarded. */
  clearControl(control: DeltaControl, _isChange: boolean): void {
    this.#controls = without(this.#controls, control);
  }
}

function without<Member>(members: readonly Member[], member: Member): readonly Member[] {
  const rest = members.filter((other) => other !== member);
  return rest.length ? rest : NONE;
}
