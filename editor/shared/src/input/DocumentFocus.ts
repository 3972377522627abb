import type { AnchorRect } from "@zorvy/design-system/core";
import { layerStack } from "@zorvy/design-system/core";
import { event, service } from "@zorvy/signals";

/** Knows what it means that the document has the focus. */
export class DocumentFocus {
  /** What scrolls. It stands for the document as long as there is no `input`. */
  pane: HTMLElement | undefined;
  /** What takes the user's text. It stands at the caret. */
  input: HTMLElement | undefined;
  /** The user is typing in `input`, which can move its caret and select its text by itself. */
  isText = false;
  /** What the user does is kept for later, by a `HeldInput`. */
  isHeld = false;
  /** The user is about to come here by a key. What he leaves still has the focus. */
  readonly onEnter = event();

  /**
   * Also while the focus is nowhere, as after a click on a bar, unless a dialog has dropped it with a disabled button.
   */
  get hasFocus(): boolean {
    const focused = document.activeElement;
    return focused === this.input || focused === this.pane || (focused === document.body && !layerStack.hasModal);
  }

  /** Where a menu opens that was asked for by key: at the caret, or else in the middle of what is seen. */
  get anchor(): AnchorRect {
    if (this.input) return this.input.getBoundingClientRect().toJSON();
    const { x, y, width, height } = this.pane!.getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  }

  /**
   * Returns what brings the user back to the place that is seen now. A pane that doesn't scroll by itself has its own
   * way.
   */
  notePlace = (): (() => void) => {
    const { pane } = this;
    const { scrollLeft = 0, scrollTop = 0 } = pane ?? {};
    return () => {
      pane?.scrollTo(scrollLeft, scrollTop);
      // The browser would only tell of it in the next frame.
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
