import RBush, { type BBox } from "rbush";
import { limitRangeToGrid, type Range } from "./Range.ts";

interface Entry<Item> extends BBox {
  readonly item: Item;
  readonly order: number;
}

/** Finds items by the cells that they cover on one sheet. The cost of a range doesn't depend on its size. */
export class RangeIndex<Item> {
  readonly #tree = new RBush<Entry<Item>>();
  #count = 0;

  /** An item may have several ranges. Passing all entries here is faster than adding them one by one. */
  constructor(entries: Iterable<readonly [Range, Item]> = []) {
    this.addAll(entries);
  }

  addAll(entries: Iterable<readonly [Range, Item]>): void {
    this.#tree.load(Array.from(entries, ([range, item]) => this.#toEntry(range, item)));
  }

  add(range: Range, item: Item): void {
    this.#tree.insert(this.#toEntry(range, item));
  }

  /**
   * Returns the items that overlap a range, each once and in insertion order. Sorting takes most of the time, so
   * `isWanted` filters the items before.
   */
  search(area: Range, isWanted: (item: Item) => boolean = () => true): Item[] {
    const found = this.#tree.search(toBox(area)).filter(({ item }) => isWanted(item));
    const entries = found.sort((a, b) => a.order - b.order);
    return [...new Set(entries.map(({ item }) => item))];
  }

  /** Returns the item at a cell, or the last one if there are several. */
  at(row: number, col: number): Item | undefined {
    return this.search([row, col, row, col]).at(-1);
  }

  intersects(area: Range): boolean {
    return this.#tree.collides(toBox(area));
  }

  #toEntry(range: Range, item: Item): Entry<Item> {
    const [minY, minX, maxY, maxX] = limitRangeToGrid(range);
    return { minX, minY, maxX, maxY, item, order: this.#count++ };
  }
}

function toBox(range: Range): BBox {
  const [minY, minX, maxY, maxX] = limitRangeToGrid(range);
  return { minX, minY, maxX, maxY };
}
