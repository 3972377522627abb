import {
  type CommentRange,
  CommentRangeIdentity,
  type CursorLike,
  type ModelTreeNode,
  nodesBetween,
  type Range,
} from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { type Character, characterAfter, characterBefore, cursorBefore, startOf } from "../positions/positions.ts";
import { isWhollyIn } from "../positions/selectedNodes.ts";

/** Returns the comment ranges around a node, the innermost first. */
export function assignedCommentRanges(node: ModelTreeNode): CommentRange[] {
  return node.anchorMeta.findRefs(CommentRangeIdentity.is) as CommentRange[];
}

/**
 * Returns the comment ranges at the caret, including those that begin or end there, or at the start of the selection.
 */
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

/** Whether a comment range in the document contains no text. */
export function isEmptyRange(range: CommentRange): boolean {
  if (range.destroyed || !range.hasRoot) return false;
  let next = range.nextSibling;
  while (next && next !== range.end && !next.length) next = next.nextSibling;
  return next !== undefined && next === range.end;
}

/** Returns the text nodes that a comment is about, without revisions inserted after the comment. */
export function originalTextIn(range: CommentRange): ModelTreeNode[] {
  const { date } = range.comment;
  const isLater = ({ ins }: ModelTreeNode) => date !== undefined && ins?.date !== undefined && ins.date > date;
  return [...nodesBetween(range, range.end)].filter((node) => node.length > 0 && !isLater(node));
}

/** Whether all text in a range is marked as deleted. */
export function hasOnlyDeletedText(range: CommentRange): boolean {
  const text = [...nodesBetween(range, range.end)].filter(({ length }) => length > 0);
  return text.length > 0 && text.every(({ del }) => del);
}

/** Whether a comment range has text that isn't marked as deleted, and all of that is within `selection`. */
export function isRemainingTextSelected(range: CommentRange, selection: Range): boolean {
  const text = [...nodesBetween(range, range.end)].filter(({ length, del }) => length > 0 && !del);
  return text.length > 0 && text.every(isWhollyIn(selection));
}

/** Returns the positions at both ends of the text that a range is about. */
export function commentRangeEnds(range: CommentRange): { from: CursorLike; to: CursorLike } {
  return { from: cursorBefore(range), to: cursorBefore(range.end) };
}

/** Returns the character at a position or, if that is a space, the last other character before it in the paragraph. */
export function lastNonBlankCharacter(cursor: CursorLike): Character | undefined {
  const isBlank = ({ from: { node, index } }: Character) => !(node as { value?: string }).value?.[index]?.trim();
  let character: Character | undefined = characterAfter(cursor);
  while (character && isBlank(character)) character = characterBefore(character.from);
  return character;
}
