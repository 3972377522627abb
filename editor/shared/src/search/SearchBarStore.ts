import { observable, service } from "@zorvy/signals";
import { documentFocus } from "../input/DocumentFocus.ts";

/** Whether the search bar shows, and how much of it. This is all of the search that loads with the first page. */
export class SearchBarStore {
  /** Another object at each opening, also while the bar is open: its field takes the focus each time. */
  @observable.ref accessor opening: { readonly hasReplace: boolean } | undefined;

  get isOpen(): boolean {
    return this.opening !== undefined;
  }

  open({ hasReplace = this.opening?.hasReplace ?? false } = {}): void {
    this.opening = { hasReplace };
  }

  close(): void {
    this.opening = undefined;
    documentFocus.focus();
  }
}

export const searchBarStore = service(SearchBarStore);
