import { service } from "@zorvy/signals";

const BLOCKED_EVENTS = ["keydown", "beforeinput", "pointerdown", "mousedown", "click", "contextmenu"];

/** Blocks keys and the pointer while the user has to respond to a banner. */
export class InputBlocker {
  readonly #allowed = new Set<Element>();

  get isActive(): boolean {
    return this.#allowed.size > 0;
  }

  /** Limits input to this element and to dialogs, until the returned function is called. */
  blockOutside(element: Element): () => void {
    this.#allowed.add(element);
    for (const type of BLOCKED_EVENTS) window.addEventListener(type, this.#swallow, true);
    return () => {
      this.#allowed.delete(element);
      if (!this.isActive) for (const type of BLOCKED_EVENTS) window.removeEventListener(type, this.#swallow, true);
    };
  }

  readonly #swallow = (event: Event) => {
    const target = event.target as Element;
    // Dialogs keep the focus themselves. Elsewhere, Tab would move the focus out of the allowed element.
    if (target.closest?.("[role=dialog]")) return;
    const isTab = event instanceof KeyboardEvent && event.key === "Tab";
    if (!isTab && [...this.#allowed].some((element) => element.contains(target))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
}

export const inputBlocker = service(InputBlocker);
