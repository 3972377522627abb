/*
 * Renders an empty element that scripts can focus, and lets its ref callback start a
 * `GridRenderer` inside it. The function that the callback returns ends the renderer and the
 * listeners when the element goes away. `attach` is defined outside the component, so rendering
 * again doesn't restart the grid.
 */
import { documentFocus } from "@zorvy/editor-shared";
import { GridRenderer } from "@zorvy/grid";
import { runInAction } from "@zorvy/signals";
import { panesStore } from "./PanesStore.ts";
import "./Grid.css";

/** The cells of the active sheet. */
export function Grid() {
  return <article className="zrv-sheet" ref={attach} tabIndex={-1} />;
}

function attach(element: HTMLElement): () => void {
  const renderer = new GridRenderer(panesStore);
  const sizes = new ResizeObserver(() =>
    runInAction(() => {
      panesStore.size = { width: element.clientWidth, height: element.clientHeight };
    }),
  );
  sizes.observe(element);
  renderer.runInit();
  element.append(renderer.element);
  // Not passive, because `scroll` calls `preventDefault`, which has no effect in passive
  // listeners.
  element.addEventListener("wheel", scroll, { passive: false });
  documentFocus.pane = element;
  documentFocus.focus();
  return () => {
    sizes.disconnect();
    element.removeEventListener("wheel", scroll);
    renderer.destroy();
  };
}

function scroll(event: WheelEvent): void {
  // Leaves the default action to the browser, which is usually zooming with Ctrl.
  if (event.ctrlKey || event.metaKey) return;
  event.preventDefault();
  const { zoom } = panesStore;
  panesStore.scrollBy({ x: event.deltaX / zoom, y: event.deltaY / zoom });
}
