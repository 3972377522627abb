import { activeHeaderFooter } from "@zorvy/core";
import type { Point } from "@zorvy/graphics";
import { hitPage, type PageHit, type PageLayout } from "@zorvy/mapper";
import { toCaretPosition } from "../../positions/positions.ts";
import { documentView } from "../../view/DocumentView.ts";
import { activeStory } from "../activeStory.ts";

/** What is under the pointer. Its nodes are in the document, and `textCursor` is a valid caret position. */
export interface HitTarget extends PageHit {
  /** Has the pointer's position in the window, the buttons, the modifier keys and the number of clicks. */
  readonly originalEvent: MouseEvent;
  /** The page nearest to the pointer. */
  readonly page: PageLayout;
  readonly pageIndex: number;
  /** Relative to the top left corner of the page, at zoom 1. */
  readonly modelXY: Point;
  /** Relative to the scrolling content, in screen pixels. */
  readonly scrollPaneXY: Point;
}

/** Returns what is under the pointer in the story being edited, or `undefined` if there are no pages yet. */
export function hitTargetAt(event: MouseEvent): HitTarget | undefined {
  const { builder, pages: view } = documentView;
  if (!builder || !view?.column.pages.length) return undefined;
  const scrollPaneXY = view.fromScreen(event);
  builder.layOutUntil(() => builder.layout.isLayoutReadyThrough(view.findNearestPage(scrollPaneXY).index));
  const { index: pageIndex, point: modelXY } = view.findNearestPage(scrollPaneXY);
  const page = builder.pages[pageIndex]!;
  const hit = hitPage(page, modelXY, activeStory());
  const textCursor = cursorNear(hit, pageIndex, modelXY);
  return { ...hit, textCursor, originalEvent: event, page, pageIndex, modelXY, scrollPaneXY };
}

/** Whether Ctrl or Command is held. */
export function isPrimaryModifier({ ctrlKey, metaKey }: MouseEvent | KeyboardEvent): boolean {
  return ctrlKey || metaKey;
}

function cursorNear({ textCursor }: PageHit, pageIndex: number, { x, y }: Point) {
  const { pages } = documentView.builder!;
  const hitOn = (index: number) =>
    hitPage(
      pages[index]!,
      { x, y: index === pageIndex ? y : index < pageIndex ? pages[index]!.height : 0 },
      activeStory(),
    ).textCursor;
  const { page: edited } = activeHeaderFooter;
  let cursor = edited !== undefined && pages[edited] ? hitOn(edited) : textCursor;
  // A page may have no text in this story, or only notes.
  for (let index = pageIndex - 1; !cursor && index >= 0; index--) cursor = hitOn(index);
  return cursor && toCaretPosition(cursor);
}
