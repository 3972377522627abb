import type { OfflineQueue } from "./OfflineRecord.ts";

/** What offline editing needs of a page. All of it is observable. */
export interface OfflinePage {
  /** Is there once the document has an address, and its session an id and a timeline. */
  readonly session: { readonly resourceUrl: string; readonly sessionId: string; readonly timeline: number } | undefined;
  /** The file that the page was loaded from, as the last status of the session names it. */
  readonly snapshot:
    | { readonly sessionId: string | undefined; readonly index: number; readonly bundleId: number }
    | undefined;
  readonly isOnline: boolean;
  readonly isViewMode: boolean;
  /**
   * Whether this is the one page of the document that can be edited without a network. Nothing until the pages have
   * agreed on one.
   */
  readonly isOfflineEditor: boolean | undefined;
  setOfflineEditor(isOfflineEditor: boolean | undefined): void;
}

/** The edits of a page that the server hasn't confirmed. */
export interface UnsentEdits {
  /** The last bundle that they rest on. */
  readonly lastBundleId: number | undefined;
  captureQueue(): OfflineQueue;
  /** Calls a function whenever the queue has changed, also by the edits of others. Returns what ends that. */
  onChange(listener: () => void): () => void;
}
