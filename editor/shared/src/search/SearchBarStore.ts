import { observable, service } from "@zorvy/signals";
import { documentFocus } from "../input/DocumentFocus.ts";

/** The state of the search bar. The rest of the search is loaded on demand. */
export class SearchBarStore {
  /** A new object each time the search is opened, so that the field of an open bar takes the focus again. */
  @observable.ref accessor opening: { readonly hasReplace: boolean } | undefined;
  /** The comment field that had the focus when the search was opened. */
  #written: HTMLTextAreaElement | undefined;

  get isOpen(): boolean {
    return this.opening !== undefined;
  }

  open({ hasReplace = this.opening?.hasReplace ?? false } = {}): void {
    const { activeElement: focused } = document;
    if (!focused?.closest("search"))
      this.#written = !documentFocus.hasFocus && focused instanceof HTMLTextAreaElement ? focused : undefined;
    this.opening = { hasReplace };
  }

  /** Closes the bar, and returns the focus to the comment field, or otherwise to the document at the match. */
  close(): void {
    const written = documentFocus.hasFocus ? undefined : this.#written;
    this.opening = undefined;
    documentFocus.focus();
    written?.focus({ preventScroll: true });
  }
}

export const searchBarStore = service(SearchBarStore);
