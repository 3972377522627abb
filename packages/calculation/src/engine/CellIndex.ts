import { MAX_ROWS, type Range } from "@zorvy/ranges";

const BLOCK_BITS = 8;
const BLOCK_LENGTH = 1 << BLOCK_BITS;

/** Maps cells of a sheet to numbers; 0 means that there is none. A lookup takes constant time. */
export class CellIndex {
  readonly #columns: ((Int32Array | undefined)[] | undefined)[] = [];

  get(row: number, column: number): number {
    return this.#columns[column]?.[row >> BLOCK_BITS]?.[row & (BLOCK_LENGTH - 1)] ?? 0;
  }

  set(row: number, column: number, number: number): void {
    while (this.#columns.length <= column) this.#columns.push(undefined);
    const blocks = (this.#columns[column] ??= []);
    const at = row >> BLOCK_BITS;
    while (blocks.length <= at) blocks.push(undefined);
    (blocks[at] ??= new Int32Array(BLOCK_LENGTH))[row & (BLOCK_LENGTH - 1)] = number;
  }

  /** Visits the cells of a range that have a number, column by column, until `visit` returns `true`. */
  walk(
    [top, left, bottom, right]: Range,
    visit: (number: number, row: number, column: number) => boolean | void,
  ): void {
    const lastRow = Math.min(bottom, MAX_ROWS - 1);
    for (let column = left; column <= right && column < this.#columns.length; column++) {
      const blocks = this.#columns[column];
      if (!blocks) continue;
      const lastBlock = Math.min(lastRow >> BLOCK_BITS, blocks.length - 1);
      for (let at = top >> BLOCK_BITS; at <= lastBlock; at++) {
        const block = blocks[at];
        if (!block) continue;
        const start = at << BLOCK_BITS;
        const last = Math.min(lastRow - start, BLOCK_LENGTH - 1);
        for (let index = Math.max(top - start, 0); index <= last; index++) {
          if (block[index] !== 0 && visit(block[index]!, start + index, column) === true) return;
        }
      }
    }
  }
}
