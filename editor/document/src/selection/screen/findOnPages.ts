import { activeHeaderFooter } from "@zorvy/core";
import { toastStore } from "@zorvy/design-system/core";
import { type Box, viewport } from "@zorvy/graphics";
import { caretBoxOf, type PageLayout, type ProjectedCursor, projectCursor } from "@zorvy/mapper";
import { untracked } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";
import type { CursorLike, Range } from "@zorvy/zizove";
import { documentView } from "../../view/DocumentView.ts";

/** The room that stays between the caret and the edge of what is seen, in pixels of the screen. */
export const MARGIN = 24;

/** A cursor on the pages that the screen shows. */
export interface ShownCursor extends ProjectedCursor {
  readonly pageIndex: number;
}

/**
 * Finds a cursor on the pages as they are, which may be behind the document. It is observed, and quick for what is near
 * the pages in sight. One in a header is found on the page where that is being edited.
 */
export function findOnPages(cursor: CursorLike): ShownCursor | undefined {
  const { builder, pages: view } = documentView;
  if (!builder || !view || cursor.node.destroyed) return undefined;
  const { pages, state, layout } = builder;
  const [first, last] = untracked(() => view.visiblePages);
  const near = activeHeaderFooter.page ?? first;
  const among = (from: number, to: number) => projectCursor(pages.slice(from, to + 1), cursor);
  // A paragraph that a key has just made is on no page yet. To look through all of them would cost more than the key.
  const isUntouched = state !== "failed" && !layout.isLayoutReadyThrough(0);
  const projection =
    (cursor.node.hasLocalRoot ? among(near, near) : undefined) ??
    (isUntouched ? among(Math.max(0, first - 1), last + 1) : projectCursor(pages, cursor, near));
  return projection && { ...projection, pageIndex: pages.indexOf(projection.page) };
}

/** Whether a cursor was found where it is now, and not on a page that has yet to be laid out anew. */
export function isSettled(shown: ShownCursor | undefined): boolean {
  const { state, layout } = documentView.builder!;
  return state !== "building" || (shown !== undefined && layout.isLayoutReadyThrough(shown.pageIndex));
}

/** Finds a cursor for a key that can't wait. The layout first catches up with it, and with so many pages behind it. */
export function findAtOnce(cursor: CursorLike, pagesBehind = 0): ShownCursor | undefined {
  const { builder } = documentView;
  builder?.layOutUntil(() => {
    const shown = findOnPages(cursor);
    return shown !== undefined && builder.layout.isLayoutReadyThrough(shown.pageIndex + pagesBehind);
  });
  return findOnPages(cursor);
}

/** A page as the document is now, laid out at once if it has to be. */
export function layOutPage(index: number): PageLayout | undefined {
  const { builder } = documentView;
  builder?.layOutUntil(() => builder.layout.isLayoutReadyThrough(index));
  return builder?.pages[index];
}

/** Where a cursor stands among the scrolling pages, or another box of its page. */
export function paneBoxOf(shown: ShownCursor, box = caretBoxOf(shown)): Box {
  return documentView.pages!.toScrollPane(shown.pageIndex, box);
}

/** How far down their pane the pages are seen, in pixels of the screen. Notices lie over its lower end. */
export function seenHeight(): number {
  return Math.max(viewport.viewport.height - toastStore.height, 0);
}

/**
 * Scrolls as little as needed to show what lies between two heights of the pane, or its beginning if it is too high.
 */
export function scrollIntoSight(top: number, bottom: number): void {
  const seen = viewport.viewport;
  const wanted = clamp(seen.y, Math.min(top, bottom - seenHeight()), top);
  if (wanted !== seen.y) viewport.scrollTo({ x: seen.x, y: Math.round(wanted) }, "instant");
}

/** With another height, whether it would be in a pane of that. */
export function isInSight(start: ShownCursor, end = start, height = seenHeight()): boolean {
  const [first, last] = [paneBoxOf(start), paneBoxOf(end)];
  // The end may stand in another column, and higher than the start.
  const [top, bottom] = [Math.min(first.y, last.y), Math.max(first.y + first.height, last.y + last.height)];
  const least = Math.min(first.height, MARGIN);
  return top + least <= viewport.viewport.y + height && bottom - least >= viewport.viewport.y;
}

/** Where a caret at a cursor is in the window. It has no width, and it is observed. */
export function screenBoxOf(cursor: CursorLike): Box | undefined {
  const shown = findOnPages(cursor);
  return shown && viewport.element && documentView.pages!.toScreen(shown.pageIndex, caretBoxOf(shown));
}

/** Where in the window a pop-up for a range belongs: at its beginning if it lies in one line, or else at its end. */
export function getCaretScreenPosition({ from, to }: Range, edge: "auto" | "end" = "auto"): Box | undefined {
  const [start, end] = [findOnPages(from), findOnPages(to)];
  return start && end && screenBoxOf(edge === "end" || start.line !== end.line ? to : from);
}
