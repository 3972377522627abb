import { logger, runInAction } from "@zorvy/signals";
import { TableCellIdentity, TableRowIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { EffectiveCellMeta } from "./EffectiveCellMeta.ts";
import { displayedFirstGridColumnOf, firstGridColumnOf } from "./firstGridColumnOf.ts";
import type { TableCellNode } from "./TableCellNode.ts";
import type { TableNode } from "./TableNode.ts";
import type { TableRowNode } from "./TableRowNode.ts";

/** The cells of a table by row and column. A table creates a new instance when its rows or cells change. */
export class TableNodeMeta {
  readonly matrix: EffectiveCellMeta[][] = [];
  readonly metaByCell = new Map<ModelTreeNode, EffectiveCellMeta>();
  readonly rowIndexByRow = new Map<TableRowNode, number>();
  /** The rows that continue a merged area from above, and the columns that continue one from the left. */
  readonly mergeCrossingIxs = { rows: new Set<number>(), columns: new Set<number>() };
  /** The number of cells in the longest row. */
  colsCount = 0;
  readonly #rows: TableRowNode[] = [];
  readonly #firstColumns: number[] = [];

  get rowsCount(): number {
    return this.matrix.length;
  }

  metaAt(rowIndex: number, gridColumn: number): EffectiveCellMeta | undefined {
    return this.matrix[rowIndex]?.[gridColumn - this.#firstColumns[rowIndex]!];
  }

  /** Whether a row that has changed since a timestamp starts in another column than in this grid. */
  hasShiftedRows(since: number): boolean {
    return this.#rows.some(
      (row, index) => row.changedAt > since && firstGridColumnOf(row) !== this.#firstColumns[index],
    );
  }

  /** Returns the grid of the stored table. */
  static of(table: TableNode): TableNodeMeta {
    const meta = new TableNodeMeta();
    for (let row = table.head!.nextSibling!; row !== table.tail; row = row.nextSibling!) {
      if (!TableRowIdentity.is(row)) continue;
      meta.#addRow(row, firstGridColumnOf(row));
      for (let cell = row.head!.nextSibling!; cell !== row.tail; cell = cell.nextSibling!) {
        if (!TableCellIdentity.is(cell)) continue;
        const place = meta.#addCell(cell);
        const left = place.neighbourAt(0, -1);
        if (left && cell.continuesLeft) place.joinArea(left.origin);
      }
      meta.#joinLastRowWithAreasAbove();
    }
    return meta;
  }

  /** Returns the grid of the displayed table, in which revisions can hide rows or columns. */
  static displayed(table: TableNode): TableNodeMeta {
    const stored = table.meta;
    const meta = new TableNodeMeta();
    const origins = new Map<EffectiveCellMeta, EffectiveCellMeta>();
    for (const row of table.effectiveChildren) {
      if (!TableRowIdentity.is(row)) continue;
      meta.#addRow(row, displayedFirstGridColumnOf(row));
      for (const cell of row.effectiveChildren) {
        if (!TableCellIdentity.is(cell)) continue;
        const place = meta.#addCell(cell);
        const { isMerged, origin } = stored.metaByCell.get(cell)!;
        if (!isMerged) continue;
        // The displayed cells of a merged area remain merged, and the first one displays its content.
        const shownOrigin = origins.get(origin);
        if (!shownOrigin) origins.set(origin, place);
        else if ([place.neighbourAt(0, -1), place.neighbourAt(-1, 0)].some((other) => other?.origin === shownOrigin)) {
          place.joinArea(shownOrigin);
        }
      }
    }
    return meta;
  }

  /** Changes the size of the merged area that starts with a cell. The content of all cells stays in place. */
  updateCellSize(cell: TableCellNode, { rowSpan, colSpan }: { rowSpan: number; colSpan: number }): void {
    const origin = this.metaByCell.get(cell);
    if (!origin) {
      logger.warn("No meta for updated TableCellNode", "model");
      return;
    }
    runInAction(() => {
      for (const place of this.metaByCell.values()) {
        const row = place.rowIndex - origin.rowIndex;
        const column = place.gridColumn - origin.gridColumn;
        const isInside = row >= 0 && row < rowSpan && column >= 0 && column < colSpan;
        if (!isInside && place.origin !== origin) continue;
        place.positionNode.colSpan = isInside && column > 0 ? 0 : 1;
        place.positionNode.rowSpan = isInside && column === 0 && row > 0 ? 0 : 1;
      }
    });
  }

  #addRow(row: TableRowNode, firstColumn: number): void {
    this.rowIndexByRow.set(row, this.matrix.length);
    this.matrix.push([]);
    this.#rows.push(row);
    this.#firstColumns.push(firstColumn);
  }

  #addCell(cell: TableCellNode): EffectiveCellMeta {
    const rowIndex = this.matrix.length - 1;
    const row = this.matrix[rowIndex]!;
    const place = new EffectiveCellMeta(this, cell, rowIndex, row.length, this.#firstColumns[rowIndex]! + row.length);
    row.push(place);
    this.colsCount = Math.max(this.colsCount, row.length);
    this.metaByCell.set(cell, place);
    return place;
  }

  /**
   * Merged areas are rectangles: a cell only continues the cell above if both cover the same columns. Otherwise it is
   * displayed separately, so that its content remains visible.
   */
  #joinLastRowWithAreasAbove(): void {
    const row = this.matrix.at(-1)!;
    for (let column = 0; column < row.length; ) {
      const place = row[column]!;
      const { positionNode, columns, gridColumn } = place;
      const area = positionNode.continuesAbove ? place.neighbourAt(-1, 0)?.origin : undefined;
      const end = column + columns;
      if (area?.gridColumn !== gridColumn || area.columns !== columns) column = end;
      else for (; column < end; column++) row[column]!.joinArea(area);
    }
  }
}
