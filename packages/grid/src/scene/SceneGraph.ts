import type { Box, DrawingContext } from "@zorvy/graphics";
import { observable } from "@zorvy/signals";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SceneTelemetry } from "./SceneTelemetry.ts";

/** An element over the cells in one pane, such as a frame, a marker or a dragged line. */
export interface SceneNode extends Box {
  /** Paints the node. The origin of the context is the corner of the pane, and its unit is a pixel at zoom 1. */
  renderer(context: DrawingContext): void;
  /** Higher nodes cover lower ones. The selection has 100. */
  readonly zIndex: number;
}

/** Returns the nodes in a pane, in pixels at zoom 1 from its corner. The observable state that it reads is tracked. */
export type SceneSource = (pane: Pane) => readonly SceneNode[];

/** All nodes over the cells. They are painted separately from the cells. */
export class SceneGraph {
  @observable.ref accessor #sources: readonly SceneSource[] = [];
  /** Set by developers to inspect what is painted. */
  telemetry: SceneTelemetry | undefined;

  /** Returns a function that removes the source. */
  add(source: SceneSource): () => void {
    this.#sources = [...this.#sources, source];
    return () => {
      this.#sources = this.#sources.filter((other) => other !== source);
    };
  }

  /** Returns the nodes in painting order. */
  nodesIn(pane: Pane): readonly SceneNode[] {
    const nodes = this.#sources.flatMap((source) => source(pane)).sort((a, b) => a.zIndex - b.zIndex);
    this.telemetry?.notePainted(pane, nodes);
    return nodes;
  }
}
