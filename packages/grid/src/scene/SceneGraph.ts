import type { Box, DrawingContext } from "@zorvy/graphics";
import { observable } from "@zorvy/signals";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SceneTelemetry } from "./SceneTelemetry.ts";

/** Something that lies over the cells in one pane: a frame, a marker, a line that is dragged. */
export interface SceneNode extends Box {
  /** Paints it. The context's corner is that of the pane, and its lengths are pixels at zoom 1. */
  renderer(context: DrawingContext): void;
  /** The higher lies on top. The selection has 100. */
  readonly zIndex: number;
}

/** Returns what there is to see in a pane, in pixels at zoom 1 from its corner. All that it reads is observed. */
export type SceneSource = (pane: Pane) => readonly SceneNode[];

/** All that lies over the cells. Painting it never paints the cells. */
export class SceneGraph {
  @observable.ref accessor #sources: readonly SceneSource[] = [];
  /** Set by developers who want to follow what is painted. */
  telemetry: SceneTelemetry | undefined;

  /** Returns the function that takes the source away. */
  add(source: SceneSource): () => void {
    this.#sources = [...this.#sources, source];
    return () => {
      this.#sources = this.#sources.filter((other) => other !== source);
    };
  }

  /** In the order in which they are painted. */
  nodesIn(pane: Pane): readonly SceneNode[] {
    const nodes = this.#sources.flatMap((source) => source(pane)).sort((a, b) => a.zIndex - b.zIndex);
    this.telemetry?.notePainted(pane, nodes);
    return nodes;
  }
}
