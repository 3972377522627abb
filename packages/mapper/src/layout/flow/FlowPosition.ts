import type { ModelTreeNode, ParagraphNode, TableCellNode, TableNode } from "@zorvy/zizove";

/** The position where text continues that didn't fit in a region. */
export type FlowPosition = ParagraphFlowPosition | TableFlowPosition;

export interface ParagraphFlowPosition {
  readonly block: ParagraphNode;
  /** The index in the text of the paragraph. */
  readonly at: number;
}

export interface TableFlowPosition {
  readonly block: TableNode;
  readonly row: number;
  /** The cells whose text has started before this position. `undefined` for cells without any further text. */
  readonly cells: ReadonlyMap<TableCellNode, FlowPosition | undefined>;
}

export function isTableFlowPosition(position: FlowPosition): position is TableFlowPosition {
  return "row" in position;
}

/** Returns the start of a paragraph or table. */
export function startOfBlock(block: ModelTreeNode): FlowPosition {
  return { block: block as ParagraphNode, at: 0 };
}

export function isSameFlowPosition(a: FlowPosition | undefined, b: FlowPosition | undefined): boolean {
  if (a === b) return true;
  if (!a || !b || a.block !== b.block) return false;
  if (!isTableFlowPosition(a) || !isTableFlowPosition(b))
    return !isTableFlowPosition(a) && !isTableFlowPosition(b) && a.at === b.at;
  if (a.row !== b.row || a.cells.size !== b.cells.size) return false;
  for (const [cell, position] of a.cells)
    if (!b.cells.has(cell) || !isSameFlowPosition(position, b.cells.get(cell))) return false;
  return true;
}
