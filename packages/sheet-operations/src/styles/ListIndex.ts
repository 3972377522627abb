/** An array, or the shared strings. */
export interface IndexedItems<Item> {
  readonly length: number;
  at(index: number): Item | undefined;
}

/**
 * Finds the items of a list by their keys, through all the states that edits and undo give the list. States part at
 * their ends, so a long list is worked through once.
 */
export class ListIndex<Item> {
  readonly #places = new Map<string, number>();
  readonly #items: Item[] = [];

  constructor(private readonly keyOf: (item: Item) => string) {}

  /** An item with this key, if possible the first. */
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
    // The states have the same end, and differ before it.
    while (items.length > found) this.#forgetLast();
    return this.find(list, key);
  }

  #forgetLast(): void {
    const key = this.keyOf(this.#items.pop()!);
    if (this.#places.get(key) === this.#items.length) this.#places.delete(key);
  }
}
