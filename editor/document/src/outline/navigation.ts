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
import { editorSelection } from "../positions/EditorSelection.ts";
import { canHoldCaret, cursorBefore, isDisplayed, paragraphOf, toCaretPosition } from "../positions/positions.ts";
import { selectionReveal } from "../selection/screen/SelectionReveal.ts";

/** The target of a link within the document. */
export interface NavigationTarget {
  /** The text of the paragraph. Empty if it contains only a picture or nothing. */
  readonly text: string;
  readonly cursor: MapperCursor;
}

/** Returns `undefined` if the node was deleted or is hidden. */
export function getNavigationTarget(node: ModelTreeNode | undefined): NavigationTarget | undefined {
  if (!node || !isNodeDisplayed(node)) return undefined;
  const cursor = toCaretPosition(cursorBefore(firstVisibleNodeFrom(node)));
  return { text: visibleTextOf(paragraphOf(cursor)), cursor };
}

/** Whether a node is in the document and not hidden. */
export function isNodeDisplayed(node: ModelTreeNode): boolean {
  return !node.destroyed && node.hasRoot && isDisplayed(node);
}

/**
 * Returns the first visible node from `start` on, in the same paragraph or, if `start` is between paragraphs, in the
 * next one. Skips a page break at the start of a heading, because the text is on the next page.
 */
export function firstVisibleNodeFrom(start: ModelTreeNode): ModelTreeNode {
  const isInParagraph = ({ parent }: ModelTreeNode) => ParagraphIdentity.is(parent);
  let node = isInParagraph(start) ? start : (forwardWalker(start, isInParagraph) ?? start);
  while (!ParagraphGlyphIdentity.is(node) && (!canHoldCaret(node) || isHiddenByRevision(node) || leavesColumn(node))) {
    if (!node.nextSibling) break;
    node = node.nextSibling;
  }
  return node;
}

/** Returns the text of a paragraph without line breaks. Includes deleted text only if there is no other. */
export function visibleTextOf(paragraph: ParagraphNode): string {
  const shown = [...paragraph.effectiveChildren].filter(canHoldCaret);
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

/** Moves the caret to a position, and scrolls that to the top. */
export function goToPosition(cursor: CursorLike): void {
  editorSelection.setCaret(cursor);
  selectionReveal.scrollToTop(cursor);
}

function leavesColumn(node: ModelTreeNode): boolean {
  return BreakIdentity.is(node) && (node.type === "page" || node.type === "column");
}
