import { createAtom, type IAtom } from "mobx";
import { isTracking } from "./tracking.ts";

/**
 * The signal of a container that stores its own data: reads report it as observed, writes as changed. Nearly free until
 * a read is tracked.
 */
export class LazyAtom {
  #atom: IAtom | undefined;

  constructor(readonly name: string) {}

  reportObserved(): void {
    if (isTracking()) (this.#atom ??= createAtom(this.name)).reportObserved();
  }

  reportChanged(): void {
    this.#atom?.reportChanged();
  }
}
