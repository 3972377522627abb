import { edgeMaskOf } from "./CellEdge.ts";
import type { TableCellNode } from "./TableCellNode.ts";
import type { TableNodeMeta } from "./TableNodeMeta.ts";

/**
 * A place in the grid of a table. Where cells are merged, each keeps its place, and the one at the top left is seen in
 * all of them.
 */
export class EffectiveCellMeta {
  /** The top left place of the merged area; the place itself where nothing is merged. */
  origin: EffectiveCellMeta = this;
  /** The size of the area, at its origin. */
  rows = 1;
  columns = 1;

  constructor(
    readonly grid: TableNodeMeta,
    /** The cell that has this place. */
    readonly positionNode: TableCellNode,
    readonly rowIndex: number,
    /** Among the places of the row. */
    readonly colIndex: number,
    /** Among the columns of the table, of which a row may leave out the first ones. */
    readonly gridColumn: number,
  ) {}

  /** The cell whose content is shown here. */
  get visibleNode(): TableCellNode {
    return this.origin.positionNode;
  }
  get isVisible(): boolean {
    return this.origin === this;
  }
  get isMerged(): boolean {
    return this.origin.rows > 1 || this.origin.columns > 1;
  }

  /** The width of the area in its first column, 0 in the others. */
  get colSpan(): number {
    return this.gridColumn === this.origin.gridColumn ? this.origin.columns : 0;
  }
  /**
   * The height of the area at its origin, 0 below it; 1 in the other columns, which say in `colSpan` that they are
   * merged.
   */
  get rowSpan(): number {
    if (this.gridColumn !== this.origin.gridColumn) return 1;
    return this.isVisible ? this.rows : 0;
  }

  /** The cell in this row that stands in the first column of the area. */
  get rowStartNode(): TableCellNode {
    return this.grid.placeAt(this.rowIndex, this.origin.gridColumn)!.positionNode;
  }
  /** The cell in this column that stands in the first row of the area. */
  get colStartNode(): TableCellNode {
    return this.grid.placeAt(this.origin.rowIndex, this.gridColumn)!.positionNode;
  }

  /** The edges of the table that the place lies on, as bits of `CellEdge`. A short row ends with its own last cell. */
  get edgeMask(): number {
    const { matrix } = this.grid;
    return edgeMaskOf(
      this.rowIndex === 0,
      this.rowIndex === matrix.length - 1,
      this.colIndex === 0,
      this.colIndex === matrix[this.rowIndex]!.length - 1,
    );
  }

  /** The place that lies a number of rows further down and of columns further right. */
  beside(rows: number, columns: number): EffectiveCellMeta | undefined {
    return this.grid.placeAt(this.rowIndex + rows, this.gridColumn + columns);
  }

  /** Makes the place a part of the area that begins at `origin`. */
  joinArea(origin: EffectiveCellMeta): void {
    this.origin = origin;
    origin.rows = Math.max(origin.rows, this.rowIndex - origin.rowIndex + 1);
    origin.columns = Math.max(origin.columns, this.gridColumn - origin.gridColumn + 1);
    if (this.rowIndex > origin.rowIndex) this.grid.mergeCrossingIxs.rows.add(this.rowIndex);
    if (this.gridColumn > origin.gridColumn) this.grid.mergeCrossingIxs.columns.add(this.gridColumn);
  }
}
