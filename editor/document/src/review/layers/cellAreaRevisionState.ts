import { type ModelTreeNode, peekOwnStyles, type RevisionNode } from "@zorvy/zizove";

/** The revisions that affect a cell: its own, and those of its row and table. */
export interface CellAreaRevisionState {
  readonly hasDelRevision: boolean;
  readonly hasInsRevision: boolean;
  /** Whether its formatting has changed and it isn't deleted. */
  readonly hasUpdateRevision: boolean;
  /** Whether any of these revisions is in the current group. */
  readonly isSelected: boolean;
}

export function cellAreaRevisionState(
  cell: ModelTreeNode,
  isInCurrentRevisionGroup: (revision: RevisionNode) => boolean,
): CellAreaRevisionState {
  const parts = [cell, cell.parent!, cell.parent!.parent!];
  const hasDelRevision = parts.some(({ del }) => del);
  const updates = parts.flatMap((part) => peekOwnStyles(part)?.change ?? []);
  return {
    hasDelRevision,
    hasInsRevision: parts.some(({ ins }) => ins),
    hasUpdateRevision: !hasDelRevision && updates.length > 0,
    isSelected: [...parts.flatMap(({ ins, del }) => [ins, del]), ...updates].some(
      (revision) => revision && isInCurrentRevisionGroup(revision),
    ),
  };
}
