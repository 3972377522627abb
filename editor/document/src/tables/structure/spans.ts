import { logger } from "@zorvy/signals";
import type { EffectiveCellMeta, TableCellNode, TableNode } from "@zorvy/zizove";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";

/** The number of columns and rows that a cell spans. 0 means that it is covered from the left or from above. */
export interface CellSpanSize {
  readonly colSpan: number;
  readonly rowSpan: number;
}

/** A cell that will be visible, with its new size. */
export interface SpanChange {
  readonly node: TableCellNode;
  readonly tableCellSpanSize: CellSpanSize;
}

/** The line before a row, or before a column of the grid. */
export interface GridLine {
  readonly isRowAxis: boolean;
  readonly index: number;
}

/** Adds the spans of all cells that a cell of this size will cover. */
function spanMapForCell(map: Map<TableCellNode, CellSpanSize>, cell: TableCellNode, size: CellSpanSize): void {
  const { meta } = cell;
  if (!meta) {
    logger.warn("No meta for updated TableCellNode", "model");
    return;
  }
  for (let row = 0; row < size.rowSpan; row++) {
    for (let column = 0; column < size.colSpan; column++) {
      const span = column ? { colSpan: 0, rowSpan: 1 } : row ? { ...size, rowSpan: 0 } : size;
      map.set(meta.neighbourAt(row, column)!.positionNode, span);
    }
  }
}

/** Merges and splits cells, within a command. Their contents aren't moved. */
export function applySpanChanges(changes: readonly SpanChange[]): void {
  const map = new Map<TableCellNode, CellSpanSize>();
  for (const { node, tableCellSpanSize } of changes) spanMapForCell(map, node, tableCellSpanSize);
  for (const [cell, span] of map) setSpan(cell, span);
}

/** Returns the changes that split every merged cell across a line. */
export function splitMergedCellsAlongLine(table: TableNode, line: GridLine): SpanChange[] {
  return mergedCellsAcross(table, line).flatMap((origin) => splitArea(origin, line));
}

/** Returns the parts of a merged cell before and after a line. */
export function splitArea(origin: EffectiveCellMeta, { isRowAxis, index }: GridLine): [SpanChange, SpanChange] {
  const whole = { colSpan: origin.columns, rowSpan: origin.rows };
  const span = isRowAxis ? "rowSpan" : "colSpan";
  const kept = index - (isRowAxis ? origin.rowIndex : origin.gridColumn);
  const successor = isRowAxis ? origin.neighbourAt(kept, 0)! : origin.neighbourAt(0, kept)!;
  return [
    { node: origin.positionNode, tableCellSpanSize: { ...whole, [span]: kept } },
    { node: successor.positionNode, tableCellSpanSize: { ...whole, [span]: whole[span] - kept } },
  ];
}

/** Whether a merged cell extends across a line. */
export function crossesMergedCell({ meta: { mergeCrossingIxs } }: TableNode, { isRowAxis, index }: GridLine): boolean {
  return mergeCrossingIxs[isRowAxis ? "rows" : "columns"].has(index);
}

/** Returns the top left positions of the merged cells across a line. */
export function mergedCellsAcross({ meta }: TableNode, { isRowAxis, index }: GridLine): EffectiveCellMeta[] {
  const after = isRowAxis ? (meta.matrix[index] ?? []) : meta.matrix.flatMap((_, row) => meta.metaAt(row, index) ?? []);
  const origins = new Set(after.map(({ origin }) => origin));
  return [...origins].filter((origin) => (isRowAxis ? origin.rowIndex : origin.gridColumn) < index);
}

/**
 * Some files mark a cell as merged with a neighbour of another size, and it is displayed separately. The mark must be
 * removed before the table changes, because the cell could get a matching neighbour and be hidden with its text.
 */
export function removeInvalidSpans({ meta }: TableNode): void {
  for (const position of meta.metaByCell.values()) {
    const { continuesLeft, continuesAbove } = position.positionNode;
    if (continuesLeft || continuesAbove) setSpan(position.positionNode, position);
  }
}

/** A cell only stores whether it is covered. */
function setSpan(cell: TableCellNode, { colSpan, rowSpan }: CellSpanSize): void {
  trackingSwitch.plain.updateElement(cell, { colSpan: Math.min(colSpan, 1), rowSpan: Math.min(rowSpan, 1) });
}
