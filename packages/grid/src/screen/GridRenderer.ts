import type { Box, DrawingContext } from "@zorvy/graphics";
import { event, Initable, observable, reaction } from "@zorvy/signals";
import type { PaneKey } from "../geometry/layOutPanes.ts";
import { loadHeaderFont, paintCorner, paintHeaderBand } from "../headers/paintHeaders.ts";
import type { GridState } from "../scene/GridState.ts";
import { CanvasLayer } from "./CanvasLayer.ts";
import { PaneElement } from "./PaneElement.ts";

/**
 * Shows a sheet in an element. Nothing is painted when something changes: all changes wait for the next frame, and only the
 * layers are painted in it that show something of them.
 */
export class GridRenderer extends Initable {
  /** Put it into the window. It takes its size from the panes. */
  readonly element = document.createElement("div");
  /** All that was to be painted is. */
  readonly afterRender = event();
  readonly #panes = new Map<PaneKey, PaneElement>();
  readonly #headers: CanvasLayer[] = [];
  @observable.ref accessor #hasHeaderFont = false;
  #frame: number | undefined;

  constructor(private readonly state: GridState) {
    super();
    this.element.className = "zrv-grid";
  }

  override init(): void {
    super.init();
    this.#addHeaders();
    reaction(
      () => [this.state.panes, this.state.isVisible],
      () => this.#requestFrame(),
      { fireImmediately: true },
    );
    this.onDestroy(() => {
      if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
      for (const part of [...this.#panes.values(), ...this.#headers]) part.destroy();
      this.element.remove();
    });
  }

  #addHeaders(): void {
    const { state } = this;
    const requestDraw = () => this.#requestFrame();
    const layer = (measure: () => Omit<Box, "x" | "y">, paint: (context: DrawingContext) => void) =>
      new CanvasLayer({
        requestDraw,
        isOpaque: true,
        plan: () => {
          void this.#hasHeaderFont;
          return { ...measure(), pixelRatio: state.pixelRatio, paint };
        },
      });
    const first = () => state.panes[0]!;
    const last = () => state.panes.at(-1)!;
    const rows = layer(
      () => ({ width: first().x, height: last().y + last().height - first().y }),
      (context) => paintHeaderBand(context, state, "rows"),
    );
    const columns = layer(
      () => ({ width: last().x + last().width, height: first().y }),
      (context) => {
        paintHeaderBand(context, state, "columns");
        paintCorner(context, state);
      },
    );
    this.#headers.push(rows, columns);
    rows.canvas.className = "zrv-row-headers";
    columns.canvas.className = "zrv-column-headers";
    this.element.append(rows.canvas, columns.canvas);
    void loadHeaderFont().then(() => {
      this.#hasHeaderFont = true;
    });
  }

  #requestFrame(): void {
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined;
      if (this.state.isVisible) this.#render();
    });
  }

  #render(): void {
    this.#keepPanes();
    for (const pane of this.#panes.values()) pane.draw();
    for (const layer of this.#headers) layer.draw();
    this.#headers[0]!.canvas.style.top = `${this.state.panes[0]!.y}px`;
    this.afterRender.fire();
  }

  #keepPanes(): void {
    const keys = this.state.panes.map(({ key }) => key);
    for (const [key, pane] of this.#panes) {
      if (keys.includes(key)) continue;
      pane.destroy();
      this.#panes.delete(key);
    }
    for (const key of keys) {
      if (this.#panes.has(key)) continue;
      const findPane = () => this.state.panes.find((pane) => pane.key === key);
      const pane = new PaneElement(findPane, this.state, () => this.#requestFrame());
      this.#panes.set(key, pane);
      this.element.append(pane.element);
    }
  }
}
