import { service } from "@zorvy/signals";

const BLOCKED_EVENTS = ["keydown", "beforeinput", "pointerdown", "mousedown", "click", "contextmenu"];

/** Keeps the user's keys and pointer from the page, while one thing has to be dealt with first. */
export class InputBlocker {
  readonly #allowed = new Set<Element>();

  get isActive(): boolean {
    return this.#allowed.size > 0;
  }

  /** Lets input reach only this element and dialogs, until the returned function is called. */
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
    // A dialog holds the focus itself. Anywhere else Tab would lead it out.
    if (target.closest?.("[role=dialog]")) return;
    const isTab = event instanceof KeyboardEvent && event.key === "Tab";
    if (!isTab && [...this.#allowed].some((element) => element.contains(target))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
}

export const inputBlocker = service(InputBlocker);
