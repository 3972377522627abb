import { toA1Text } from "@zorvy/ranges";
import type { Pane } from "../geometry/layOutPanes.ts";
import { CanvasLayer } from "./CanvasLayer.ts";
import { CellsLayer } from "./CellsLayer.ts";
import type { GridState } from "./GridState.ts";

/** What shows one pane: its cells, and above them what changes without the cells. */
export class PaneElement {
  readonly element = document.createElement("div");
  readonly #cells: CellsLayer;
  readonly #scene: CanvasLayer;

  /** The pane is observed: another one takes its place whenever something is scrolled. */
  constructor(
    private readonly findPane: () => Pane | undefined,
    state: GridState,
    requestDraw: () => void,
  ) {
    this.element.className = "zrv-pane";
    this.#cells = new CellsLayer(state, requestDraw);
    this.#scene = new CanvasLayer({
      measure: () => ({ width: 0, height: 0, ...findPane(), pixelRatio: state.pixelRatio }),
      requestDraw,
      plan() {
        const pane = findPane();
        const nodes = pane ? state.scene.nodesIn(pane) : [];
        const scale = state.zoom * state.pixelRatio;
        if (!nodes.length) return undefined;
        return (context) => {
          context.scale(scale, scale);
          for (const node of nodes) {
            context.save();
            node.renderer(context);
            context.restore();
          }
        };
      },
    });
    this.element.append(...this.#cells.canvases, this.#scene.canvas);
  }

  /** Puts the element where its pane lies, and brings its layers up to date. */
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
