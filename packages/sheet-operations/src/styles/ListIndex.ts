/**
 * Finds the items of a list by their keys, through all the states that edits and undo give the list. It looks for keys only
 * behind the point where a state parts from the one before, so a long list is worked through once.
 */
export class ListIndex<Item> {
  readonly #places = new Map<string, number>();
  readonly #items: Item[] = [];
  #list: readonly Item[] = [];

  constructor(private readonly keyOf: (item: Item) => string) {}

  /** The first item with this key. */
  find(list: readonly Item[], key: string): number | undefined {
    // A draft changes its own list in place. That it has only grown shows at the last known item, and at the one found.
    const last = this.#items.length - 1;
    if (list !== this.#list || list[last] !== this.#items[last]) this.#forgetDifferences(list);
    const found = this.#lookUp(list, key);
    if (found === undefined || list[found] === this.#items[found]) return found;
    this.#forgetDifferences(list);
    return this.#lookUp(list, key);
  }

  #lookUp(list: readonly Item[], key: string): number | undefined {
    for (let at = this.#items.length; at < list.length; at++) {
      const itemKey = this.keyOf(list[at]!);
      if (!this.#places.has(itemKey)) this.#places.set(itemKey, at);
      this.#items.push(list[at]!);
    }
    return this.#places.get(key);
  }

  #forgetDifferences(list: readonly Item[]): void {
    const items = this.#items;
    let same = 0;
    while (same < items.length && items[same] === list[same]) same++;
    while (items.length > same) {
      const key = this.keyOf(items.pop()!);
      if (this.#places.get(key) === items.length) this.#places.delete(key);
    }
    this.#list = list;
  }
}
