import { activeHeaderFooter } from "@zorvy/core";
import { toastStore } from "@zorvy/design-system/core";
import { type Box, viewport } from "@zorvy/graphics";
import { caretBoxOf, type PageLayout, type ProjectedCursor, projectCursor } from "@zorvy/mapper";
import { untracked } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";
import type { CursorLike, Range } from "@zorvy/zizove";
import { documentView } from "../../view/DocumentView.ts";

/** Minimum distance between the caret and the edge of the visible area, in screen pixels. */
export const REVEAL_MARGIN = 24;

/** A cursor with its position on the displayed pages. */
export interface ShownCursor extends ProjectedCursor {
  readonly pageIndex: number;
}

/**
 * Finds a cursor on the displayed pages, whose layout may be outdated. The result is observable. Fast if the cursor is
 * near the visible pages. A cursor in a header is found on the page where the header is being edited.
 */
export function findOnPages(cursor: CursorLike): ShownCursor | undefined {
  const { builder, pages: view } = documentView;
  if (!builder || !view || cursor.node.destroyed) return undefined;
  const { pages, state, layout } = builder;
  const [first, last] = untracked(() => view.visiblePages);
  const near = activeHeaderFooter.page ?? first;
  const among = (from: number, to: number) => projectCursor(pages.slice(from, to + 1), cursor);
  // A paragraph that was just created isn't on any page yet, and searching all pages for it would slow down typing.
  const isUntouched = state !== "failed" && !layout.isLayoutReadyThrough(0);
  const projection =
    (cursor.node.hasLocalRoot ? among(near, near) : undefined) ??
    (isUntouched ? among(Math.max(0, first - 1), last + 1) : projectCursor(pages, cursor, near));
  return projection && { ...projection, pageIndex: pages.indexOf(projection.page) };
}

/** Whether the layout of the page on which a cursor was found is up to date. */
export function isLayoutCurrent(shown: ShownCursor | undefined): boolean {
  const { state, layout } = documentView.builder!;
  return state !== "building" || (shown !== undefined && layout.isLayoutReadyThrough(shown.pageIndex));
}

/** Finds a cursor synchronously for a key. First completes the layout up to `pagesBehind` pages after the cursor. */
export function layOutAndFindCursor(cursor: CursorLike, pagesBehind = 0): ShownCursor | undefined {
  const { builder } = documentView;
  builder?.layOutUntil(() => {
    const shown = findOnPages(cursor);
    return shown !== undefined && builder.layout.isLayoutReadyThrough(shown.pageIndex + pagesBehind);
  });
  return findOnPages(cursor);
}

/** Returns a page with an up-to-date layout, which is completed synchronously if necessary. */
export function layOutPage(index: number): PageLayout | undefined {
  const { builder } = documentView;
  builder?.layOutUntil(() => builder.layout.isLayoutReadyThrough(index));
  return builder?.pages[index];
}

/** Returns the box of a cursor, or another box on the same page, relative to the scrolling content. */
export function paneBoxOf(shown: ShownCursor, box = caretBoxOf(shown)): Box {
  return documentView.pages!.toScrollPane(shown.pageIndex, box);
}

/** Returns the visible height of the pane in screen pixels, excluding the part that notifications cover. */
export function visibleHeight(): number {
  return Math.max(viewport.viewport.height - toastStore.height, 0);
}

/** Scrolls as little as possible to show the range between two vertical positions, or its start if it is too high. */
export function scrollToShow(top: number, bottom: number): void {
  const seen = viewport.viewport;
  const wanted = clamp(seen.y, Math.min(top, bottom - visibleHeight()), top);
  if (wanted !== seen.y) viewport.scrollTo({ x: seen.x, y: Math.round(wanted) }, "instant");
}

/** Whether the area between two cursors is at least partly visible, in a pane of the given height. */
export function isVisibleInPane(start: ShownCursor, end = start, height = visibleHeight()): boolean {
  const [first, last] = [paneBoxOf(start), paneBoxOf(end)];
  // The end may be in another column, and higher on the page than the start.
  const [top, bottom] = [Math.min(first.y, last.y), Math.max(first.y + first.height, last.y + last.height)];
  const least = Math.min(first.height, REVEAL_MARGIN);
  return top + least <= viewport.viewport.y + height && bottom - least >= viewport.viewport.y;
}

/** Returns the box of a caret in the window. Its width is 0. The result is observable. */
export function screenBoxOf(cursor: CursorLike): Box | undefined {
  const shown = findOnPages(cursor);
  return shown && viewport.element && documentView.pages!.toScreen(shown.pageIndex, caretBoxOf(shown));
}

/**
 * Returns the position in the window for a pop-up next to a range: at its start if it fits on one line, otherwise at
 * its end.
 */
export function getCaretScreenPosition({ from, to }: Range, edge: "auto" | "end" = "auto"): Box | undefined {
  const [start, end] = [findOnPages(from), findOnPages(to)];
  return start && end && screenBoxOf(edge === "end" || start.line !== end.line ? to : from);
}
