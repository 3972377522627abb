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
 * Sees to it that merged cells hide no words, and continue only what is there. Two users may have merged cells that
 * overlap, or one of them may have written into a cell that the other has merged, or whose row the other has deleted. A
 * cell with words of its own then shows beside the merged ones, so that they stay where they are when the merge is
 * undone. All pages that have the same events come to the same.
 */
export class CoveredCells {
  /**
   * The cells that somebody has merged with others, or taken out of a merge, which can be undone. What files hide stays
   * hidden.
   */
  readonly #cells = new Set<NodeRef>();

  /** Has to be told of each instruction. */
  note([op, id, path]: TreeInstruction): void {
    if (op === TreeOp.Insert) this.#noteNew(path as Snapshot);
    if (op === TreeOp.Update && ["colSpan", "rowSpan"].includes(String(path))) this.#cells.add(id as NodeRef);
  }

  /** New rows and columns go through merged cells. */
  #noteNew(inserted: Snapshot): void {
    const isRow = inserted._typeName === TableRowIdentity._typeName;
    for (const { _id, _typeName, colSpan, rowSpan } of isRow ? (inserted.children as Snapshot[]) : [inserted]) {
      if (_typeName === TableCellIdentity._typeName && (colSpan === 0 || rowSpan === 0)) this.#cells.add(_id);
    }
  }

  /**
   * Returns what has to be done so that no cell hides words. Rows have to be as long as each other. Of the nodes that
   * merges have changed, rows may have lost those above them, and cells may be back without these.
   */
  findMisfits(changed: Iterable<NodeRef>): TreeInstruction[] {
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

  /** Goes through the rows from the top, as what a cell continues depends on what has become of the cells above. */
  #separate({ meta }: TableNode): TreeInstruction[] {
    const separated: TreeInstruction[] = [];
    /** By the column in which each area of the row above begins: how many columns it has. */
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

/** The row that a node is, or of which it is a cell. */
function rowOf(id: NodeRef): TableRowNode | undefined {
  const node = modelNodeRegistry.get(id);
  const row = node instanceof TableCellNode ? node.parent : node;
  return row instanceof TableRowNode ? row : undefined;
}

/** Whether a cell is hidden with words in it, or says that it continues one that it doesn't fit. */
function isWrong(cell: TableCellNode): boolean {
  return cell.meta!.isVisible ? continuesNothing(cell) : cell.hasContent;
}

function continuesNothing(cell: TableCellNode): boolean {
  return cell.meta!.isVisible && (cell.continuesLeft || cell.continuesAbove);
}
