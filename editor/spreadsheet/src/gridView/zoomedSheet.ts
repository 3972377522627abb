import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";

/** The zoom of the active sheet for the zoom controls. A visible active cell stays visible. */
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
    const isActiveCellVisible = panesStore.getPaneByPath(activeCell) !== undefined;
    scrollStore.setZoom(zoom);
    if (isActiveCellVisible) scrollStore.updateScroll(activeCell);
  },
};
