import RBush, { type BBox } from "rbush";
import { limitRangeToGrid, type Range } from "./Range.ts";

interface Entry<Item> extends BBox {
  readonly item: Item;
  readonly order: number;
}

/** Finds what lies on a cell or in an area of one sheet. A range costs the same however many cells it covers. */
export class RangeIndex<Item> {
  readonly #tree = new RBush<Entry<Item>>();
  #count = 0;

  /** An item may stand with several ranges. Giving them all here is quicker than adding them. */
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
   * The items that meet an area, each once and in the order in which they came. Putting many in order takes most of the
   * time.
   */
  search(area: Range, isWanted: (item: Item) => boolean = () => true): Item[] {
    const found = this.#tree.search(toBox(area)).filter(({ item }) => isWanted(item));
    const entries = found.sort((a, b) => a.order - b.order);
    return [...new Set(entries.map(({ item }) => item))];
  }

  /** The item on a cell; of several, the last. */
  at(row: number, col: number): Item | undefined {
    return this.search([row, col, row, col]).at(-1);
  }

  meets(area: Range): boolean {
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
