import type { Control } from "./Control.ts";
import type { ControlledValue, CounterKey } from "./ControlledValue.ts";

enum State {
  Advanced,
  Retreated,
  Released,
  Discarded,
}

/** Adds an amount to one counter of a value while it is in effect. Created by the values themselves. */
export class DeltaControl implements Control {
  #state = State.Retreated;
  #set: Set<Control> | undefined;
  /**
   * The number of controls that revert this one. Several users may undo the same event concurrently, which has the
   * effect of one undo.
   */
  #undone = 0;
  #isInEffect = false;

  constructor(
    readonly target: ControlledValue,
    readonly key: CounterKey,
    private readonly delta: number,
    /** The control that this one reverts instead of adding an amount. */
    private readonly undoes?: DeltaControl,
  ) {}

  get isAdvanced(): boolean {
    return this.#state === State.Advanced;
  }

  retreat(): void {
    if (this.isAdvanced) this.#become(State.Retreated);
  }

  advance(): void {
    if (this.#state === State.Retreated) this.#become(State.Advanced);
  }

  discard(): void {
    if (!this.isAdvanced) return;
    this.#become(State.Discarded);
    this.#end(true);
  }

  release(): void {
    if (!this.isAdvanced) return;
    this.#become(State.Released);
    this.#end(false);
  }

  undo(): DeltaControl | undefined {
    return this.isAdvanced ? this.target.undo(this) : undefined;
  }

  collectToSet(set: Set<Control>): void {
    this.#set = set;
    set.add(this);
  }

  /**
   * Returns a control with the same effect on a copy of the value, for the same event. `copies` has the controls that
   * were already cloned.
   */
  cloneTo(target: ControlledValue, copies: Map<DeltaControl, DeltaControl>): DeltaControl {
    const known = copies.get(this);
    if (known) return known;
    const clone = new DeltaControl(target, this.key, this.delta, this.undoes?.cloneTo(target, copies));
    copies.set(this, clone);
    clone.#state = this.#state;
    clone.#undone = this.#undone;
    clone.#isInEffect = this.#isInEffect;
    if (this.#set) clone.collectToSet(this.#set);
    return clone;
  }

  #become(state: State, undone = this.#undone): void {
    this.#state = state;
    this.#undone = undone;
    const isInEffect = (this.isAdvanced || state === State.Released) && !undone;
    if (isInEffect === this.#isInEffect) return;
    this.#isInEffect = isInEffect;
    const sign = isInEffect ? 1 : -1;
    if (this.undoes) this.undoes.#become(this.undoes.#state, this.undoes.#undone + sign);
    else this.target.addDelta(this.key, sign * this.delta);
  }

  #end(isChange: boolean): void {
    this.#set?.delete(this);
    this.#set = undefined;
    this.target.clearControl(this, isChange);
  }
}
