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
 * The places of a text. A cursor is a character and a side of it: the end of "abc" is the right of index 2. The same
 * place is the left of whatever follows, which shows elsewhere only where a line ends between the two.
 */

const { LEFT, RIGHT } = CursorDirection;

/** What one step of the caret goes over: from the left of its first code unit to the right of its last one. */
export interface Character {
  readonly from: MapperCursor;
  readonly to: MapperCursor;
}

/** How many code units of its node lie before a cursor. This is what instructions count. */
export function offsetOf({ index, direction }: CursorLike): number {
  return direction === RIGHT ? index + 1 : index;
}

/** The cursor behind so many code units of a node. */
export function cursorAt(node: ModelTreeNode, offset: number): MapperCursor {
  return offset > 0 ? new MapperCursor(node, offset - 1, RIGHT) : before(node);
}

export function before(node: ModelTreeNode): MapperCursor {
  return new MapperCursor(node, 0, LEFT);
}

export function behind(node: ModelTreeNode): MapperCursor {
  return new MapperCursor(node, node.size, RIGHT);
}

/** The node itself; for a field that counts as one character, its end. */
export function lastNodeOf(node: ModelTreeNode): ModelTreeNode {
  return node instanceof FieldLockNode && node.isAtomic && node.isAlive ? node.end : node;
}

/** The paragraph in which a cursor shows. Tracked changes can make one of several that are stored. */
export function paragraphOf({ node }: CursorLike): ParagraphNode {
  return (node.effectiveParent ?? node.parent) as ParagraphNode;
}

/** Whether the caret goes over the node: text that shows, a picture among it, the mark of a paragraph. */
export function takesPlace(node: ModelTreeNode): boolean {
  return !TableCellIdentity.is(node) && canHoldCursor(node);
}

/** The character to the right of a cursor, the paragraph's mark included. */
export function characterAfter(cursor: CursorLike): Character {
  const { node } = cursor;
  const offset = offsetOf(cursor);
  if (takesPlace(node) && (offset <= node.size || ParagraphGlyphIdentity.is(node))) return characterAt(node, offset);
  let next = node.effectiveInlineNextSibling;
  while (next && !takesPlace(next)) next = next.effectiveInlineNextSibling;
  return characterAt(next ?? paragraphOf(cursor).effectiveGlyphNode, 0);
}

/** The character to the left of a cursor. Nothing at the beginning of its paragraph. */
export function characterBefore(cursor: CursorLike): Character | undefined {
  const { node } = cursor;
  const offset = Math.min(offsetOf(cursor), node.size + 1);
  if (takesPlace(node) && offset > 0) return characterAt(node, offset - 1);
  let previous = node.effectiveInlinePrevSibling;
  while (previous && !takesPlace(previous)) previous = previous.effectiveInlinePrevSibling;
  return previous && characterAt(previous, previous.size);
}

function characterAt(node: ModelTreeNode, index: number): Character {
  if (!TextIdentity.is(node)) return { from: before(node), to: behind(node) };
  const [from, to] = graphemeAt(node.value, index);
  return { from: new MapperCursor(node, from, LEFT), to: cursorAt(node, to) };
}

export function isAtStartOfParagraph(cursor: CursorLike): boolean {
  return !characterBefore(cursor);
}

export function isAtEndOfParagraph(cursor: CursorLike): boolean {
  return ParagraphGlyphIdentity.is(characterAfter(cursor).from.node);
}

/** The mark of the paragraph that is read before a block, in a table if that is where it stands. */
export function markBefore(block: ModelTreeNode): ModelTreeNode | undefined {
  return backwardWalker(block, isShownPlace, { checkForStopPropagate: (node) => node === block });
}

/** The place one step to the left, in the paragraph above if need be. Nothing at the beginning of the story. */
export function placeBefore(cursor: CursorLike): MapperCursor | undefined {
  const character = characterBefore(cursor);
  if (character) return toCaret(character.from);
  const mark = markBefore(paragraphOf(cursor));
  return mark && before(mark);
}

/** The place one step to the right. Where a line ends there, it is the beginning of the next one. */
export function placeAfter(cursor: CursorLike): MapperCursor | undefined {
  const { to } = characterAfter(cursor);
  if (!ParagraphGlyphIdentity.is(to.node)) return characterAfter(to).from;
  const next = forwardWalker(to.node, isShownPlace);
  return next && toCaret(before(next));
}

/** The first place of a paragraph, or of the first one in a cell, a table or a story. */
export function startOf(node: ModelTreeNode): MapperCursor {
  return toCaret(before(node.head ?? node));
}

/** The last place of a paragraph, or of the last one in a cell, a table or a story. */
export function endOf(node: ModelTreeNode): MapperCursor {
  return toCaret(before(ParagraphIdentity.is(node) ? node.effectiveGlyphNode : findPlace(node.tail ?? node, "back")));
}

/** The nearest place where a caret can stand. It keeps leaning to its side where it can. */
export function toCaret(cursor: CursorLike): MapperCursor {
  const node = outsideAtomicField(cursor.node);
  const isLeaning = cursor.direction === RIGHT;
  const place = node === cursor.node ? cursor : before(node);
  if (!ParagraphIdentity.is(node.parent) || !isShown(node)) {
    const found = findPlace(node, isLeaning ? "back" : "forth");
    return toCaret(isLeaning ? behind(found) : before(found));
  }
  if (ParagraphGlyphIdentity.is(node)) return before(node);
  const left = isLeaning ? characterBefore(place)?.to : undefined;
  // Behind a break is the next line.
  return left && !BreakIdentity.is(left.node) ? left : characterAfter(place).from;
}

/** A field that counts as one character stands for all that is in it. */
function outsideAtomicField(node: ModelTreeNode): ModelTreeNode {
  if (!node.hasAnchorMeta) return node;
  return node.anchorMeta.findRef((anchor) => anchor instanceof FieldLockNode && anchor.isAtomic) ?? node;
}

/** Whether a node stands in nothing that tracked changes hide, nor in a cell that another one covers. */
export function isShown(node: ModelTreeNode): boolean {
  return !findAncestor(node, isHidden);
}

function isHidden(node: ModelTreeNode): boolean {
  return isHiddenByRevision(node) || isCoveredCell(node);
}

/** The nearest node of the story that takes a place, in one direction or else in the other. */
function findPlace(start: ModelTreeNode, direction: "forth" | "back"): ModelTreeNode {
  const [first, second] = direction === "forth" ? [forwardWalker, backwardWalker] : [backwardWalker, forwardWalker];
  return first(start, isShownPlace) ?? second(start, isShownPlace) ?? forwardWalker(start.closestRoot, isShownPlace)!;
}

function isShownPlace(node: ModelTreeNode): boolean {
  return takesPlace(node) && isShown(node);
}
