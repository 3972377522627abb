import {
  type CommentRange,
  CommentRangeIdentity,
  type CursorLike,
  type ModelTreeNode,
  nodesBetween,
} from "@zorvy/zizove";
import { editorSelection } from "../places/EditorSelection.ts";
import { before, type Character, characterAfter, characterBefore, startOf } from "../places/places.ts";

/** The ranges of the comments about a node, the innermost first. */
export function assignedCommentRanges(node: ModelTreeNode): CommentRange[] {
  return node.anchorMeta.findRefs(CommentRangeIdentity.is) as CommentRange[];
}

/** The ranges that the caret stands in or at an edge of, or that the selection begins in. */
export function commentRangesAtCaret(): CommentRange[] {
  const { last } = editorSelection;
  const { isCaret } = last;
  const from = last.isCellRange ? startOf(last.from.node) : last.from;
  const [left, right] = [characterBefore(from)?.from.node, characterAfter(from).from.node];
  const begun: CommentRange[] = [];
  for (let node = left === right ? undefined : right.prevSibling; node && !node.length; node = node.prevSibling) {
    if (CommentRangeIdentity.is(node)) begun.push(node);
  }
  const around = [from.node, ...(isCaret && left ? [left] : [])].flatMap(assignedCommentRanges);
  return [...new Set([...begun, ...around])].filter(({ hasComment }) => hasComment);
}

/** Whether a range of the document has no text. */
export function isEmptyRange(range: CommentRange): boolean {
  if (range.destroyed || !range.hasRoot) return false;
  let next = range.nextSibling;
  while (next && next !== range.end && !next.length) next = next.nextSibling;
  return next !== undefined && next === range.end;
}

/** The text that a comment is about: what was inserted later, as a tracked change, is none of it. */
export function firstTextIn(range: CommentRange): ModelTreeNode[] {
  const { date } = range.comment;
  const isLater = ({ ins }: ModelTreeNode) => date !== undefined && ins?.date !== undefined && ins.date > date;
  return [...nodesBetween(range, range.end)].filter((node) => node.length > 0 && !isLater(node));
}

/** Whether a range has no text but what is marked as deleted. */
export function hasOnlyDeleted(range: CommentRange): boolean {
  const text = [...nodesBetween(range, range.end)].filter(({ length }) => length > 0);
  return text.length > 0 && text.every(({ del }) => del);
}

/** The text that a range is about. */
export function anchorSpan(range: CommentRange): { from: CursorLike; to: CursorLike } {
  return { from: before(range), to: before(range.end) };
}

/** The character at a place, or else the last one before it in its paragraph that isn't blank. */
export function lastNonBlankCharacter(cursor: CursorLike): Character | undefined {
  const isBlank = ({ from: { node, index } }: Character) => !(node as { value?: string }).value?.[index]?.trim();
  let character: Character | undefined = characterAfter(cursor);
  while (character && isBlank(character)) character = characterBefore(character.from);
  return character;
}
