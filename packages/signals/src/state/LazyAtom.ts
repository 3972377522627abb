import { createAtom, type IAtom } from "mobx";
import { isTracking } from "./tracking.ts";

/**
 * The signal of a container that keeps its own data: reads report it observed, writes report it changed. It costs next
 * to nothing until a read is tracked.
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
