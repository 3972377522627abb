import { logger } from "@zorvy/signals";
import type { EffectiveCellMeta, TableCellNode, TableNode } from "@zorvy/zizove";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";

/** How many columns and rows a cell covers; 0 where it is covered from the left or from above. */
export interface CellSpanSize {
  readonly colSpan: number;
  readonly rowSpan: number;
}

/** A cell that is to show, in an area of this size. */
export interface SpanChange {
  readonly node: TableCellNode;
  readonly tableCellSpanSize: CellSpanSize;
}

/** The line before a row, or before a column of the grid. */
export interface GridLine {
  readonly isRowAxis: boolean;
  readonly index: number;
}

/** Notes the spans of all the cells that a cell is going to cover. */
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

/** Merges and divides cells, within a command. What they hold stays where it is. */
export function applySpanChanges(changes: readonly SpanChange[]): void {
  const map = new Map<TableCellNode, CellSpanSize>();
  for (const { node, tableCellSpanSize } of changes) spanMapForCell(map, node, tableCellSpanSize);
  for (const [cell, span] of map) setSpan(cell, span);
}

/** The changes that cut in two every merged cell that a line runs through. */
export function splitMergedCellsAlongLine(table: TableNode, line: GridLine): SpanChange[] {
  return areasAcross(table, line).flatMap((origin) => splitArea(origin, line));
}

/** The part of a merged cell before a line, and the part behind it. */
export function splitArea(origin: EffectiveCellMeta, { isRowAxis, index }: GridLine): [SpanChange, SpanChange] {
  const whole = { colSpan: origin.columns, rowSpan: origin.rows };
  const span = isRowAxis ? "rowSpan" : "colSpan";
  const kept = index - (isRowAxis ? origin.rowIndex : origin.gridColumn);
  const heir = isRowAxis ? origin.neighbourAt(kept, 0)! : origin.neighbourAt(0, kept)!;
  return [
    { node: origin.positionNode, tableCellSpanSize: { ...whole, [span]: kept } },
    { node: heir.positionNode, tableCellSpanSize: { ...whole, [span]: whole[span] - kept } },
  ];
}

/** Whether a line runs through a merged cell. */
export function crossesMerge({ meta: { mergeCrossingIxs } }: TableNode, { isRowAxis, index }: GridLine): boolean {
  return mergeCrossingIxs[isRowAxis ? "rows" : "columns"].has(index);
}

/** The top left places of the merged cells that a line runs through. */
export function areasAcross({ meta }: TableNode, { isRowAxis, index }: GridLine): EffectiveCellMeta[] {
  const behind = isRowAxis
    ? (meta.matrix[index] ?? [])
    : meta.matrix.flatMap((_, row) => meta.metaAt(row, index) ?? []);
  const origins = new Set(behind.map(({ origin }) => origin));
  return [...origins].filter((origin) => (isRowAxis ? origin.rowIndex : origin.gridColumn) < index);
}

/**
 * Some files mark a cell as merged with a neighbour that it doesn't fit, and it shows on its own. The mark goes before
 * the table changes, or the cell might find a neighbour that does fit, and vanish with its text.
 */
export function dropFalseSpans({ meta }: TableNode): void {
  for (const place of meta.metaByCell.values()) {
    const { continuesLeft, continuesAbove } = place.positionNode;
    if (continuesLeft || continuesAbove) setSpan(place.positionNode, place);
  }
}

/** A cell only stores whether it is covered. */
function setSpan(cell: TableCellNode, { colSpan, rowSpan }: CellSpanSize): void {
  trackingSwitch.plain.updateElement(cell, { colSpan: Math.min(colSpan, 1), rowSpan: Math.min(rowSpan, 1) });
}
