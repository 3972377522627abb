import type { DrawingContext } from "@zorvy/graphics";
import { paintCells } from "../cells/paintCells.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import { CanvasLayer } from "./CanvasLayer.ts";
import type { GridState } from "./GridState.ts";

const SHEET_COLOR = "#ffffff";

/** What shows one pane: its cells, and above them what changes without the cells. */
export class PaneElement {
  readonly element = document.createElement("div");
  readonly layers: readonly CanvasLayer[];

  /** The pane is observed: another one takes its place whenever something is scrolled. */
  constructor(
    private readonly state: GridState,
    private readonly findPane: () => Pane,
    requestDraw: () => void,
  ) {
    this.element.className = "zrv-pane";
    const measure = () => ({ ...sizeOf(findPane()), pixelRatio: state.pixelRatio });
    this.layers = [
      new CanvasLayer({ measure, requestDraw, isOpaque: true, paint: (context) => this.#paintCells(context) }),
    ];
    this.element.append(...this.layers.map(({ canvas }) => canvas));
  }

  /** Puts the element where its pane lies. */
  place(): void {
    const { x, y, width, height } = this.findPane();
    Object.assign(this.element.style, { translate: `${x}px ${y}px`, width: `${width}px`, height: `${height}px` });
  }

  destroy(): void {
    for (const layer of this.layers) layer.destroy();
    this.element.remove();
  }

  #paintCells(context: DrawingContext): void {
    const { state } = this;
    const { origin, range, width, height } = this.findPane();
    const { model, sheet, geometry, zoom, pixelRatio, showsGridLines } = state;
    context.fillStyle = SHEET_COLOR;
    context.fillRect(0, 0, width * pixelRatio, height * pixelRatio);
    context.scale(zoom * pixelRatio, zoom * pixelRatio);
    paintCells(context, { model, sheet, geometry, origin, range, showsGridLines });
  }
}

const sizeOf = ({ width, height }: Pane) => ({ width, height });
