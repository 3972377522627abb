/** Counts what a snapshot refers to: 0, 1, 2 … */
export class RefIdCounter {
  #next = 0;

  next(): number {
    return this.#next++;
  }
}
