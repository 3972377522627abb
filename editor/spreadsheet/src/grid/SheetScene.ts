import { type FramedRange, type Pane, rangeFrameNodes, SceneGraph } from "@zorvy/grid";
import { collectUnsubscribe, service } from "@zorvy/signals";
import { gridDataStore } from "./GridDataStore.ts";
import { scrollStore } from "./ScrollStore.ts";

/**
 * What lies over the cells of the active sheet. Each feature adds its own. That goes with the service that has added
 * it, or when the returned function is called.
 */
export class SheetScene extends SceneGraph {
  override add(source: Parameters<SceneGraph["add"]>[0]): () => void {
    return collectUnsubscribe(super.add(source));
  }

  /** Frames ranges in their colours. */
  addFrames(framedIn: (pane: Pane) => readonly FramedRange[]): () => void {
    return this.add((pane) =>
      rangeFrameNodes(framedIn(pane), { geometry: gridDataStore.geometry, zoom: scrollStore.zoom }, pane),
    );
  }
}

export const sheetScene = service(SheetScene);
