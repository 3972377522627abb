import type { RowNode } from "../nodes/PartNode.ts";
import type { Cells, WritableCells } from "./Cells.ts";

export interface CellStore extends WritableCells {}

/** The cells of one sheet. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the methods follow in the next commit
export class CellStore {
  #rows: readonly RowNode[] = [];

  static fromRows(rows: readonly RowNode[]): CellStore {
    const store = new CellStore();
    store.#rows = rows;
    return store;
  }

  /** A store that shares all with the given one, and copies what it is going to change. */
  static fork(cells: Cells): CellStore {
    return CellStore.fromRows(cells.toJSON().row);
  }

  toJSON(): { row: RowNode[] } {
    return { row: [...this.#rows] };
  }
}
