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
  /** The cells that it shows, by their columns. */
  readonly cells: Map<string, TableCellNode>;
  /**
   * Where there are several cells for one column: those to go, and the one that stays. Pages that didn't know of each
   * other have made one each, or words have come there from a column that is gone.
   */
  readonly doubles: Map<TableCellNode, TableCellNode>;
  /** The columns from left to right, also those whose cells are gone. */
  readonly order: readonly string[];
}

/**
 * Knows which cells of a table stand in the same column, also where others don't have that column, or no longer. So it
 * can tell what each row lacks, or has too much, when some have changed the columns and others the rows without knowing
 * of each other. All pages that have the same events come to the same.
 */
export class TableColumns {
  readonly #columns = new Map<NodeRef, string>();
  readonly #cells = new Map<string, NodeRef[]>();
  /** The tables of which a column has come or gone, and what they were when their rows were last compared. */
  readonly #tables = new Map<NodeRef, TableNode["meta"] | undefined>();
  /** The columns that the latest event has added to a table, and how many of them each row has. */
  #added = { event: "", table: "", columns: [] as string[], counts: new Map<NodeRef, number>() };

  constructor(
    private readonly tree: DocumentTree,
    private readonly stored: StoredDocument,
  ) {}

  /** Has to be told of each instruction in the version that its author saw, before the replica carries it out. */
  note([op, id, snapshot]: TreeInstruction, opId: string): void {
    if (op === TreeOp.Insert) {
      const { _typeName } = snapshot as Snapshot;
      if (TableRowIdentity._typeName === _typeName) this.#noteRow(id as NodeRef, snapshot as Snapshot);
      if (TableCellIdentity._typeName === _typeName) this.#noteCell(id as NodeRef, (snapshot as Snapshot)._id, opId);
    } else if (op === TreeOp.Delete || op === TreeOp.Move) {
      const node = this.tree.getNode(id as NodeRef);
      if (node?.meta.isNeeded && node.parent?.parent && this.#isCell(node.id)) this.#know(node.parent.parent);
    } else if (op === TreeOp.Update && ["gridBefore", "gridAfter"].includes((snapshot as DataPath).at(-1) as string)) {
      // Rows without a cell in a column say that first.
      const table = this.tree.getNode(id as NodeRef)?.parent;
      if (table) this.#know(table);
    }
  }

  /** Returns what has to be done so that all rows have the same columns. Nothing where they do. */
  findMisfits(): TreeInstruction[] {
    return [...this.#tables].flatMap(([id, seen]) => {
      const table = modelNodeRegistry.get(id);
      if (!(table instanceof TableNode) || !table.hasRoot) return [];
      if (table.meta === seen) return [];
      this.#tables.set(id, table.meta);
      return this.#findMisfitsIn(table);
    });
  }

  #findMisfitsIn(table: TableNode): TreeInstruction[] {
    const rows = [...table.children].filter((row) => row instanceof TableRowNode).map((row) => this.#read(row));
    const columns = inOrder(rows).filter((column) => rows.some(({ cells }) => cells.has(column)));
    // A cell may have come in a way that tells nothing of its column.
    if (columns.some((column) => !this.#cells.has(column))) return [];
    const cellsOf = (column: string) => rows.flatMap(({ cells }) => cells.get(column) ?? []);
    const gone = new Set(
      columns.filter((column) => this.#isGone(column) && !cellsOf(column).some((cell) => cell.hasContent)),
    );
    // The last one stays, and rows that had it show that already.
    if (gone.size === columns.length) gone.delete(columns[0]!);
    // Where rows have gone, all others may leave out columns that only these had.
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
    // A deleted cell that only shows as the last one of its row is gone as soon as there is another.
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

  /** Whether somebody has deleted a column, or undone what has added it. */
  #isGone(column: string): boolean {
    const cells = this.#cells.get(column)!.flatMap((id) => this.tree.getNode(id) ?? []);
    return cells.some((cell) => cell.isUndone || cell.deletedBy.some(({ opId }) => !isRepair(opId)));
  }

  /** The first column that a row has, and the one behind its last. Only some rows leave others out. */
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
    // It is made like one of its neighbours. Both may have as many cells, and leave other columns empty.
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
      // The one that it was made like may be gone: a last cell that has only stayed until there was another.
      const model = this.#everyCellOf(other).find((cell) => deriveId(cell, row.id) === id);
      if (model) return this.#columns.get(model) ?? id;
    }
    return id;
  }

  /** Each row gets its cells in the same order. */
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

  /** Up to now, all rows had the columns in the same order. */
  #know(table: ReplicaNode): void {
    if (this.#tables.has(table.id)) return;
    this.#tables.set(table.id, undefined);
    const rows: ReplicaNode[] = [];
    // Also those that may come back.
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
   * How many columns a row left empty on a side when the latest instruction was made. The model may show another number
   * already.
   */
  #gapOf({ id }: ReplicaNode, side: Side): number {
    const own = this.#propertiesOf(id).styles?.ownStyles;
    const row = modelNodeRegistry.get(id);
    if (!own && row instanceof TableRowNode) return gapOf(row, side);
    // What a tracked change sets holds already.
    const gap = own?.change?.diff?.trPr?.[side] ?? own?.trPr?.[side];
    return typeof gap === "number" ? gap : 0;
  }

  #propertiesOf(id: NodeRef): Snapshot {
    return (this.tree.getNode(id) ? this.tree.propertiesOf(id) : this.stored.getProperties(id)) as Snapshot;
  }
}

/** An empty cell like another one of its column. All pages name it alike. */
function cellFor(row: TableRowNode, previous: NodeRef, model: TableCellNode): TreeInstruction {
  const cell = toData(emptyCellLike(model));
  const id = deriveId(model._id, row._id);
  const [paragraph] = cell.children as Snapshot[];
  return [TreeOp.Insert, previous, { ...cell, _id: id, children: [{ ...paragraph, _id: deriveId(id, id) }] }];
}

/** Deletes a cell, and puts what somebody has written there behind the content of another one. */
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

/** How many columns a row leaves empty on a side. */
function gapOf(row: TableRowNode, side: Side): number {
  return side === "gridBefore" ? firstGridColumnOf(row) : (row.styles.getTableRowStyle(side) ?? 0);
}

/**
 * All columns from left to right. Where rows don't have the same ones, each stands behind its neighbour.
 */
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
