import { action, observable, service } from "@zorvy/signals";

/**
 * How long the edits of other users are delayed while a menu or form is open. Limited, because a user who leaves it
 * open wants to see their changes.
 */
const MAX_EDIT_DELAY_MS = 3000;

/** An open dialog, menu or popup. */
export interface Layer {
  /** Whether the user can't use the layers and the page below. */
  readonly isModal: boolean;
  /**
   * Called for Escape if this is the top layer. Lower layers never get the key, even if the layer stays open or has no
   * handler.
   */
  onEscape?: ((event: KeyboardEvent) => void) | undefined;
  /** Called for every press if this is the top layer. */
  onPress?(event: PointerEvent): void;
  /** Closes the whole menu and returns the focus immediately. Only defined for menus. */
  finish?(): void;
}

/**
 * The open layers of a page in the order of their opening. Escape is always handled by the newest one, wherever the
 * focus is.
 */
export class LayerStack {
  /** Focuses the document. Set by pages with a document, and called by closing layers if the previous focus is lost. */
  focusDocument: () => void = () => {};
  readonly #layers: Layer[] = [];
  @observable.ref accessor #aboutPlace = 0;

  get isEmpty(): boolean {
    return !this.#layers.length;
  }

  /** Whether an open layer handles Escape. Otherwise, the key is for the page. */
  get takesEscape(): boolean {
    return this.#layers.some(({ onEscape }) => onEscape);
  }

  /** Whether a modal dialog is open, which disables the page's keyboard shortcuts. */
  get hasModal(): boolean {
    return this.#layers.some((layer) => layer.isModal);
  }

  /** Closes an open menu before an action that isn't one of its rows. Returns whether a menu was open. */
  finishMenu(): boolean {
    const menu = this.#layers.findLast(({ finish }) => finish);
    menu?.finish?.();
    return menu !== undefined;
  }

  /** Whether an open menu or form will act on the current selection of the document. Observable. */
  get needsSelection(): boolean {
    return this.#aboutPlace > 0;
  }

  /**
   * Sets `needsSelection` until the returned function is called or a time limit has passed, after which the selection
   * may change.
   */
  @action.bound requireSelection(): () => void {
    this.#aboutPlace++;
    const end = action(() => {
      if (timer !== undefined) this.#aboutPlace--;
      clearTimeout(timer);
      timer = undefined;
    });
    let timer: ReturnType<typeof setTimeout> | undefined = setTimeout(end, MAX_EDIT_DELAY_MS);
    return end;
  }

  /** Adds a layer on top. Returns the function that removes it. */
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
    // Stops the event, because otherwise one press could close several layers, or cancel the edit of a cell.
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!event.repeat) this.#layers.at(-1)!.onEscape?.(event);
  };

  readonly #handlePress = (event: PointerEvent) => this.#layers.at(-1)!.onPress?.(event);
}

export const layerStack = service(LayerStack);
