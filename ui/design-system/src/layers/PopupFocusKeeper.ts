import { layerStack } from "./LayerStack.ts";

/**
 * Gives the focus back when a pop-up closes. Bars take no focus from a click, so for the pointer the opener is the
 * document, and for the keyboard it is the control that the user had walked to.
 */
export class PopupFocusKeeper {
  #opener: Element | null = null;
  #isReturnPending = false;

  /** To be called before the pop-up takes the focus. */
  rememberOpener(opener = document.activeElement): void {
    this.cancelReturn();
    this.#opener = opener === document.body ? null : opener;
  }

  isOpener(element: EventTarget | null): boolean {
    return element !== null && element === this.#opener;
  }

  /** Focuses the opener, or the document if the opener is gone or disabled. */
  returnFocus(): void {
    const opener = this.#opener;
    this.cancelReturn();
    this.#opener = null;
    if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    if (!opener || document.activeElement !== opener) layerStack.focusDocument();
  }

  /** Returns the focus once the pop-up is gone, which is before the next key, unless something else has it by then. */
  returnFocusLater(): void {
    this.#isReturnPending = true;
    queueMicrotask(() => {
      if (this.#isReturnPending && isFocusLost()) this.returnFocus();
    });
  }

  cancelReturn(): void {
    this.#isReturnPending = false;
  }
}

function isFocusLost(): boolean {
  // A pop-up that closes because the focus leaves it does so on the way, when no element has it.
  if (window.event instanceof FocusEvent && window.event.relatedTarget) return false;
  const focused = document.activeElement;
  // An element that was hidden keeps the focus until the next frame.
  return !focused || focused === document.body || !focused.checkVisibility();
}
