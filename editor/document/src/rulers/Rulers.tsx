/*
 * Lines the rulers up with the pages while these are scrolled and zoomed. The observed functions
 * collect measures at zoom 1, and the components then multiply them by the zoom and subtract the
 * scroll position. Both rulers draw their pages with `Scale` and `RulerMarks`, and the place of
 * the selection in `rulerStore` decides which page gets marks.
 */
import { contentAlignment } from "@zorvy/core";
import { useObserved } from "@zorvy/editor-shared/controls";
import { viewport } from "@zorvy/graphics";
import { observer } from "@zorvy/signals/react";
import type { MouseEvent, PointerEvent } from "react";
import { documentView } from "../view/DocumentView.ts";
import { addTabStop } from "./paragraphMarks.ts";
import { RulerMarks } from "./RulerMarks.tsx";
import { rulerStore } from "./RulerStore.ts";
import { Scale, snapToScale } from "./Scale.tsx";
import "./Rulers.css";

/** Keeps the focus in the document when a ruler is pressed. */
const keepFocus = (event: MouseEvent) => event.preventDefault();

/** The ruler above the current page. Its 0 is at the start of the column or cell. A click adds a tab stop. */
export const HorizontalRuler = observer(() => {
  const zoom = viewport.zoom.value;
  const shown = useObserved(() => {
    const { place } = rulerStore;
    const column = documentView.pages?.column;
    if (!place || !column) return undefined;
    const { x, width } = place.container;
    return { left: column.leftOf(place.pageIndex), length: place.page.width, origin: x, room: width };
  }, []);
  if (!shown) return null;

  // The rest, `length`, `origin` and `room`, goes to `Scale` as it is, still at zoom 1.
  const { left, ...scale } = shown;
  // The scroll position is in screen pixels already, so only `left` is multiplied: with an
  // alignment of 100, a `left` of 20, zoom 2 and a scroll position of 30, the page begins at 110.
  const x = Math.round(contentAlignment.left + left * zoom - viewport.viewport.x);
  const setTabStop = ({ button, clientX, currentTarget }: PointerEvent) => {
    // The rectangle of the page element includes its translation, so scrolling needs no correction
    // here. At zoom 1.5, a click 150 pixels from its left is at position 100.
    const position = (clientX - currentTarget.getBoundingClientRect().left) / zoom;
    if (button === 0) addTabStop(rulerStore.place!, snapToScale(position, scale.origin));
  };
  return (
    <div className="zrv-ruler" data-axis="horizontal" aria-hidden onMouseDown={keepFocus}>
      <div className="zrv-ruler-page" style={{ translate: `${x}px 0` }} onPointerDown={setTabStop}>
        <Scale axis="horizontal" zoom={zoom} {...scale} />
        <RulerMarks axis="horizontal" zoom={zoom} origin={scale.origin} />
      </div>
    </div>
  );
});

/** The rulers of all visible pages. Their 0 is at the top of the text. Only the current page has marks. */
export const VerticalRuler = observer(() => {
  const indexes = useObserved(() => {
    const column = documentView.pages?.column;
    if (!column?.pages.length) return [];
    const { y, bottom } = viewport.viewport.zoomed;
    const first = column.indexAt(y);
    // Both ends are included: if the view begins on page 2 and ends on page 4, the length is 3 and
    // the indexes are 2, 3 and 4.
    return Array.from({ length: column.indexAt(bottom) - first + 1 }, (_, offset) => first + offset);
  }, []);
  return (
    <div className="zrv-ruler" data-axis="vertical" aria-hidden onMouseDown={keepFocus}>
      {indexes.map((index) => (
        <PageHeight key={index} index={index} />
      ))}
    </div>
  );
});

const PageHeight = observer(({ index }: { index: number }) => {
  const zoom = viewport.zoom.value;
  const shown = useObserved(() => {
    const { column } = documentView.pages!;
    const page = column.pages[index];
    // The index comes from the parent, and there may be no page for it any more, for example after
    // the document became shorter.
    if (!page) return undefined;
    const hasMarks = rulerStore.place?.pageIndex === index;
    return { top: column.topOf(index), hasMarks, length: page.height, origin: page.body.y, room: page.body.height };
  }, [index]);
  if (!shown) return null;

  const { top, hasMarks, ...scale } = shown;
  return (
    <div className="zrv-ruler-page" style={{ translate: `0 ${Math.round(top * zoom - viewport.viewport.y)}px` }}>
      <Scale axis="vertical" zoom={zoom} {...scale} />
      {hasMarks && <RulerMarks axis="vertical" zoom={zoom} origin={scale.origin} />}
    </div>
  );
});
