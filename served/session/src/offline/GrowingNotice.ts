import { toastStore } from "@zorvy/design-system/core";

/** A notice of which there is one at a time: what else it has to tell joins what it says for as long as it is shown. */
export abstract class GrowingNotice {
  abstract readonly id: string;
  #told: readonly string[] = [];

  /** Returns all that it has to say now. */
  add(told: readonly string[]): readonly string[] {
    this.#told = toastStore.has(this.id) ? [...new Set([...this.#told, ...told])] : told;
    return this.#told;
  }
}
