import type { PagesView } from "@zorvy/core";
import { toastStore } from "@zorvy/design-system/core";
import { documentFocus, EditorPage, Slot } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { observer } from "@zorvy/signals/react";
import { useCallback } from "react";
import { documentView } from "../view/DocumentView.ts";

/** The scrolling pane with the pages. Its end can be scrolled above the notifications. */
const Pages = observer(({ view }: { view: PagesView }) => {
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
    <article className="zrv-scroll-pane" ref={attach} tabIndex={-1} style={{ paddingBottom: toastStore.height }}>
      <Slot name="overPages" />
    </article>
  );
});

/** The content of the window of a text document. */
export const DocumentPage = observer(() => {
  const { pages } = documentView;
  return <EditorPage>{pages && <Pages view={pages} />}</EditorPage>;
});
