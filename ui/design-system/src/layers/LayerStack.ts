import { action, observable, service } from "@zorvy/signals";

/** A dialog, menu or pop-up, as long as it is open. */
export interface Layer {
  /** Whether it keeps the user from all that lies below it. */
  readonly isModal: boolean;
  /** Escape was pressed while it lay on top. A layer that stays open shields those below it. */
  onEscape(): void;
  /** A press began there while it lay on top. */
  onPress?(target: EventTarget | null): void;
}

/** What lies open over a page, in the order in which it was opened. Escape goes to the newest, wherever the focus is. */
export class LayerStack {
  /** Puts the focus where the user works. A page with a document sets it; closing layers fall back on it. */
  focusDocument: () => void = () => {};
  readonly #layers: Layer[] = [];
  @observable.ref accessor #aboutPlace = 0;

  get isEmpty(): boolean {
    return !this.#layers.length;
  }

  /** While a dialog is open, the page's own keys rest. */
  get hasModal(): boolean {
    return this.#layers.some((layer) => layer.isModal);
  }

  /** Whether a menu, a form or a panel of a button is open, which will act on what is selected in the document. It is observed. */
  get countsOnPlace(): boolean {
    return this.#aboutPlace > 0;
  }

  /** Takes note of one, and returns the function that ends that. */
  @action.bound countOnPlace(): () => void {
    this.#aboutPlace++;
    return action(() => void this.#aboutPlace--);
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
    if (event.key !== "Escape" || event.isComposing) return;
    // Nobody else hears of it, or one press would close several things.
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!event.repeat) this.#layers.at(-1)!.onEscape();
  };

  readonly #handlePress = ({ target }: PointerEvent) => this.#layers.at(-1)!.onPress?.(target);
}

export const layerStack = service(LayerStack);
