import { MAX_ROWS } from "@zorvy/ranges";
import { CellKind } from "../model/Cells.ts";
import { BLOCK_LENGTH, CellBlock } from "./CellBlock.ts";
import { type CellEntry, kindOfTag } from "./cellEntry.ts";

/** Up to this size, storing missing cells costs about as much as starting another block. */
const MAX_GAP = 32;
const MISSING: CellEntry = { tag: 0, number: 0, text: undefined, formula: undefined, rest: undefined };

/** The rows of a column from `first` to `last`, which are moved down by `shift`. */
export type ColumnPart = readonly [column: CellColumn | undefined, first: number, last: number, shift?: number];

/** The cells of a column, in blocks that can begin at any row. Each block begins and ends with a cell. */
export class CellColumn {
  /** The last used block, as the next access is most likely to the same one. */
  #hint = 0;

  /** Only `owner` may change the column. */
  constructor(
    readonly owner: object,
    readonly starts: number[] = [],
    readonly blocks: CellBlock[] = [],
  ) {}

  /**
   * Joins stretches, given from top to bottom, to a column. Complete blocks are shared, and cells beyond the end of the
   * sheet are dropped. Returns `undefined` if there are no cells.
   */
  static of(...stretches: ColumnPart[]): CellColumn | undefined {
    // With a new owner, the column can't modify the blocks of its sources.
    const column = new CellColumn({});
    for (const [source, first, wanted, shift = 0] of stretches) {
      if (!source) continue;
      const last = Math.min(wanted, MAX_ROWS - 1 - shift);
      for (let index = Math.max(source.indexAt(first), 0); source.starts[index]! <= last; index++) {
        const [start, block] = [source.starts[index]!, source.blocks[index]!];
        column.#append(start + shift, block, Math.max(first - start, 0), Math.min(last - start + 1, block.length));
      }
    }
    return column.blocks.length > 0 ? column : undefined;
  }

  /**
   * Returns a column for its first cell. It has no spare capacity, because sheets can have thousands of columns with a
   * single cell.
   */
  static from(owner: object, row: number): CellColumn {
    return new CellColumn(owner, [row], [new CellBlock(owner, new Uint32Array(1))]);
  }

  get firstRow(): number {
    return this.starts[0]!;
  }

  get lastRow(): number {
    return this.#endOf(this.starts.length - 1) - 1;
  }

  /** The number of cells, or slightly more. */
  get size(): number {
    return this.blocks.reduce((sum, { length }) => sum + length, 0);
  }

  /** Returns the index of the last block that begins at or above a row, or -1. */
  indexAt(row: number): number {
    const { starts } = this;
    const hint = this.#hint;
    if (hint < starts.length && starts[hint]! <= row && (hint + 1 === starts.length || starts[hint + 1]! > row))
      return hint;
    let low = 0;
    let high = starts.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (starts[middle]! <= row) low = middle + 1;
      else high = middle;
    }
    this.#hint = Math.max(low - 1, 0);
    return low - 1;
  }

  /** Returns 0 if there is no cell. */
  tagAt(row: number): number {
    const index = this.indexAt(row);
    return index < 0 || row >= this.#endOf(index) ? 0 : this.blocks[index]!.tags[row - this.starts[index]!]!;
  }

  numberAt(row: number): number {
    const index = this.indexAt(row);
    if (index < 0 || row >= this.#endOf(index)) return 0;
    return this.blocks[index]!.numbers?.[row - this.starts[index]!] ?? 0;
  }

  entryAt(row: number): CellEntry | undefined {
    if (this.tagAt(row) === 0) return undefined;
    const index = this.indexAt(row);
    return this.blocks[index]!.entry(row - this.starts[index]!);
  }

  /** Visits the cells from `first` to `last` until `visit` returns `true`. Returns whether it did. */
  walk(first: number, last: number, visit: (row: number) => boolean | void, backwards = false): boolean {
    const [top, bottom, step] = [Math.max(this.indexAt(first), 0), this.indexAt(last), backwards ? -1 : 1];
    for (let index = backwards ? bottom : top; index >= top && index <= bottom; index += step) {
      const start = this.starts[index]!;
      const { tags, length } = this.blocks[index]!;
      const from = Math.max(first - start, 0);
      const to = Math.min(last - start, length - 1);
      for (let at = backwards ? to : from; at >= from && at <= to; at += step) {
        if (tags[at] !== 0 && visit(start + at) === true) return true;
      }
    }
    return false;
  }

  /** Copies the numbers from `first` to `last` to an array. Returns the new end of the array's content. */
  copyNumbers(first: number, last: number, numbers: Float64Array, count: number): number {
    let end = count;
    for (let index = Math.max(this.indexAt(first), 0); this.starts[index]! <= last; index++) {
      const start = this.starts[index]!;
      const { tags, length, numbers: own } = this.blocks[index]!;
      const to = Math.min(last - start, length - 1);
      for (let at = Math.max(first - start, 0); at <= to; at++) {
        if (kindOfTag(tags[at]!) === CellKind.Number) numbers[end++] = own ? own[at]! : 0;
      }
    }
    return end;
  }

  /** Returns this column if it belongs to `owner`, otherwise a copy that does. */
  ownedBy(owner: object): CellColumn {
    return this.owner === owner ? this : new CellColumn(owner, this.starts.slice(), this.blocks.slice());
  }

  set(row: number, entry: CellEntry): void {
    let index = this.indexAt(row);
    if (index < 0 || !this.#reaches(index, row, row + 1)) {
      // After a full block, the next one will probably be filled as well.
      const size = index >= 0 && row === this.#endOf(index) ? BLOCK_LENGTH : 1;
      this.starts.splice(++index, 0, row);
      this.blocks.splice(index, 0, new CellBlock(this.owner, new Uint32Array(size)));
    }
    const block = this.#writable(index);
    block.set(row - this.starts[index]!, entry);
    // Joins the next block, so that cells written from bottom to top don't get a block each.
    if (index + 1 < this.starts.length && this.#reaches(index, this.starts[index + 1]!, this.#endOf(index + 1))) {
      const [next] = this.blocks.splice(index + 1, 1);
      block.append(this.starts.splice(index + 1, 1)[0]! - this.starts[index]!, next!, 0, next!.length);
    }
  }

  /** Changes only the formula of an existing cell. */
  setFormula(row: number, formula: CellEntry["formula"]): void {
    const index = this.indexAt(row);
    this.#writable(index).setFormula(row - this.starts[index]!, formula);
  }

  /** Removes an existing cell. */
  delete(row: number): void {
    const index = this.indexAt(row);
    const block = this.#writable(index);
    block.set(row - this.starts[index]!, MISSING);
    while (block.length > 0 && block.tags[block.length - 1] === 0) block.length--;
    if (block.length === 0) {
      this.starts.splice(index, 1);
      this.blocks.splice(index, 1);
    } else if (block.tags[0] === 0) {
      const from = block.tags.findIndex((tag) => tag !== 0);
      this.starts[index]! += from;
      this.blocks[index] = block.slice(this.owner, from);
    }
  }

  /**
   * Whether another column contains all cells of this one, according to `isSame`, which also decides about missing
   * ones.
   */
  isWithin(other: CellColumn | undefined, isSame: (own: CellEntry, other: CellEntry | undefined) => boolean): boolean {
    if (other === this) return true;
    return this.blocks.every((block, index) => {
      const start = this.starts[index]!;
      const twin = other?.indexAt(start) ?? -1;
      if (other?.blocks[twin] === block && other.starts[twin] === start) return true;
      return !this.walk(
        start,
        start + block.length - 1,
        (row) => !isSame(block.entry(row - start), other?.entryAt(row)),
      );
    });
  }

  /** Appends cells of a block that begins at `start`, below all existing cells. */
  #append(start: number, block: CellBlock, from: number, to: number): void {
    while (from < to && block.tags[from] === 0) from++;
    while (from < to && block.tags[to - 1] === 0) to--;
    if (from >= to) return;
    const last = this.starts.length - 1;
    if (last >= 0 && this.#reaches(last, start + from, start + to)) {
      this.#writable(last).append(start + from - this.starts[last]!, block, from, to);
    } else {
      this.starts.push(start + from);
      this.blocks.push(to - from === block.length ? block : block.slice(this.owner, from, to));
    }
  }

  /** Whether a block can be extended by the rows from `from` to before `to`. */
  #reaches(index: number, from: number, to: number): boolean {
    return to - this.starts[index]! <= BLOCK_LENGTH && from - this.#endOf(index) <= MAX_GAP;
  }

  #endOf(index: number): number {
    return this.starts[index]! + this.blocks[index]!.length;
  }

  #writable(index: number): CellBlock {
    const block = this.blocks[index]!;
    return block.owner === this.owner ? block : (this.blocks[index] = block.slice(this.owner));
  }
}
