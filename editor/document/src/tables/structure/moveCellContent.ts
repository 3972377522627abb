import { compareNodes, type ModelTreeNode, Ordering, ParagraphIdentity, type TableCellNode } from "@zorvy/zizove";
import { emptyParagraphLike } from "../../editing/emptyParagraphLike.ts";
import { isOpening, marksIn, partnerOf } from "../../editing/pairs.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { firstParagraphOf } from "./newCells.ts";

/**
 * Returns a function that moves all that a cell holds to the end of another one, within a command. The source is left
 * with an empty paragraph, and one that was all of the destination, or all of the source, goes.
 */
export function moveCellContent(destination: TableCellNode, source: TableCellNode): () => void {
  const blocks = [...source.stableChildren];
  const emptyBlock = source.hasContent ? undefined : source.firstChild;
  return () => {
    const { plain } = trackingSwitch;
    const placeholder = emptyBlock ?? (destination.hasContent ? undefined : destination.firstChild);
    plain.insertChildElement(source, emptyParagraphLike(firstParagraphOf(source)), "prev");
    keepingPairsInOrder(blocks, () => {
      for (const block of blocks) plain.moveToChildElement(destination, block, "prev");
    });
    if (placeholder) plain.deleteElement(placeholder);
  };
}

/**
 * Runs what moves some nodes. A bookmark or a comment that reaches out of them, and would now end before it begins,
 * ends with its first paragraph.
 */
export function keepingPairsInOrder(nodes: readonly ModelTreeNode[], move: () => void): void {
  const pairs = nodes
    .flatMap(marksIn)
    .map((mark) => (isOpening(mark) ? [mark, partnerOf(mark)] : [partnerOf(mark), mark]));
  move();
  for (const [start, end] of pairs) {
    if (!start || !end || compareNodes(start, end) !== Ordering.GT) continue;
    if (ParagraphIdentity.is(start.parent)) trackingSwitch.plain.moveToChildElement(start.parent, end, "prev");
    else trackingSwitch.plain.moveToElement(start, end);
  }
}
