/*
 * Renders the element of the sheet with its overlays and a vertical scroll bar, while the cells
 * and drawings are painted by objects that live outside React. Those objects are created in
 * `attach` when the element is mounted, and read their data from `sheetGridState`. The size of the
 * element flows into `scrollStore`, and the first rendered frame is reported to `workbookOpening`.
 * Painting starts at once, but typing and gestures wait for the document. All of it ends with the
 * function that `attach` returns.
 */
import { appStore, documentFocus, lazyComponent, Slot } from "@zorvy/editor-shared";
import { DrawingsLayer, GridRenderer } from "@zorvy/grid";
import { autorun, when } from "@zorvy/signals";
import { CellTextComponent } from "../cellEditor/CellTextComponent.ts";
import { CollaboratorLabels } from "../collaborators/CollaboratorLabels.tsx";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { gestures } from "../gestures/gestures.ts";
import { handleGestures } from "../gestures/handleGestures.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { workbookOpening } from "../grid/WorkbookOpening.ts";
import { ScrollBar } from "./ScrollBar.tsx";
import { sheetGridState } from "./SheetGridState.ts";
import { trackPointer } from "./trackPointer.ts";
import "./Grid.css";

const HiddenLineMarkers = lazyComponent(() => import("../view/HiddenLineMarkers.tsx"), "HiddenLineMarkers");
const FilterButtons = lazyComponent(() => import("../filters/FilterButtons.tsx"), "FilterButtons");
const ValueListButton = lazyComponent(() => import("../valueLists/ValueListButton.tsx"), "ValueListButton");

/** The cells of the active sheet. */
export function Grid() {
  // `attach` is the same function in each render. An inline one would make React tear down the
  // grid and build it again whenever this component renders.
  return (
    <div className="zrv-sheet-row">
      <article id="sheet" className="zrv-sheet" ref={attach} tabIndex={-1}>
        <HiddenLineMarkers kind="rows" />
        <HiddenLineMarkers kind="columns" />
        <FilterButtons />
        <ValueListButton />
        <CollaboratorLabels />
        <Slot name="overPages" />
      </article>
      <ScrollBar axis="y" />
    </div>
  );
}

function attach(element: HTMLElement): () => void {
  const renderer = new GridRenderer(sheetGridState);
  const drawings = new DrawingsLayer(sheetGridState);
  const measure = () => {
    alignToPixels(element, panesStore.pixelRatio);
    scrollStore.resize({ width: element.clientWidth, height: element.clientHeight });
  };
  const sizes = new ResizeObserver(measure);
  const end = new AbortController();
  // Measures at once, and again when the pixel ratio changes, which the observer of sizes doesn't
  // report.
  const stopFollowing = autorun(measure);
  sizes.observe(element);
  renderer.runInit();
  renderer.afterRender.once(() => workbookOpening.onFirstPaint());
  workbookOpening.renderer = renderer;
  drawings.runInit();
  element.append(renderer.element, drawings.element);
  trackPointer(element, end.signal);
  documentFocus.pane = element;
  // The place is read when this is called, and the returned function goes back to it later.
  documentFocus.rememberScrollPosition = () => {
    const place = scrollStore.currentScroll;
    return () => scrollStore.scrollTo(place);
  };
  const cellText = new CellTextComponent(element, () => !drawingsStore.selectedDrawing);
  // Until the document is loaded, all input is held back.
  const stopWaiting = when(
    () => appStore.isDocumentLoaded,
    () => {
      cellText.runInit();
      handleGestures(element, gestures, end.signal);
      documentFocus.focus();
    },
  );
  // A document that finishes loading after this point must not start the input, so the waiting is
  // stopped as well.
  return () => {
    end.abort();
    stopWaiting();
    stopFollowing();
    sizes.disconnect();
    renderer.destroy();
    drawings.destroy();
    cellText.destroy();
  };
}

/** Moves an element by less than a pixel to align it with the screen pixels. Otherwise all lines in it are blurred. */
function alignToPixels(element: HTMLElement, pixelRatio: number): void {
  // An earlier shift would be part of the measured place, so it is cleared first.
  element.style.translate = "";
  const { x, y } = element.getBoundingClientRect();
  // With a ratio of 2, a place of 10.3 is 20.6 screen pixels, which rounds to 21, or 10.5. The
  // shift is about 0.2.
  const [left, top] = [x, y].map((place) => Math.round(place * pixelRatio) / pixelRatio - place);
  if (left || top) element.style.translate = `${left}px ${top}px`;
}
