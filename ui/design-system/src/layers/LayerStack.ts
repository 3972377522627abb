import { action, observable, service } from "@zorvy/signals";

/**
 * How long the edits of other users wait for an open menu or form. A user who leaves it open wants to see what they do.
 */
const PATIENCE_MS = 3000;

/** A dialog, menu or pop-up, as long as it is open. */
export interface Layer {
  /** Whether it keeps the user from all that lies below it. */
  readonly isModal: boolean;
  /** Escape was pressed while it lay on top. A layer that stays open, or has no answer, shields those below it. */
  onEscape?: ((event: KeyboardEvent) => void) | undefined;
  /** A press began somewhere while it lay on top. */
  onPress?(event: PointerEvent): void;
  /** Only a menu has this. It closes all of the menu, and gives the focus back at once. */
  finish?(): void;
}

/**
 * What lies open over a page, in the order in which it was opened. Escape goes to the newest, wherever the focus is.
 */
export class LayerStack {
  /** Puts the focus where the user works. A page with a document sets it; closing layers fall back on it. */
  focusDocument: () => void = () => {};
  readonly #layers: Layer[] = [];
  @observable.ref accessor #aboutPlace = 0;

  get isEmpty(): boolean {
    return !this.#layers.length;
  }

  /** Whether Escape is for what is open. With nothing to close, it is meant for the page. */
  get takesEscape(): boolean {
    return this.#layers.some(({ onEscape }) => onEscape);
  }

  /** While a dialog is open, the page's own keys rest. */
  get hasModal(): boolean {
    return this.#layers.some((layer) => layer.isModal);
  }

  /** Closes a menu before something else is done than one of its rows. Returns whether one was open. */
  finishMenu(): boolean {
    const menu = this.#layers.findLast(({ finish }) => finish);
    menu?.finish?.();
    return menu !== undefined;
  }

  /**
   * Whether something has just been opened that will act on a place in the document, such as a menu or a form. It is
   * observed.
   */
  get countsOnPlace(): boolean {
    return this.#aboutPlace > 0;
  }

  /**
   * Takes note of that, and returns the function that ends it. It soon ends by itself, so the place may change all the
   * same.
   */
  @action.bound countOnPlace(): () => void {
    this.#aboutPlace++;
    const end = action(() => {
      if (timer !== undefined) this.#aboutPlace--;
      clearTimeout(timer);
      timer = undefined;
    });
    let timer: ReturnType<typeof setTimeout> | undefined = setTimeout(end, PATIENCE_MS);
    return end;
  }

  /** Lays a layer on top, and returns the function that takes it out again. */
  add(layer: Layer): () => void {
    if (this.isEmpty) {
      window.addEventListener("keydown", this.#handleKey, true);
      window.addEventListener("pointerdown", this.#handlePress, true);
    }
    this.#layers.push(layer);
    return () => {
      this.#layers.splice(this.#layers.indexOf(layer), 1);
      if (!this.isEmpty) return;
      window.removeEventListener("keydown", this.#handleKey, true);
      window.removeEventListener("pointerdown", this.#handlePress, true);
    };
  }

  readonly #handleKey = (event: KeyboardEvent) => {
    if (event.key !== "Escape" || event.isComposing || !this.takesEscape) return;
    // Nobody else hears of it, or one press would close several things, and a cell below would lose what was typed into
    // it.
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!event.repeat) this.#layers.at(-1)!.onEscape?.(event);
  };

  readonly #handlePress = (event: PointerEvent) => this.#layers.at(-1)!.onPress?.(event);
}

export const layerStack = service(LayerStack);
