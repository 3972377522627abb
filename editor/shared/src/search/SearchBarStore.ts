import { observable, service } from "@zorvy/signals";
import { documentFocus } from "../input/DocumentFocus.ts";

/** Whether the search bar shows, and how much of it. This is all of the search that loads with the first page. */
export class SearchBarStore {
  /** Another object at each opening, also while the bar is open: its field takes the focus each time. */
  @observable.ref accessor opening: { readonly hasReplace: boolean } | undefined;
  /** The comment that the user was writing when he began to search. */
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

  /** Leads back to what the user was writing, or else to the document, which goes on at the match. */
  close(): void {
    const written = documentFocus.hasFocus ? undefined : this.#written;
    this.opening = undefined;
    documentFocus.focus();
    written?.focus({ preventScroll: true });
  }
}

export const searchBarStore = service(SearchBarStore);
