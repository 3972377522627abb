import { graphemeAt } from "@zorvy/graphics";
import {
  BreakIdentity,
  backwardWalker,
  CursorDirection,
  type CursorLike,
  canHoldCursor,
  FieldLockNode,
  findAncestor,
  forwardWalker,
  isCoveredCell,
  isHiddenByRevision,
  MapperCursor,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type ParagraphNode,
  TableCellIdentity,
  TextIdentity,
} from "@zorvy/zizove";

/**
 * Positions in text. A cursor is a character and one side of it: the end of "abc" is the right side of index 2. The
 * left side of the next character is the same position, but is displayed elsewhere if a line break is between the two.
 */

const { LEFT, RIGHT } = CursorDirection;

/**
 * The code units that the caret passes in one step, from the left side of the first one to the right side of the last
 * one.
 */
export interface Character {
  readonly from: MapperCursor;
  readonly to: MapperCursor;
}

/** Returns the number of code units of the node before the cursor. Instructions use these offsets. */
export function offsetOf({ index, direction }: CursorLike): number {
  return direction === RIGHT ? index + 1 : index;
}

/** Returns the cursor after `offset` code units of a node. */
export function cursorAt(node: ModelTreeNode, offset: number): MapperCursor {
  return offset > 0 ? new MapperCursor(node, offset - 1, RIGHT) : cursorBefore(node);
}

export function cursorBefore(node: ModelTreeNode): MapperCursor {
  return new MapperCursor(node, 0, LEFT);
}

export function cursorAfter(node: ModelTreeNode): MapperCursor {
  return new MapperCursor(node, node.size, RIGHT);
}

/** Returns the node itself or, for a field that counts as one character, its end marker. */
export function lastNodeOf(node: ModelTreeNode): ModelTreeNode {
  return node instanceof FieldLockNode && node.isAtomic && node.isAlive ? node.end : node;
}

/** Returns the paragraph that displays the cursor. Revisions can display several stored paragraphs as one. */
export function paragraphOf({ node }: CursorLike): ParagraphNode {
  return (node.effectiveParent ?? node.parent) as ParagraphNode;
}

/** Whether the caret can be next to the node: visible text, an inline picture or a paragraph mark. */
export function canHoldCaret(node: ModelTreeNode): boolean {
  return !TableCellIdentity.is(node) && canHoldCursor(node);
}

/** Returns the character after a cursor, which can be the paragraph mark. */
export function characterAfter(cursor: CursorLike): Character {
  const { node } = cursor;
  const offset = offsetOf(cursor);
  if (canHoldCaret(node) && (offset <= node.size || ParagraphGlyphIdentity.is(node))) return characterAt(node, offset);
  let next = node.effectiveInlineNextSibling;
  while (next && !canHoldCaret(next)) next = next.effectiveInlineNextSibling;
  return characterAt(next ?? paragraphOf(cursor).effectiveGlyphNode, 0);
}

/** Returns the character before a cursor, or `undefined` at the start of its paragraph. */
export function characterBefore(cursor: CursorLike): Character | undefined {
  const { node } = cursor;
  const offset = Math.min(offsetOf(cursor), node.size + 1);
  if (canHoldCaret(node) && offset > 0) return characterAt(node, offset - 1);
  let previous = node.effectiveInlinePrevSibling;
  while (previous && !canHoldCaret(previous)) previous = previous.effectiveInlinePrevSibling;
  return previous && characterAt(previous, previous.size);
}

function characterAt(node: ModelTreeNode, index: number): Character {
  if (!TextIdentity.is(node)) return { from: cursorBefore(node), to: cursorAfter(node) };
  const [from, to] = graphemeAt(node.value, index);
  return { from: new MapperCursor(node, from, LEFT), to: cursorAt(node, to) };
}

export function isAtStartOfParagraph(cursor: CursorLike): boolean {
  return !characterBefore(cursor);
}

export function isAtEndOfParagraph(cursor: CursorLike): boolean {
  return ParagraphGlyphIdentity.is(characterAfter(cursor).from.node);
}

/** Returns the mark of the last paragraph before a block. It can be in a table. */
export function paragraphMarkBefore(block: ModelTreeNode): ModelTreeNode | undefined {
  return backwardWalker(block, isShownPlace, { checkForStopPropagate: (node) => node === block });
}

/** Returns the previous position, also across paragraphs, or `undefined` at the start of the story. */
export function previousPosition(cursor: CursorLike): MapperCursor | undefined {
  const character = characterBefore(cursor);
  if (character) return toCaretPosition(character.from);
  const mark = paragraphMarkBefore(paragraphOf(cursor));
  return mark && cursorBefore(mark);
}

/** Returns the next position. At the end of a line, that is the start of the next line. */
export function nextPosition(cursor: CursorLike): MapperCursor | undefined {
  const { to } = characterAfter(cursor);
  if (!ParagraphGlyphIdentity.is(to.node)) return characterAfter(to).from;
  const next = forwardWalker(to.node, isShownPlace);
  return next && toCaretPosition(cursorBefore(next));
}

/** Returns the first position in a paragraph, cell, table or story. */
export function startOf(node: ModelTreeNode): MapperCursor {
  return toCaretPosition(cursorBefore(node.head ?? node));
}

/** Returns the last position in a paragraph, cell, table or story. */
export function endOf(node: ModelTreeNode): MapperCursor {
  return toCaretPosition(
    cursorBefore(ParagraphIdentity.is(node) ? node.effectiveGlyphNode : findPlace(node.tail ?? node, "back")),
  );
}

/** Returns the nearest position that the caret can have. Keeps the affinity if possible. */
export function toCaretPosition(cursor: CursorLike): MapperCursor {
  const node = outsideAtomicField(cursor.node);
  const isLeaning = cursor.direction === RIGHT;
  const position = node === cursor.node ? cursor : cursorBefore(node);
  if (!ParagraphIdentity.is(node.parent) || !isDisplayed(node)) {
    const found = findPlace(node, isLeaning ? "back" : "forth");
    return toCaretPosition(isLeaning ? cursorAfter(found) : cursorBefore(found));
  }
  if (ParagraphGlyphIdentity.is(node)) return cursorBefore(node);
  const left = isLeaning ? characterBefore(position)?.to : undefined;
  // After a line break, the position belongs to the next line.
  return left && !BreakIdentity.is(left.node) ? left : characterAfter(position).from;
}

/** Replaces a node in a field that counts as one character by that field. */
function outsideAtomicField(node: ModelTreeNode): ModelTreeNode {
  if (!node.hasAnchorMeta) return node;
  return node.anchorMeta.findRef((anchor) => anchor instanceof FieldLockNode && anchor.isAtomic) ?? node;
}

/** Whether neither revisions nor merged cells hide the node. */
export function isDisplayed(node: ModelTreeNode): boolean {
  return !findAncestor(node, isHidden);
}

function isHidden(node: ModelTreeNode): boolean {
  return isHiddenByRevision(node) || isCoveredCell(node);
}

/**
 * Returns the nearest node of the story that can hold the caret, first searching in `direction`, then in the other one.
 */
function findPlace(start: ModelTreeNode, direction: "forth" | "back"): ModelTreeNode {
  const [first, second] = direction === "forth" ? [forwardWalker, backwardWalker] : [backwardWalker, forwardWalker];
  return first(start, isShownPlace) ?? second(start, isShownPlace) ?? forwardWalker(start.closestRoot, isShownPlace)!;
}

function isShownPlace(node: ModelTreeNode): boolean {
  return canHoldCaret(node) && isDisplayed(node);
}
