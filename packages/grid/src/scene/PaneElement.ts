import type { DrawingContext } from "@zorvy/graphics";
import { paintCells } from "../cells/paintCells.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import { CanvasLayer } from "./CanvasLayer.ts";
import type { GridState } from "./GridState.ts";

const SHEET_COLOR = "#ffffff";

/** What shows one pane: its cells, and above them what changes without the cells. */
export class PaneElement {
  readonly element = document.createElement("div");
  readonly #layers: readonly CanvasLayer[];

  /** The pane is observed: another one takes its place whenever something is scrolled. */
  constructor(
    private readonly state: GridState,
    private readonly findPane: () => Pane | undefined,
    requestDraw: () => void,
  ) {
    this.element.className = "zrv-pane";
    const layer = (isOpaque: boolean, paint: (context: DrawingContext, pane: Pane) => void) =>
      new CanvasLayer({
        measure: () => ({ width: 0, height: 0, ...findPane(), pixelRatio: state.pixelRatio }),
        requestDraw,
        isOpaque,
        paint(context) {
          const pane = findPane();
          const scale = state.zoom * state.pixelRatio;
          context.scale(scale, scale);
          if (pane) paint(context, pane);
        },
      });
    this.#layers = [
      layer(true, (context, pane) => this.#paintCells(context, pane)),
      layer(false, (context, pane) => this.#paintScene(context, pane)),
    ];
    this.element.append(...this.#layers.map(({ canvas }) => canvas));
  }

  /** Puts the element where its pane lies, and brings its layers up to date. */
  draw(): void {
    const { x, y, width, height } = this.findPane()!;
    Object.assign(this.element.style, { translate: `${x}px ${y}px`, width: `${width}px`, height: `${height}px` });
    for (const layer of this.#layers) layer.draw();
  }

  destroy(): void {
    for (const layer of this.#layers) layer.destroy();
    this.element.remove();
  }

  #paintCells(context: DrawingContext, { origin, range, width, height }: Pane): void {
    const { model, sheet, geometry, zoom, showsGridLines } = this.state;
    context.fillStyle = SHEET_COLOR;
    context.fillRect(0, 0, width / zoom, height / zoom);
    paintCells(context, { model, sheet, geometry, origin, range, showsGridLines });
  }

  #paintScene(context: DrawingContext, pane: Pane): void {
    for (const node of this.state.scene.nodesIn(pane)) {
      context.save();
      node.renderer(context);
      context.restore();
    }
  }
}
