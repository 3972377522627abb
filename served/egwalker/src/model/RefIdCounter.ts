/** Counts the shared nodes of a snapshot: 0, 1, 2 … */
export class RefIdCounter {
  #next = 0;

  next(): number {
    return this.#next++;
  }
}
