import { edgeMaskOf } from "./CellEdge.ts";
import type { TableCellNode } from "./TableCellNode.ts";
import type { TableNodeMeta } from "./TableNodeMeta.ts";

/**
 * A cell in the grid of a table. Merged cells keep their own entries in the grid, and the top left one displays its
 * content over the whole area.
 */
export class EffectiveCellMeta {
  /** The top left entry of the merged area, or this one if the cell isn't merged. */
  origin: EffectiveCellMeta = this;
  /** The size of the merged area. Only valid for its top left entry. */
  rows = 1;
  columns = 1;

  constructor(
    readonly grid: TableNodeMeta,
    /** The cell at this position. */
    readonly positionNode: TableCellNode,
    readonly rowIndex: number,
    /** The index in the row. */
    readonly colIndex: number,
    /** The column in the grid of the table. Differs from `colIndex` if the row doesn't start in the first column. */
    readonly gridColumn: number,
  ) {}

  /** The cell whose content is displayed here. */
  get visibleNode(): TableCellNode {
    return this.origin.positionNode;
  }
  get isVisible(): boolean {
    return this.origin === this;
  }
  get isMerged(): boolean {
    return this.origin.rows > 1 || this.origin.columns > 1;
  }

  /** The number of columns of the merged area if this is its first column, otherwise 0. */
  get colSpan(): number {
    return this.gridColumn === this.origin.gridColumn ? this.origin.columns : 0;
  }
  /**
   * The number of rows of the merged area at its top left entry, and 0 below it. 1 in the other columns, whose
   * `colSpan` is 0.
   */
  get rowSpan(): number {
    if (this.gridColumn !== this.origin.gridColumn) return 1;
    return this.isVisible ? this.rows : 0;
  }

  /** The cell in this row and in the first column of the merged area. */
  get rowStartNode(): TableCellNode {
    return this.grid.metaAt(this.rowIndex, this.origin.gridColumn)!.positionNode;
  }
  /** The cell in this column and in the first row of the merged area. */
  get colStartNode(): TableCellNode {
    return this.grid.metaAt(this.origin.rowIndex, this.gridColumn)!.positionNode;
  }

  /**
   * The edges of the table that the entry is at, as bits of `CellEdge`. The last cell of a short row is at the right
   * edge.
   */
  get edgeMask(): number {
    const { matrix } = this.grid;
    return edgeMaskOf(
      this.rowIndex === 0,
      this.rowIndex === matrix.length - 1,
      this.colIndex === 0,
      this.colIndex === matrix[this.rowIndex]!.length - 1,
    );
  }

  /** Returns the entry at an offset in rows and columns. */
  neighbourAt(rows: number, columns: number): EffectiveCellMeta | undefined {
    return this.grid.metaAt(this.rowIndex + rows, this.gridColumn + columns);
  }

  /** Adds the entry to the merged area that starts at `origin`. */
  joinArea(origin: EffectiveCellMeta): void {
    this.origin = origin;
    origin.rows = Math.max(origin.rows, this.rowIndex - origin.rowIndex + 1);
    origin.columns = Math.max(origin.columns, this.gridColumn - origin.gridColumn + 1);
    if (this.rowIndex > origin.rowIndex) this.grid.mergeCrossingIxs.rows.add(this.rowIndex);
    if (this.gridColumn > origin.gridColumn) this.grid.mergeCrossingIxs.columns.add(this.gridColumn);
  }
}
