import {
  BreakIdentity,
  type CursorLike,
  forwardWalker,
  isHiddenByRevision,
  isHiddenOrDeleted,
  type MapperCursor,
  type ModelTreeNode,
  NoBreakHyphenIdentity,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type ParagraphNode,
  TabIdentity,
  TextIdentity,
} from "@zorvy/zizove";
import { editorSelection } from "../places/EditorSelection.ts";
import { before, isShown, paragraphOf, takesPlace, toCaret } from "../places/places.ts";
import { selectionReveal } from "../selection/screen/SelectionReveal.ts";

/** Where a link leads, and what stands there. */
export interface NavigationTarget {
  /** What the paragraph says. A picture or an empty line says nothing. */
  readonly text: string;
  readonly cursor: MapperCursor;
}

/** Nothing for a node that is gone, or that the reader doesn't see. */
export function getNavigationTarget(node: ModelTreeNode | undefined): NavigationTarget | undefined {
  if (!node || !isInSight(node)) return undefined;
  const cursor = toCaret(before(firstPlaceFrom(node)));
  return { text: visibleTextOf(paragraphOf(cursor)), cursor };
}

/** Whether a node stands in the document, and in nothing that is hidden. */
export function isInSight(node: ModelTreeNode): boolean {
  return !node.destroyed && node.hasRoot && isShown(node);
}

/**
 * The first thing to read from a node on, in its paragraph or, from between two, in the next one. A heading that begins
 * with a page break stands on the page behind that.
 */
export function firstPlaceFrom(start: ModelTreeNode): ModelTreeNode {
  const isInParagraph = ({ parent }: ModelTreeNode) => ParagraphIdentity.is(parent);
  let node = isInParagraph(start) ? start : (forwardWalker(start, isInParagraph) ?? start);
  while (!ParagraphGlyphIdentity.is(node) && (!takesPlace(node) || isHiddenByRevision(node) || leavesColumn(node))) {
    if (!node.nextSibling) break;
    node = node.nextSibling;
  }
  return node;
}

/** The words of a paragraph in one line. What is struck out counts only where no other words are left. */
export function visibleTextOf(paragraph: ParagraphNode): string {
  const shown = [...paragraph.effectiveChildren].filter(takesPlace);
  return wordsOf(shown.filter((node) => !isHiddenOrDeleted(node))) || wordsOf(shown);
}

function wordsOf(nodes: readonly ModelTreeNode[]): string {
  let text = "";
  for (const node of nodes) {
    if (TextIdentity.is(node)) text += node.value;
    else if (NoBreakHyphenIdentity.is(node)) text += "\u2011";
    else if (BreakIdentity.is(node) || TabIdentity.is(node)) text += " ";
  }
  return text.trim();
}

/** Puts the caret at a place, and scrolls that to the top. */
export function goTo(cursor: CursorLike): void {
  editorSelection.setCaret(cursor);
  selectionReveal.scrollToTop(cursor);
}

function leavesColumn(node: ModelTreeNode): boolean {
  return BreakIdentity.is(node) && (node.type === "page" || node.type === "column");
}
