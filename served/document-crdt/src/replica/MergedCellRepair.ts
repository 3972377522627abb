import { type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import {
  modelNodeRegistry,
  type Snapshot,
  TableCellIdentity,
  TableCellNode,
  type TableNode,
  TableRowIdentity,
  TableRowNode,
} from "@zorvy/zizove";

/**
 * Separates merged cells that would hide text or continue missing cells after concurrent edits, such as overlapping
 * merges, or typing into a cell that another user merges. The separated cells stay in place when the merge is undone.
 * The result is the same on all replicas.
 */
export class MergedCellRepair {
  /**
   * Cells that a user has merged or separated, which can be undone. Cells that are hidden in the file stay hidden.
   */
  readonly #cells = new Set<NodeRef>();

  /** Must be called for each instruction. */
  note([op, id, path]: TreeInstruction): void {
    if (op === TreeOp.Insert) this.#noteNew(path as Snapshot);
    if (op === TreeOp.Update && ["colSpan", "rowSpan"].includes(String(path))) this.#cells.add(id as NodeRef);
  }

  /** New rows and columns can cross merged cells. */
  #noteNew(inserted: Snapshot): void {
    const isRow = inserted._typeName === TableRowIdentity._typeName;
    for (const { _id, _typeName, colSpan, rowSpan } of isRow ? (inserted.children as Snapshot[]) : [inserted]) {
      if (_typeName === TableCellIdentity._typeName && (colSpan === 0 || rowSpan === 0)) this.#cells.add(_id);
    }
  }

  /**
   * Returns the instructions that separate cells with hidden text. Requires rows of equal length. `changed` has the
   * nodes that merges have changed: rows that may have lost those above them, and restored cells.
   */
  findRepairs(changed: Iterable<NodeRef>): TreeInstruction[] {
    const tables = new Set<TableNode>();
    for (const id of this.#cells) {
      const cell = modelNodeRegistry.get(id);
      if (cell instanceof TableCellNode && cell.hasRoot && isWrong(cell)) tables.add(cell.table!);
    }
    for (const row of new Set(Array.from(changed, rowOf))) {
      if (!row?.hasRoot) continue;
      const cells = Array.from(row.children).filter((cell) => cell instanceof TableCellNode);
      if (cells.some(continuesNothing)) tables.add(row.table!);
    }
    return [...tables].flatMap((table) => this.#separate(table));
  }

  /** Goes from top to bottom, because the cells above decide whether a cell can continue them. */
  #separate({ meta }: TableNode): TreeInstruction[] {
    const separated: TreeInstruction[] = [];
    /** The number of columns of each merged area in the row above, by its first column. */
    let above = new Map<number, number>();
    for (const places of meta.matrix) {
      const areas = new Map<number, number>();
      const firsts: TableCellNode[] = [];
      let start = 0;
      for (const { positionNode: cell, gridColumn } of places) {
        const isOwn = gridColumn === places[0]!.gridColumn || this.#hasOwnWords(cell);
        if (cell.continuesLeft && !isOwn) areas.set(start, areas.get(start)! + 1);
        else {
          if (cell.continuesLeft) separated.push([TreeOp.Update, cell._id, ["colSpan"], 1]);
          start = gridColumn;
          areas.set(start, 1);
          firsts.push(cell);
        }
      }
      for (const cell of firsts) {
        const { gridColumn } = cell.meta!;
        const isContinuing = above.get(gridColumn) === areas.get(gridColumn) && !this.#hasOwnWords(cell);
        if (cell.continuesAbove && !isContinuing) separated.push([TreeOp.Update, cell._id, ["rowSpan"], 1]);
      }
      above = areas;
    }
    return separated;
  }

  #hasOwnWords(cell: TableCellNode): boolean {
    return this.#cells.has(cell._id) && cell.hasContent;
  }
}

/** Returns the row with this id, or the row of the cell with this id. */
function rowOf(id: NodeRef): TableRowNode | undefined {
  const node = modelNodeRegistry.get(id);
  const row = node instanceof TableCellNode ? node.parent : node;
  return row instanceof TableRowNode ? row : undefined;
}

/** Whether a cell is hidden despite its text, or continues a cell that it doesn't fit. */
function isWrong(cell: TableCellNode): boolean {
  return cell.meta!.isVisible ? continuesNothing(cell) : cell.hasContent;
}

function continuesNothing(cell: TableCellNode): boolean {
  return cell.meta!.isVisible && (cell.continuesLeft || cell.continuesAbove);
}
