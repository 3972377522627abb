import type { AnchorRect } from "@zorvy/design-system/core";
import { layerStack } from "@zorvy/design-system/core";
import { event, service } from "@zorvy/signals";

/** The focus of the document, as opposed to fields, dialogs and toolbars. */
export class DocumentFocus {
  /** The scrolling element. It takes the focus of the document as long as there is no `input`. */
  pane: HTMLElement | undefined;
  /** The element at the caret that receives typed text. */
  input: HTMLElement | undefined;
  /** Whether the user is editing text in `input` with the browser's own caret and selection. */
  isEditingText = false;
  /** Whether a `HeldInput` is holding back all input. */
  isInputHeld = false;
  /** Fires before the focus moves to the document by keyboard. The previous element still has it. */
  readonly onEnter = event();

  /**
   * Whether the document has the focus. This includes the case that no element has it, for example after a click on a
   * toolbar, unless a dialog is open.
   */
  get hasFocus(): boolean {
    const focused = document.activeElement;
    return focused === this.input || focused === this.pane || (focused === document.body && !layerStack.hasModal);
  }

  /** The position of a menu that is opened by keyboard: the caret, or otherwise the middle of the visible area. */
  get anchor(): AnchorRect {
    if (this.input) return this.input.getBoundingClientRect().toJSON();
    const { x, y, width, height } = this.pane!.getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  }

  /**
   * Returns a function that restores the current scroll position. Replaced by editors whose pane has its own scrolling.
   */
  rememberScrollPosition = (): (() => void) => {
    const { pane } = this;
    const { scrollLeft = 0, scrollTop = 0 } = pane ?? {};
    return () => {
      pane?.scrollTo(scrollLeft, scrollTop);
      // The browser fires the scroll event only in the next frame.
      pane?.dispatchEvent(new Event("scroll"));
    };
  };

  enter(): void {
    this.onEnter.fire();
    this.focus();
  }

  focus(): void {
    (this.input ?? this.pane)?.focus({ preventScroll: true });
  }
}

export const documentFocus = service(DocumentFocus);
