import { type Box, type DrawingContext, fontRegistry } from "@zorvy/graphics";
import { event, flowScheduler, Initable, logger, observable, reaction, when } from "@zorvy/signals";
import { startTimer, type Task } from "@zorvy/utils";
import type { PaneKey } from "../geometry/layOutPanes.ts";
import { loadHeaderFont, paintCorner, paintHeaderBand } from "../headers/paintHeaders.ts";
import type { GridState } from "../scene/GridState.ts";
import { CanvasLayer } from "./CanvasLayer.ts";
import { PaneElement } from "./PaneElement.ts";

/** How long the first painting may block the renderer before other tasks run. */
const SLICE_MS = 12;

/** Shows a sheet in an element. Changes are collected until the next frame, which only paints the affected layers. */
export class GridRenderer extends Initable {
  /** To be added to the window. Its size follows from the panes. */
  readonly element = document.createElement("div");
  /** Fired when everything is painted. */
  readonly afterRender = event();
  readonly #panes = new Map<PaneKey, PaneElement>();
  readonly #headers: CanvasLayer[] = [];
  @observable.ref accessor #hasHeaderFont = false;
  #frame: number | undefined;
  #hasPainted = false;

  constructor(private readonly state: GridState) {
    super();
    this.element.className = "zrv-grid";
  }

  override init(): void {
    super.init();
    this.#addHeaders();
    // Hidden until the first picture is complete, which would otherwise flicker.
    this.element.style.visibility = "hidden";
    when(
      () => this.state.isVisible,
      () => this.#begin(),
    );
    reaction(
      () => [this.state.panes, this.state.isVisible],
      () => this.#requestFrame(),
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

  /**
   * Paints the first picture in steps, because it needs code and fonts that aren't loaded yet and would block the
   * renderer for long.
   */
  #begin(): void {
    const flow = flowScheduler.createFlow(SLICE_MS, 1);
    const paint = async () => {
      try {
        await flowScheduler.add(flow, this.#paintFirst());
      } catch (error) {
        if (this.destroyed) return;
        logger.error("The first picture of the grid can't be painted in steps", "ui", { error });
      }
      // Without the fonts, the text would visibly change.
      await fontRegistry.whenLoaded();
      if (this.destroyed) return;
      this.#hasPainted = true;
      this.#render();
      this.element.style.visibility = "";
    };
    // Lets other tasks run first, because creating the grid may have taken long, too.
    const stopWaiting = startTimer(paint, 1);
    this.onDestroy(() => {
      stopWaiting();
      flowScheduler.cancel(flow);
    });
  }

  *#paintFirst(): Task<void> {
    for (const layer of this.#headers) {
      layer.draw();
      yield;
    }
    this.#keepPanes();
    for (const pane of this.#panes.values()) yield* pane.paintFirst();
  }

  #requestFrame(): void {
    if (!this.#hasPainted) return;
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
