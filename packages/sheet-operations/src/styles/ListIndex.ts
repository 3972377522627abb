/** An array, or the shared strings. */
export interface IndexedItems<Item> {
  readonly length: number;
  at(index: number): Item | undefined;
}

/**
 * Finds items of a list by key, in all states that edits and undo produce. States usually differ only at their end, so
 * that a long list is indexed once.
 */
export class ListIndex<Item> {
  readonly #places = new Map<string, number>();
  readonly #items: Item[] = [];

  constructor(private readonly keyOf: (item: Item) => string) {}

  /** Returns the index of an item with this key, usually the first one. */
  find(list: IndexedItems<Item>, key: string): number | undefined {
    const items = this.#items;
    while (items.length && items.at(-1) !== list.at(items.length - 1)) this.#forgetLast();
    for (let at = items.length; at < list.length; at++) {
      const item = list.at(at)!;
      const itemKey = this.keyOf(item);
      if (!this.#places.has(itemKey)) this.#places.set(itemKey, at);
      items.push(item);
    }
    const found = this.#places.get(key);
    if (found === undefined || list.at(found) === items[found]) return found;
    // The states differ before their end, although the end is the same.
    while (items.length > found) this.#forgetLast();
    return this.find(list, key);
  }

  #forgetLast(): void {
    const key = this.keyOf(this.#items.pop()!);
    if (this.#places.get(key) === this.#items.length) this.#places.delete(key);
  }
}
