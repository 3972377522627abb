import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";

/** The active sheet for whoever chooses its zoom. An active cell in sight stays there. */
export const zoomedSheet = {
  get zoom() {
    return scrollStore.zoom;
  },
  get zoomMin() {
    return scrollStore.zoomMin;
  },
  get zoomMax() {
    return scrollStore.zoomMax;
  },
  setZoom(zoom: number): void {
    const { activeCell } = selectionStore.current;
    const isInSight = panesStore.getPaneByPath(activeCell) !== undefined;
    scrollStore.setZoom(zoom);
    if (isInSight) scrollStore.updateScroll(activeCell);
  },
};
