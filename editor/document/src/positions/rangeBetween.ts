import {
  CursorDirection,
  type CursorLike,
  comparePositions,
  Ordering,
  ParagraphGlyphIdentity,
  Range,
  RangeMode,
} from "@zorvy/zizove";
import {
  characterAfter,
  characterBefore,
  cursorAfter,
  isAtStartOfParagraph,
  offsetOf,
  paragraphMarkBefore,
  paragraphOf,
  toCaretPosition,
} from "./positions.ts";

export function caretRange(cursor: CursorLike): Range {
  const caret = toCaretPosition(cursor);
  return Range.fromAligned(caret, caret);
}

/** Returns the range between two positions of one story, or a caret at `head` if it would be empty. */
export function rangeBetween(anchor: CursorLike, head: CursorLike): Range {
  const isBackward = compareCursors(anchor, head) === Ordering.GT;
  const [start, end] = isBackward ? [head, anchor] : [anchor, head];
  const from = characterAfter(toCaretPosition(start)).from;
  const to = lastCharacterBefore(end);
  if (!to || comparePositions(from, to) === Ordering.GT) return caretRange(head);
  return new Range(from, to, isBackward ? RangeMode.RTL : RangeMode.LTR);
}

/** Compares the positions of two cursors, regardless of their affinity. */
export function compareCursors(a: CursorLike, b: CursorLike): Ordering {
  if (a.node === b.node) return Math.sign(offsetOf(a) - offsetOf(b)) as Ordering;
  return comparePositions({ node: a.node, index: 0 }, { node: b.node, index: 0 });
}

/**
 * Returns the right side of the character before a position. At the start of a paragraph, that is the mark of the
 * previous one.
 */
function lastCharacterBefore(end: CursorLike): CursorLike | undefined {
  if (ParagraphGlyphIdentity.is(end.node) && end.direction === CursorDirection.RIGHT) return end;
  const caret = toCaretPosition(end);
  const mark = isAtStartOfParagraph(caret) ? paragraphMarkBefore(paragraphOf(caret)) : undefined;
  return mark ? cursorAfter(mark) : characterBefore(caret)?.to;
}
