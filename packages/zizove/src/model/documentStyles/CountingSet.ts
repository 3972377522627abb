/** A set whose members stay until they were deleted as often as they were added. */
export class CountingSet<Key> {
  readonly #counts = new Map<Key, number>();

  add(key: Key): this {
    this.#counts.set(key, this.get(key) + 1);
    return this;
  }

  delete(key: Key): void {
    const left = this.get(key) - 1;
    if (left > 0) this.#counts.set(key, left);
    else this.#counts.delete(key);
  }

  has(key: Key): boolean {
    return this.#counts.has(key);
  }

  get(key: Key): number {
    return this.#counts.get(key) ?? 0;
  }

  keys(): IterableIterator<Key> {
    return this.#counts.keys();
  }
}
