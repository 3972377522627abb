import { activeHeaderFooter } from "@zorvy/core";
import type { Point } from "@zorvy/graphics";
import { hitPage, type PageHit, type PageLayout } from "@zorvy/mapper";
import { toCaret } from "../../places/places.ts";
import { documentView } from "../../view/DocumentView.ts";
import { activeStory } from "../activeStory.ts";

/** What is under the pointer. Its nodes are part of the document, and its cursor is one where a caret can stand. */
export interface HitTarget extends PageHit {
  /** It has the pointer's place in the window, the buttons, the keys that are held and the number of clicks. */
  readonly originalEvent: MouseEvent;
  /** The nearest page. */
  readonly page: PageLayout;
  readonly pageIndex: number;
  /** From the corner of that page, at zoom 1. */
  readonly modelXY: Point;
  /** Among the scrolling pages, in pixels of the screen. */
  readonly scrollPaneXY: Point;
}

/**
 * Looks at what an event of the pointer is over, in the story that is being edited. Nothing as long as there are no
 * pages.
 */
export function hitAt(event: MouseEvent): HitTarget | undefined {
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
  // A page may be blank, or have nothing but notes.
  for (let index = pageIndex - 1; !cursor && index >= 0; index--) cursor = hitOn(index);
  return cursor && toCaret(cursor);
}
