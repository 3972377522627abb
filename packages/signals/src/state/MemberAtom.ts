import { createAtom, type IAtom } from "mobx";
import { LazyMember, reactivityOf } from "./LazyMember.ts";
import { isTracking } from "./tracking.ts";

/**
 * The signals of one member for all objects of its class. An object gets its atom when the member is first observed.
 */
export class MemberAtom {
  readonly #atoms: LazyMember<IAtom>;

  constructor(name: PropertyKey) {
    const label = String(name);
    this.#atoms = new LazyMember(() => createAtom(label));
  }

  reportObserved(instance: object): void {
    if (isTracking() && reactivityOf(instance).reactive) this.#atoms.of(instance).reportObserved();
  }

  reportChanged(instance: object): void {
    this.#atoms.existing(instance)?.reportChanged();
  }
}
