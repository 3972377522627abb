import { service } from "@zorvy/signals";

/** Knows what it means that the document has the focus. */
export class DocumentFocus {
  /** What scrolls. It stands for the document as long as there is no `input`. */
  pane: HTMLElement | undefined;
  /** What takes the user's text. A context menu that is asked for by key opens beside it. */
  input: HTMLElement | undefined;

  /** Also while the focus is nowhere, as after a click on a bar. */
  get hasFocus(): boolean {
    const focused = document.activeElement;
    return focused === this.input || focused === this.pane || focused === document.body;
  }

  focus(): void {
    (this.input ?? this.pane)?.focus({ preventScroll: true });
  }
}

export const documentFocus = service(DocumentFocus);
