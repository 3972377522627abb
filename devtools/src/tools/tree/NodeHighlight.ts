import { type OverlayLayer, type Shape, shapesOf } from "@zorvy/core";
import { before, behind, endOf, startOf } from "@zorvy/document-editor/diagnostics";
import { readingPlace, selectionReveal } from "@zorvy/document-editor/view";
import { type PageLayout, rangeBoxes } from "@zorvy/mapper";
import { observable } from "@zorvy/signals";
import { type ModelTreeNode, ParagraphIdentity, Range } from "@zorvy/zizove";

/** Marks one node of the document on its pages. */
export class NodeHighlight implements OverlayLayer {
  readonly name = "devtools-node";
  readonly zIndex = 10;
  @observable.ref accessor node: ModelTreeNode | undefined;

  /** Marks a node in place of the one before, and scrolls to it unless it is in sight. */
  mark(node: ModelTreeNode | undefined): void {
    this.node = node;
    if (!node) return;
    const { from } = rangeOf(node);
    if (!readingPlace.hold(from)) selectionReveal.scrollToTop(from);
  }

  shapesOn(page: PageLayout): Shape[] {
    const { node } = this;
    if (!node?.hasRoot || node.destroyed) return [];
    return shapesOf(rangeBoxes(page, rangeOf(node)), "fill", "#FFB02066");
  }
}

function rangeOf(node: ModelTreeNode): Range {
  if (ParagraphIdentity.is(node.parent)) return new Range(before(node), behind(node));
  return new Range(startOf(node), behind(endOf(node).node));
}
