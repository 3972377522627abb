import {
  emptyCellLike,
  type NodeRef,
  REMOVED,
  type TreeInstruction,
  TreeOp,
  toData,
} from "@zorvy/document-editor/editing";
import type { DocumentTree, ReplicaNode } from "@zorvy/egwalker";
import { idGenerator } from "@zorvy/signals";
import { deriveId, groupBy } from "@zorvy/utils";
import {
  type DataPath,
  firstGridColumnOf,
  modelNodeRegistry,
  type Snapshot,
  TableCellIdentity,
  TableCellNode,
  TableNode,
  TableRowIdentity,
  TableRowNode,
} from "@zorvy/zizove";
import { isRepair } from "./repairs.ts";
import type { StoredDocument } from "./StoredDocument.ts";

const SIDES = ["gridBefore", "gridAfter"] as const;

type Side = (typeof SIDES)[number];

interface Row {
  readonly node: TableRowNode;
  /** The visible cells by column. */
  readonly cells: Map<string, TableCellNode>;
  /**
   * Surplus cells of a column, and the cell that stays for each. Pages have concurrently created one each, or text was
   * moved there from a deleted column.
   */
  readonly doubles: Map<TableCellNode, TableCellNode>;
  /** The columns from left to right, including those with deleted cells. */
  readonly order: readonly string[];
}

/**
 * Tracks which cells of a table are in the same column, even if other rows lack it. So it finds missing and surplus
 * cells after concurrent changes of rows and columns. The result is the same on all replicas.
 */
export class TableColumnRepair {
  readonly #columns = new Map<NodeRef, string>();
  readonly #cells = new Map<string, NodeRef[]>();
  /** Tables in which a column was added or removed, with their `meta` when their rows were last compared. */
  readonly #tables = new Map<NodeRef, TableNode["meta"] | undefined>();
  /** The columns that the latest event has added to a table, and the number of them in each row. */
  #added = { event: "", table: "", columns: [] as string[], counts: new Map<NodeRef, number>() };

  constructor(
    private readonly tree: DocumentTree,
    private readonly stored: StoredDocument,
  ) {}

  /** Must be called for each instruction before the replica applies it, in the version that its author saw. */
  note([op, id, snapshot]: TreeInstruction, opId: string): void {
    if (op === TreeOp.Insert) {
      const { _typeName } = snapshot as Snapshot;
      if (TableRowIdentity._typeName === _typeName) this.#noteRow(id as NodeRef, snapshot as Snapshot);
      if (TableCellIdentity._typeName === _typeName) this.#noteCell(id as NodeRef, (snapshot as Snapshot)._id, opId);
    } else if (op === TreeOp.Delete || op === TreeOp.Move) {
      const node = this.tree.getNode(id as NodeRef);
      if (node?.meta.isNeeded && node.parent?.parent && this.#isCell(node.id)) this.#know(node.parent.parent);
    } else if (op === TreeOp.Update && ["gridBefore", "gridAfter"].includes((snapshot as DataPath).at(-1) as string)) {
      // Changed first for rows without a cell in a column.
      const table = this.tree.getNode(id as NodeRef)?.parent;
      if (table) this.#know(table);
    }
  }

  /** Returns the instructions that give all rows the same columns, or an empty array. */
  findRepairs(): TreeInstruction[] {
    return [...this.#tables].flatMap(([id, seen]) => {
      const table = modelNodeRegistry.get(id);
      if (!(table instanceof TableNode) || !table.hasRoot) return [];
      if (table.meta === seen) return [];
      this.#tables.set(id, table.meta);
      return this.#findRepairsIn(table);
    });
  }

  #findRepairsIn(table: TableNode): TreeInstruction[] {
    const rows = [...table.children].filter((row) => row instanceof TableRowNode).map((row) => this.#read(row));
    const columns = inOrder(rows).filter((column) => rows.some(({ cells }) => cells.has(column)));
    // The column of a cell may be unknown.
    if (columns.some((column) => !this.#cells.has(column))) return [];
    const cellsOf = (column: string) => rows.flatMap(({ cells }) => cells.get(column) ?? []);
    const gone = new Set(
      columns.filter((column) => this.#isGone(column) && !cellsOf(column).some((cell) => cell.hasContent)),
    );
    // Keeps the last column. The rows that had it still show it.
    if (gone.size === columns.length) gone.delete(columns[0]!);
    // After rows were deleted, all others may leave out columns that only these had.
    const leftOut = (side: Side) => Math.min(...rows.map(({ node }) => gapOf(node, side)));
    const [before, after] = SIDES.map(leftOut) as [number, number];
    const added: TreeInstruction[] = [];
    const removed: TreeInstruction[] = [];
    const staying = columns.filter((column) => !gone.has(column));
    for (const { node, cells, doubles } of rows) {
      for (const [double, cell] of doubles) removed.push(...asPartOf(cell, double));
      for (const [column, cell] of cells) if (gone.has(column)) removed.push([TreeOp.Delete, cell._id]);
      const [first, end] = this.#extentOf(node, cells, staying);
      let previous = idGenerator.head(node._id);
      for (const column of staying.slice(first, end)) {
        const cell = cells.get(column);
        if (cell) previous = cell._id;
        else {
          const insertion = cellFor(node, previous, cellsOf(column)[0]!);
          added.push(insertion);
          previous = (insertion[2] as Snapshot)._id;
        }
      }
      const gaps = { gridBefore: before + first, gridAfter: staying.length - end + after };
      for (const side of SIDES) {
        if (!gapOf(node, side) || gapOf(node, side) === gaps[side]) continue;
        added.push([TreeOp.Update, node._id, ["styles", "ownStyles", "trPr", side], gaps[side] || REMOVED]);
      }
    }
    // Deletions come first: a deleted cell that is only shown as the last one of its row disappears once there is
    // another.
    return [...removed, ...added];
  }

  #read(node: TableRowNode): Row {
    const cells = new Map<string, TableCellNode>();
    const doubles = new Map<TableCellNode, TableCellNode>();
    const shown = [...node.children].filter((cell) => cell instanceof TableCellNode);
    const columnOf = ({ _id }: TableCellNode) => this.#columns.get(_id) ?? _id;
    for (const [column, same] of groupBy(shown, columnOf)) {
      const staying = same.find((cell) => cell.hasContent) ?? same[0]!;
      cells.set(column, staying);
      for (const cell of same) if (cell !== staying) doubles.set(cell, staying);
    }
    const order: string[] = [];
    for (let cell = this.tree.getNode(node._id)?.first; cell; cell = cell.next) {
      const column = this.#columns.get(cell.id);
      if (column) order.push(column);
    }
    return { node, cells, doubles, order: order.length ? order : [...cells.keys()] };
  }

  /** Whether a user has deleted a column, or undone its insertion. */
  #isGone(column: string): boolean {
    const cells = this.#cells.get(column)!.flatMap((id) => this.tree.getNode(id) ?? []);
    return cells.some((cell) => cell.isUndone || cell.deletedBy.some(({ opId }) => !isRepair(opId)));
  }

  /** Returns the first column of a row, and the one after its last. Only some rows leave out columns. */
  #extentOf(row: TableRowNode, cells: Row["cells"], columns: readonly string[]): [first: number, end: number] {
    const has = (column: string) => cells.has(column);
    if (!columns.some(has)) return [0, columns.length];
    return [
      gapOf(row, "gridBefore") ? columns.findIndex(has) : 0,
      gapOf(row, "gridAfter") ? columns.findLastIndex(has) + 1 : columns.length,
    ];
  }

  #noteRow(target: NodeRef, { children, styles }: Snapshot): void {
    const cells = (children as Snapshot[]).filter(({ _typeName }) => _typeName === TableCellIdentity._typeName);
    if (cells.some((cell) => this.#columns.has(cell._id))) return;
    const previous = idGenerator.isHead(target) ? undefined : this.tree.getNode(target);
    const table = previous?.parent ?? this.tree.getNode(idGenerator.parentOfHeadOrTail(target))!;
    // A new row is based on one of its neighbours, which may have the same number of cells but leave out other columns.
    const beside = [previous, previous ? previous.nextSibling : table.children().next().value];
    const neighbours = beside.filter((row) => row !== undefined);
    const asLong = neighbours.filter((row) => this.#cellsOf(row).length === cells.length);
    const hasSameGaps = (row: ReplicaNode) =>
      SIDES.every((side) => this.#gapOf(row, side) === (styles?.ownStyles?.trPr?.[side] ?? 0));
    const like = asLong.find(hasSameGaps) ?? asLong[0] ?? neighbours[0];
    const columns = like ? this.#columnsOf(like, table) : [];
    for (const [index, cell] of cells.entries()) this.#add(cell._id, columns[index] ?? `${table.id}#${index}`);
  }

  #noteCell(target: NodeRef, id: NodeRef, opId: string): void {
    if (this.#columns.has(id)) return;
    const previous = idGenerator.isHead(target) ? undefined : this.tree.getNode(target);
    const row = previous?.parent ?? this.tree.getNode(idGenerator.parentOfHeadOrTail(target));
    if (!row?.parent) return;
    this.#know(row.parent);
    const event = opId.slice(0, opId.lastIndexOf("/"));
    this.#add(id, isRepair(opId) ? this.#columnOfFitted(id, row) : this.#columnAddedBy(event, id, row));
  }

  #columnOfFitted(id: NodeRef, row: ReplicaNode): string {
    for (const other of row.parent!.children()) {
      // The original cell may be deleted, if it was only kept until there was another one.
      const model = this.#everyCellOf(other).find((cell) => deriveId(cell, row.id) === id);
      if (model) return this.#columns.get(model) ?? id;
    }
    return id;
  }

  /** The n-th cell that an event adds to a row belongs to the n-th column that the event adds to the table. */
  #columnAddedBy(event: string, id: NodeRef, row: ReplicaNode): string {
    const table = row.parent!.id;
    if (this.#added.event !== event || this.#added.table !== table) {
      this.#added = { event, table, columns: [], counts: new Map() };
    }
    const { columns, counts } = this.#added;
    const index = counts.get(row.id) ?? 0;
    counts.set(row.id, index + 1);
    return (columns[index] ??= id);
  }

  /** Until now, all rows had the same order of columns. */
  #know(table: ReplicaNode): void {
    if (this.#tables.has(table.id)) return;
    this.#tables.set(table.id, undefined);
    const rows: ReplicaNode[] = [];
    // Includes deleted rows, which may be restored.
    for (let row = table.first; row; row = row.next) if (this.#isRow(row.id)) rows.push(row);
    for (const row of rows) {
      const columns = this.#columnsOf(row, table);
      for (const [index, cell] of this.#cellsOf(row).entries()) this.#add(cell, columns[index]!);
    }
  }

  #columnsOf(row: ReplicaNode, table: ReplicaNode): string[] {
    const first = this.#gapOf(row, "gridBefore");
    return this.#cellsOf(row).map((cell, index) => this.#columns.get(cell) ?? `${table.id}#${first + index}`);
  }

  #add(cell: NodeRef, column: string): void {
    if (this.#columns.has(cell)) return;
    this.#columns.set(cell, column);
    const cells = this.#cells.get(column);
    if (cells) cells.push(cell);
    else this.#cells.set(column, [cell]);
  }

  #cellsOf(row: ReplicaNode): NodeRef[] {
    const ids = row.hasChildren ? Array.from(row.children(), ({ id }) => id) : this.stored.children(row.id);
    return ids.filter((id) => this.#isCell(id));
  }

  #everyCellOf(row: ReplicaNode): NodeRef[] {
    if (!row.hasChildren) return this.#cellsOf(row);
    const cells: NodeRef[] = [];
    for (let cell = row.first; cell; cell = cell.next) cells.push(cell.id);
    return cells;
  }

  #isCell(id: NodeRef): boolean {
    return this.#typeOf(id) === TableCellIdentity._typeName;
  }

  #isRow(id: NodeRef): boolean {
    return this.#typeOf(id) === TableRowIdentity._typeName;
  }

  #typeOf(id: NodeRef): string | undefined {
    return this.#propertiesOf(id)._typeName;
  }

  /**
   * Returns how many columns a row left out on a side when the latest instruction was made. The model may already have
   * another number.
   */
  #gapOf({ id }: ReplicaNode, side: Side): number {
    const own = this.#propertiesOf(id).styles?.ownStyles;
    const row = modelNodeRegistry.get(id);
    if (!own && row instanceof TableRowNode) return gapOf(row, side);
    // The new value of a formatting revision already applies.
    const gap = own?.change?.diff?.trPr?.[side] ?? own?.trPr?.[side];
    return typeof gap === "number" ? gap : 0;
  }

  #propertiesOf(id: NodeRef): Snapshot {
    return (this.tree.getNode(id) ? this.tree.propertiesOf(id) : this.stored.getProperties(id)) as Snapshot;
  }
}

/** Returns the insertion of an empty cell like another one of its column. All pages create the same id. */
function cellFor(row: TableRowNode, previous: NodeRef, model: TableCellNode): TreeInstruction {
  const cell = toData(emptyCellLike(model));
  const id = deriveId(model._id, row._id);
  const [paragraph] = cell.children as Snapshot[];
  return [TreeOp.Insert, previous, { ...cell, _id: id, children: [{ ...paragraph, _id: deriveId(id, id) }] }];
}

/** Deletes a cell after moving its text to the end of another one. */
function asPartOf(cell: TableCellNode, double: TableCellNode): TreeInstruction[] {
  const deletion: TreeInstruction = [TreeOp.Delete, double._id];
  if (!double.hasContent) return [deletion];
  let previous = cell.lastChild!._id;
  const moves = Array.from(double.children).flatMap(({ isSentinel, _id }): TreeInstruction[] => {
    if (isSentinel) return [];
    const move: TreeInstruction = [TreeOp.Move, _id, previous];
    previous = _id;
    return [move];
  });
  return [...moves, deletion];
}

/** Returns the number of columns that a row leaves out on a side. */
function gapOf(row: TableRowNode, side: Side): number {
  return side === "gridBefore" ? firstGridColumnOf(row) : (row.styles.getTableRowStyle(side) ?? 0);
}

/** Returns all columns from left to right. Columns that only some rows have come after their neighbour there. */
function inOrder(rows: readonly Row[]): string[] {
  const columns: string[] = [];
  for (const { order } of rows) {
    let at = 0;
    for (const column of order) {
      const index = columns.indexOf(column);
      if (index < 0) columns.splice(at++, 0, column);
      else at = index + 1;
    }
  }
  return columns;
}
