/*
 * Hosts the element of a `PagesView` in a scrolling pane, and makes that pane the viewport and the
 * focus target.
 */
import type { PagesView } from "@zorvy/core";
import { documentFocus, Slot } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { useCallback } from "react";

/** The part of the window in which the pages scroll. */
export function Pages({ view }: { view: PagesView }) {
  // Must stay the same function between renders, or React would detach and attach the pane each
  // time.
  const attach = useCallback(
    (element: HTMLElement) => {
      element.prepend(view.element);
      viewport.activePane.setViewport(element);
      documentFocus.pane = element;
      documentFocus.focus();
      return () => viewport.activePane.setViewport(undefined);
    },
    [view],
  );
  return (
    <article className="zrv-scroll-pane" ref={attach} tabIndex={-1}>
      <Slot name="overPages" />
    </article>
  );
}
