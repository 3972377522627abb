import { event, Initable, reaction } from "@zorvy/signals";
import type { PaneKey } from "../geometry/layOutPanes.ts";
import type { GridState } from "./GridState.ts";
import { PaneElement } from "./PaneElement.ts";

/**
 * Shows a sheet in an element. Nothing is painted when something changes: all changes wait for the next frame, and only the
 * layers are painted in it that show something of them.
 */
export class GridRenderer extends Initable {
  /** Put it into the window. It takes its size from what holds it. */
  readonly element = document.createElement("div");
  /** All that was to be painted is. */
  readonly afterRender = event();
  readonly #panes = new Map<PaneKey, PaneElement>();
  #frame: number | undefined;

  constructor(private readonly state: GridState) {
    super();
    this.element.className = "zrv-grid";
  }

  override init(): void {
    super.init();
    reaction(
      () => this.state.panes,
      () => this.#requestFrame(),
      { fireImmediately: true },
    );
    this.onDestroy(() => {
      if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
      for (const pane of this.#panes.values()) pane.destroy();
      this.element.remove();
    });
  }

  #requestFrame(): void {
    this.#frame ??= requestAnimationFrame(() => {
      this.#render();
      this.#frame = undefined;
    });
  }

  #render(): void {
    this.#keepPanes();
    for (const pane of this.#panes.values()) {
      pane.place();
      for (const layer of pane.layers) layer.draw();
    }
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
      const findPane = () => this.state.panes.find((pane) => pane.key === key)!;
      const pane = new PaneElement(this.state, findPane, () => this.#requestFrame());
      this.#panes.set(key, pane);
      this.element.append(pane.element);
    }
  }
}
