import type { ModelTreeNode, ParagraphNode, TableCellNode, TableNode } from "@zorvy/zizove";

/** The position where text continues that didn't fit in a region. */
export type FlowPlace = ParagraphPlace | TablePlace;

export interface ParagraphPlace {
  readonly block: ParagraphNode;
  /** The index in the text of the paragraph. */
  readonly at: number;
}

export interface TablePlace {
  readonly block: TableNode;
  readonly row: number;
  /** The cells whose text has started before this position. `undefined` for cells without any further text. */
  readonly cells: ReadonlyMap<TableCellNode, FlowPlace | undefined>;
}

export function isTablePlace(place: FlowPlace): place is TablePlace {
  return "row" in place;
}

/** Returns the start of a paragraph or table. */
export function beginningOf(block: ModelTreeNode): FlowPlace {
  return { block: block as ParagraphNode, at: 0 };
}

export function isSamePlace(a: FlowPlace | undefined, b: FlowPlace | undefined): boolean {
  if (a === b) return true;
  if (!a || !b || a.block !== b.block) return false;
  if (!isTablePlace(a) || !isTablePlace(b)) return !isTablePlace(a) && !isTablePlace(b) && a.at === b.at;
  if (a.row !== b.row || a.cells.size !== b.cells.size) return false;
  for (const [cell, place] of a.cells) if (!b.cells.has(cell) || !isSamePlace(place, b.cells.get(cell))) return false;
  return true;
}
