import { compareNodes, type ModelTreeNode, Ordering, ParagraphIdentity, type TableCellNode } from "@zorvy/zizove";
import { emptyParagraphLike } from "../../editing/emptyParagraphLike.ts";
import { isStartMarker, markersIn, otherMarkerOf } from "../../editing/markers.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { firstParagraphOf } from "./newCells.ts";

/**
 * Returns a function that moves the content of a cell to the end of another one, within a command. An empty paragraph
 * remains in the source. If either cell was empty, its empty paragraph is deleted.
 */
export function moveCellContent(destination: TableCellNode, source: TableCellNode): () => void {
  const blocks = [...source.stableChildren];
  const emptyBlock = source.hasContent ? undefined : source.firstChild;
  return () => {
    const { plain } = trackingSwitch;
    const placeholder = emptyBlock ?? (destination.hasContent ? undefined : destination.firstChild);
    plain.insertChildElement(source, emptyParagraphLike(firstParagraphOf(source)), "prev");
    withMarkersInOrder(blocks, () => {
      for (const block of blocks) plain.moveToChildElement(destination, block, "prev");
    });
    if (placeholder) plain.deleteElement(placeholder);
  };
}

/**
 * Runs `move`, which moves some nodes. If a bookmark or comment range that extends beyond them would end before its
 * start, moves its end to its first paragraph.
 */
export function withMarkersInOrder(nodes: readonly ModelTreeNode[], move: () => void): void {
  const pairs = nodes
    .flatMap(markersIn)
    .map((mark) => (isStartMarker(mark) ? [mark, otherMarkerOf(mark)] : [otherMarkerOf(mark), mark]));
  move();
  for (const [start, end] of pairs) {
    if (!start || !end || compareNodes(start, end) !== Ordering.GT) continue;
    if (ParagraphIdentity.is(start.parent)) trackingSwitch.plain.moveToChildElement(start.parent, end, "prev");
    else trackingSwitch.plain.moveToElement(start, end);
  }
}
