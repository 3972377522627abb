/*
 * Keeps a list of chosen nodes and turns it into filled shapes, one page at a time. Both halves
 * meet in the observable list: toggle assigns a new array to it, and shapesOn reads it to build
 * the boxes for a page. The same range of a node gives toggle its scroll position and shapesOn its
 * boxes.
 */
import { boxesToShapes, type OverlayLayer, type OverlayShape } from "@zorvy/core";
import { cursorAfter, cursorBefore, endOf, startOf } from "@zorvy/document-editor/diagnostics";
import { readingPosition, selectionReveal } from "@zorvy/document-editor/view";
import { type PageLayout, rangeBoxes } from "@zorvy/mapper";
import { observable } from "@zorvy/signals";
import { type ModelTreeNode, ParagraphIdentity, Range } from "@zorvy/zizove";

/** Highlights nodes in the document. */
export class NodeHighlight implements OverlayLayer {
  readonly name = "devtools-node";
  readonly zIndex = 10;
  @observable.ref accessor nodes: readonly ModelTreeNode[] = [];

  /** Highlights a node and scrolls to it unless it is visible, or removes its highlight. */
  toggle(node: ModelTreeNode): void {
    const others = this.nodes.filter((other) => other !== node);
    // Filtering drops nothing if the node wasn't listed, so equal lengths mean it is new. With [a,
    // b], toggling b leaves [a], and 1 differs from 2, so b is removed.
    const isNew = others.length === this.nodes.length;
    this.nodes = isNew ? [...others, node] : others;
    if (!isNew) return;
    const { from } = rangeOf(node);
    if (!readingPosition.hold(from)) selectionReveal.scrollToTop(from);
  }

  shapesOn(page: PageLayout): OverlayShape[] {
    // Nodes that have left the document stay in the list and are skipped here, because a range
    // needs a node that is still in place.
    return this.nodes
      .filter((node) => node.hasRoot && !node.destroyed)
      .flatMap((node) => boxesToShapes(rangeBoxes(page, rangeOf(node)), "fill", "#FFB02066"));
  }
}

function rangeOf(node: ModelTreeNode): Range {
  // A direct child of a paragraph is enclosed by the cursors on its two sides. Other nodes reach
  // from their start to behind the last node within them.
  if (ParagraphIdentity.is(node.parent)) return new Range(cursorBefore(node), cursorAfter(node));
  return new Range(startOf(node), cursorAfter(endOf(node).node));
}
