import { viewport } from "@zorvy/graphics";
import {
  caretBoxOf,
  columnOfLine,
  findFirstLine,
  findLineAboveOrBelow,
  getCursorByOffset,
  hitPage,
  type PlacedLine,
} from "@zorvy/mapper";
import type { MapperCursor } from "@zorvy/zizove";
import {
  characterAfter,
  endOf,
  isAtStartOfParagraph,
  nextPosition,
  paragraphOf,
  previousPosition,
  startOf,
  toCaretPosition,
} from "../../positions/positions.ts";
import { compareCursors } from "../../positions/rangeBetween.ts";
import { documentView } from "../../view/DocumentView.ts";
import { layOutAndFindCursor, visibleHeight } from "../screen/findOnPages.ts";
import { wordMoveTarget } from "../words.ts";

/** Forward or backward in the text. */
export type StepDirection = 1 | -1;

/** The target of a move, and the horizontal position that the next move up or down preserves. */
export interface MoveTarget {
  readonly cursor: MapperCursor | undefined;
  readonly preservedX?: number;
}

/** A way to move the caret. The target has no cursor if the caret can't move further. */
export type CaretMove = (from: MapperCursor, step: StepDirection, preservedX: number | undefined) => MoveTarget;

export const byCharacter: CaretMove = (from, step) => ({
  cursor: step > 0 ? nextPosition(from) : previousPosition(from),
});

export const byWord: CaretMove = (from, step) => ({ cursor: wordMoveTarget(from, step > 0 ? "right" : "left") });

/** Moves to the start of the next paragraph, or backward to the start of this one or of the previous one. */
export const byParagraph: CaretMove = (from, step) => {
  const end = endOf(paragraphOf(from));
  if (step > 0) return { cursor: nextPosition(end) ?? end };
  const inside = isAtStartOfParagraph(from) ? previousPosition(from) : from;
  return { cursor: inside && startOf(paragraphOf(inside)) };
};

export const toEdgeOfStory: CaretMove = ({ node }, step) => ({
  cursor: (step > 0 ? endOf : startOf)(node.closestRoot),
});

export const toEdgeOfLine: CaretMove = (from, step) => {
  const line = layOutAndFindCursor(from)?.line;
  return { cursor: line && cursorIn(line, step * Infinity) };
};

export const byLine: CaretMove = (from, step, preservedX) => {
  // The next page may have no text, so two more pages must be laid out.
  const shown = layOutAndFindCursor(from, step > 0 ? 2 : 0);
  if (!shown?.line) return byCharacter(from, step, undefined);
  const x = preservedX ?? shown.x - columnOfLine(shown.line).x;
  const line = findLineAboveOrBelow(documentView.layout.pages, shown.line, x, step);
  return { cursor: line && cursorIn(line, columnOfLine(line).x + x), preservedX: x };
};

/** Scrolls by one screen, and keeps the caret's position on the screen. */
export const byScreen: CaretMove = (from, step, preservedX) => {
  const shown = layOutAndFindCursor(from);
  const { builder, pages: view } = documentView;
  if (!shown?.line || !builder || !view || from.node.hasLocalRoot) return toEdgeOfStory(from, step, undefined);
  const left = columnOfLine(shown.line).x;
  const x = preservedX ?? shown.x - left;
  const start = view.toScrollPane(shown.pageIndex, { ...caretBoxOf(shown), x: left + x });
  const way = step * visibleHeight() * SCREEN_SHARE;
  const aim = () => view.findNearestPage({ x: start.x, y: start.y + start.height / 2 + way });
  builder.layOutUntil(() => builder.layout.isLayoutReadyThrough(aim().index + 1));
  viewport.scrollBy({ x: 0, y: way }, "instant");
  const { index, point } = aim();
  const { line, textCursor } = hitPage(builder.pages[index]!, point, from.node.closestRoot);
  if (textCursor && line !== shown.line) return { cursor: toCaretPosition(textCursor), preservedX: x };
  // No other line is near: the rest of the page is empty, or this is the last line.
  const next = byLine(from, step, x);
  return next.cursor ? next : toEdgeOfStory(from, step, undefined);
};

/** Moves to the start of the next page, or backward to the start of this one or of the previous one. */
export const pageStartTarget: CaretMove = (from, step) => {
  const shown = layOutAndFindCursor(from, step > 0 ? 2 : 0);
  const { pages } = documentView.layout;
  for (
    let index = (shown?.pageIndex ?? -2) + Math.max(0, step);
    !from.node.hasLocalRoot && pages[index];
    index += step
  ) {
    const line = findFirstLine(pages[index]!, from.node.closestRoot);
    const cursor = line && cursorIn(line, -Infinity);
    if (cursor && compareCursors(cursor, characterAfter(from).from)) return { cursor };
  }
  return toEdgeOfStory(from, step, undefined);
};

/** The remaining share stays visible, so that the reader keeps their orientation. */
const SCREEN_SHARE = 0.9;

function cursorIn({ line, x: left }: PlacedLine, x: number): MapperCursor | undefined {
  const cursor = getCursorByOffset(line, x - left);
  return cursor && toCaretPosition(cursor);
}
