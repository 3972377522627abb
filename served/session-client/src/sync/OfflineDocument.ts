import type { OfflineQueue } from "../offline/OfflineRecord.ts";
import type { SharedDocument } from "./SharedDocument.ts";

/** A document whose unsent edits can be stored and restored by another web page. */
export interface OfflineDocument extends SharedDocument {
  /** Returns all unconfirmed edits, including the latest keystroke. */
  captureQueue(): OfflineQueue;
  /**
   * Restores the unsent edits of a closed web page. The document must have exactly the bundles that the edits are based
   * on. If the edits of another closed web page were restored before, these are added after them.
   */
  restore(queue: OfflineQueue): void | Promise<void>;
  /** Returns the text that the user has written in these edits, in case they can't be restored. */
  textOf(queue: OfflineQueue): string;
}
