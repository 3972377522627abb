import { type FramedRange, type Pane, rangeFrameNodes, SceneGraph } from "@zorvy/grid";
import { collectUnsubscribe, service } from "@zorvy/signals";
import { gridDataStore } from "./GridDataStore.ts";
import { scrollStore } from "./ScrollStore.ts";

/**
 * The objects painted over the cells of the active sheet, which each feature adds. They are removed with the service
 * that has added them, or by the returned function.
 */
export class SheetScene extends SceneGraph {
  override add(source: Parameters<SceneGraph["add"]>[0]): () => void {
    return collectUnsubscribe(super.add(source));
  }

  /** Adds frames around ranges. */
  addFrames(framedIn: (pane: Pane) => readonly FramedRange[]): () => void {
    return this.add((pane) =>
      rangeFrameNodes(framedIn(pane), { geometry: gridDataStore.geometry, zoom: scrollStore.zoom }, pane),
    );
  }
}

export const sheetScene = service(SheetScene);
