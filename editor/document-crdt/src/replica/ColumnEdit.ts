import {
  deletionOf,
  emptyCellLike,
  type NodeRef,
  type TreeInstruction,
  TreeOp,
  toData,
} from "@zorvy/document-editor/editing";
import { idGenerator } from "@zorvy/signals";
import {
  firstColumnOf,
  modelNodeRegistry,
  ParagraphIdentity,
  type Snapshot,
  TableCellNode,
  type TableNode,
  TableRowNode,
} from "@zorvy/zizove";
import type { MergedDocument } from "./ModelUpdate.ts";

type Places = Pick<MergedDocument, "isShown" | "parentOf" | "previousOf" | "snapshotOf">;

/**
 * A column that an event has added to a table, or deleted. Others who don't know of that add rows, bring deleted ones back, or write into
 * a cell that is deleted. Then the rows have to be made as long as each other again.
 */
export class ColumnEdit {
  /** The event, and those that have undone it and done it again. */
  readonly events: string[];
  /** By the row: the cell that has come or gone there. None where the row leaves the column empty. */
  readonly #cells: Map<NodeRef, NodeRef | undefined>;
  /** Whether the rows that have come since were made for a table that shows the edit. */
  readonly #isMadeFor = new Map<NodeRef, boolean>();
  /** Each cell is taken away once. Otherwise two pages could go on for ever, one taking it away and the other bringing it back. */
  readonly #removed = new Set<NodeRef>();

  private constructor(
    event: string,
    private readonly isAdded: boolean,
    private readonly table: TableNode,
    private readonly places: Places,
  ) {
    this.events = [event];
    this.#cells = new Map(rowsOf(table).map((row) => [row._id, undefined]));
  }

  /** Returns one for each column that an event has changed. The model and the replica show the event already. */
  static allIn(event: string, ops: readonly TreeInstruction[], places: Places): ColumnEdit[] {
    const edits: ColumnEdit[] = [];
    for (const op of ops) {
      const isAdded = op[0] === TreeOp.Insert;
      if (!isAdded && op[0] !== TreeOp.Delete) continue;
      const id = isAdded ? op[2]._id : op[1];
      const row = modelNodeRegistry.get(places.parentOf(id) ?? "");
      if (!(row instanceof TableRowNode) || !row.hasRoot || places.isShown(id) !== isAdded) continue;
      const table = row.table!;
      // Each row has its cells changed in the same order.
      let edit = edits.find((one) => one.table === table && one.isAdded === isAdded && !one.#cells.get(row._id));
      if (!edit) edits.push((edit = new ColumnEdit(event, isAdded, table, places)));
      edit.#cells.set(row._id, id);
    }
    return edits;
  }

  /** The column of the table's grid where it is, or would be. Nothing where no row is left that had it. */
  get place(): number | undefined {
    const [shown] = this.#shownCells;
    if (shown) return firstColumnOf(shown.tableRow!) + cellsOf(shown.tableRow!).indexOf(shown);
    const row = this.#rows.find(({ _id }) => this.#cells.get(_id));
    if (!row) return undefined;
    const previous = this.places.previousOf(this.#cells.get(row._id)!);
    return firstColumnOf(row) + cellsOf(row).findIndex(({ _id }) => _id === previous) + 1;
  }

  /**
   * Gives a cell to the rows that lack one in this column, and takes it from those that have one too many. A deleted column stays where
   * somebody has written into it. `isMadeFor` tells whether the author of a row saw the edit.
   */
  fit(isMadeFor: (row: NodeRef) => boolean, handle: (instruction: TreeInstruction) => void): void {
    const { place } = this;
    if (place === undefined) return;
    const others = this.#rows.filter(({ _id }) => !this.#cells.has(_id));
    const hasColumn = ({ _id }: TableRowNode) => this.#wasMadeFor(_id, isMadeFor) === this.isAdded;
    const shown = this.#shownCells;
    let model = shown.at(0);
    const isDone = this.events.length % 2 === 1;
    if (this.isAdded !== isDone) {
      const surplus = others.filter(hasColumn).flatMap((row) => cellsOf(row)[place - firstColumnOf(row)] ?? []);
      const left = [...shown, ...surplus];
      model = left.find((cell) => cell.hasContent);
      if (model) this.#bringBack(handle);
      else this.#remove(left, handle);
    }
    if (!model) return;
    for (const row of others) {
      const index = place - firstColumnOf(row);
      if (hasColumn(row) || index < 0) continue;
      const cells = cellsOf(row);
      const previous = index ? cells[Math.min(index, cells.length) - 1]!._id : idGenerator.head(row._id);
      const cell = emptyCellLike(model);
      this.#cells.set(row._id, cell._id);
      handle([TreeOp.Insert, previous, toData(cell)]);
    }
  }

  #remove(cells: readonly TableCellNode[], handle: (instruction: TreeInstruction) => void): void {
    for (const cell of cells) {
      const row = cell.tableRow!;
      if (cellsOf(row).length < 2 || this.#removed.has(cell._id)) continue;
      this.#removed.add(cell._id);
      this.#cells.set(row._id, cell._id);
      handle(deletionOf(cell));
    }
  }

  #bringBack(handle: (instruction: TreeInstruction) => void): void {
    for (const { _id } of this.#rows) {
      const id = this.#cells.get(_id);
      if (id && !liveCell(id)) handle([TreeOp.Insert, this.places.previousOf(id), this.#emptied(id)]);
    }
  }

  /** A deleted cell with one paragraph, of which the text is gone. What others write there stays in the cell when the deletion is undone. */
  #emptied(id: NodeRef): Snapshot {
    const cell = this.places.snapshotOf(id);
    const paragraph = (cell.children as Snapshot[]).find(({ _typeName }) => _typeName === ParagraphIdentity._typeName)!;
    return { ...cell, children: [{ ...paragraph, children: [] }] };
  }

  #wasMadeFor(row: NodeRef, isMadeFor: (row: NodeRef) => boolean): boolean {
    const known = this.#isMadeFor.get(row) ?? isMadeFor(row);
    this.#isMadeFor.set(row, known);
    return known;
  }

  get #rows(): TableRowNode[] {
    return this.table.hasRoot ? rowsOf(this.table) : [];
  }

  get #shownCells(): TableCellNode[] {
    return this.#rows.flatMap(({ _id }) => liveCell(this.#cells.get(_id)) ?? []);
  }
}

function liveCell(id = ""): TableCellNode | undefined {
  const cell = modelNodeRegistry.get(id);
  return cell instanceof TableCellNode && cell.hasRoot ? cell : undefined;
}

function cellsOf(row: TableRowNode): TableCellNode[] {
  return [...row.children].filter((child) => child instanceof TableCellNode);
}

function rowsOf(table: TableNode): TableRowNode[] {
  return [...table.children].filter((child) => child instanceof TableRowNode);
}
