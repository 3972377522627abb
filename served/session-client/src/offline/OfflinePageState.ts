import type { OfflineQueue } from "./OfflineRecord.ts";

/** The state of a web page that offline editing depends on. All properties are observable. */
export interface OfflinePageState {
  /** `undefined` until the document has an address and its session has an id and a timeline. */
  readonly session: { readonly resourceUrl: string; readonly sessionId: string; readonly timeline: number } | undefined;
  /** The snapshot from which the web page has loaded the document. */
  readonly snapshot:
    | { readonly sessionId: string | undefined; readonly index: number; readonly bundleId: number }
    | undefined;
  readonly isOnline: boolean;
  readonly isViewMode: boolean;
  /**
   * Whether this is the only web page of the document that can be edited offline. `undefined` until one has been
   * chosen.
   */
  readonly isOfflineEditor: boolean | undefined;
  setOfflineEditor(isOfflineEditor: boolean | undefined): void;
}

/** The edits of a web page that the server hasn't confirmed. */
export interface UnsentEdits {
  /** The last bundle that the edits are based on. */
  readonly lastBundleId: number | undefined;
  captureQueue(): OfflineQueue;
  /**
   * Calls `listener` whenever the queue has changed, including changes by other users' edits. Returns a function that
   * stops this.
   */
  onChange(listener: () => void): () => void;
}
