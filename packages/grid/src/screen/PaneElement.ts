import type { Box, DrawingContext } from "@zorvy/graphics";
import { toA1Text } from "@zorvy/ranges";
import type { Task } from "@zorvy/utils";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { GridState } from "../scene/GridState.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";
import { CanvasLayer } from "./CanvasLayer.ts";
import { CellsLayer } from "./CellsLayer.ts";

/** Pixels by which frames and handles may extend beyond their cells. */
const MARGIN = 16;

/** The elements of a pane: its cells, and above them everything that changes independently. */
export class PaneElement {
  readonly element = document.createElement("div");
  readonly #cells: CellsLayer;
  readonly #scene: CanvasLayer;

  /** `findPane` reads observable state, because scrolling replaces the pane. */
  constructor(
    private readonly findPane: () => Pane | undefined,
    state: GridState,
    requestDraw: () => void,
  ) {
    this.element.className = "zrv-pane";
    this.#cells = new CellsLayer(state, requestDraw);
    this.#scene = new CanvasLayer({
      requestDraw,
      plan() {
        const pane = findPane();
        const nodes = pane ? state.scene.nodesIn(pane) : [];
        const { zoom, pixelRatio } = state;
        const area = pane && areaOf(nodes, pane, zoom, pixelRatio);
        return area && { ...area, pixelRatio, paint: (context) => paintNodes(context, nodes, area, zoom, pixelRatio) };
      },
    });
    this.element.append(...this.#cells.canvases, this.#scene.canvas);
  }

  /** Paints the cells for the first time, in steps. */
  *paintFirst(): Task<void> {
    const pane = this.findPane();
    if (pane) yield* this.#cells.paintFirst(pane);
  }

  /** Moves the element to its pane, and updates its layers. */
  draw(): void {
    const pane = this.findPane()!;
    const { x, y, width, height } = pane;
    this.element.dataset.range = toA1Text(pane.range);
    Object.assign(this.element.style, { translate: `${x}px ${y}px`, width: `${width}px`, height: `${height}px` });
    this.#cells.draw(pane);
    this.#scene.draw();
  }

  destroy(): void {
    this.#cells.destroy();
    this.#scene.destroy();
    this.element.remove();
  }
}

/**
 * Returns the area that nodes cover in a pane, in whole pixels of the device. It is usually a single cell, and a canvas
 * over the whole pane would cost more than everything else that an arrow key does.
 */
function areaOf(nodes: readonly SceneNode[], pane: Pane, zoom: number, pixelRatio: number): Box | undefined {
  const along = (start: "x" | "y", length: "width" | "height") => {
    const first = Math.min(...nodes.map((node) => node[start])) * zoom - MARGIN;
    const last = Math.max(...nodes.map((node) => node[start] + node[length])) * zoom + MARGIN;
    const from = Math.floor(Math.max(first, 0) * pixelRatio) / pixelRatio;
    return [from, Math.ceil(Math.min(last, pane[length]) * pixelRatio) / pixelRatio - from] as const;
  };
  const [[x, width], [y, height]] = [along("x", "width"), along("y", "height")];
  return width > 0 && height > 0 ? { x, y, width, height } : undefined;
}

function paintNodes(
  context: DrawingContext,
  nodes: readonly SceneNode[],
  { x, y }: Box,
  zoom: number,
  pixelRatio: number,
): void {
  context.translate(Math.round(-x * pixelRatio), Math.round(-y * pixelRatio));
  context.scale(zoom * pixelRatio, zoom * pixelRatio);
  for (const node of nodes) {
    context.save();
    node.renderer(context);
    context.restore();
  }
}
