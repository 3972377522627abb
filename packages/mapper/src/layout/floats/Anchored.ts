import type { ModelTreeNode } from "@zorvy/zizove";

/**
 * A floating picture where the text has brought it: what its own position may count from. Whatever holds the text moves
 * these places along, until they count from the page.
 */
export interface Anchored {
  readonly node: ModelTreeNode;
  /** The column or the cell around the text. */
  readonly columnX: number;
  readonly columnWidth: number;
  readonly paragraphY: number;
  /** The line with the anchor, and where in it the anchor stands. */
  readonly lineY: number;
  readonly characterX: number;
  readonly isInCell: boolean;
}

export function moveAnchored(anchored: Anchored, x: number, y: number): Anchored {
  return {
    ...anchored,
    columnX: anchored.columnX + x,
    characterX: anchored.characterX + x,
    paragraphY: anchored.paragraphY + y,
    lineY: anchored.lineY + y,
  };
}
