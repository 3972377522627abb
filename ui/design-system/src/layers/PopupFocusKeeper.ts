import { layerStack } from "./LayerStack.ts";

/**
 * Restores the focus when a popup closes. Clicks on toolbars don't move the focus, so after a click it returns to the
 * document, and after a key to the control that opened the popup.
 */
export class PopupFocusKeeper {
  #opener: Element | null = null;
  #isReturnPending = false;

  /** Must be called before the popup takes the focus. */
  rememberOpener(opener = document.activeElement): void {
    this.cancelReturn();
    this.#opener = opener === document.body ? null : opener;
  }

  isOpener(element: EventTarget | null): boolean {
    return element !== null && element === this.#opener;
  }

  /** Focuses the opener, or the document if the opener is removed or disabled. */
  returnFocus(): void {
    const opener = this.#opener;
    this.cancelReturn();
    this.#opener = null;
    if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    if (!opener || document.activeElement !== opener) layerStack.focusDocument();
  }

  /** Restores the focus after the popup is removed, before the next key, unless another element has it by then. */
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
  // A popup that closes because the focus leaves it does so during the event, when no element has the focus.
  if (window.event instanceof FocusEvent && window.event.relatedTarget) return false;
  const focused = document.activeElement;
  // A hidden element keeps the focus until the next frame.
  return !focused || focused === document.body || !focused.checkVisibility();
}
