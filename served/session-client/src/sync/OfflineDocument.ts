import type { OfflineQueue } from "../offline/OfflineRecord.ts";
import type { SharedDocument } from "./SharedDocument.ts";

/** A document of which the unsent edits can outlive the page. */
export interface OfflineDocument extends SharedDocument {
  /** All edits that the server hasn't confirmed, up to the last letter. */
  captureQueue(): OfflineQueue;
  /**
   * Takes up what a closed page has left. The document has everything that this rests on, and nothing later of others.
   * There may be edits of another closed page, and these come behind.
   */
  restore(queue: OfflineQueue): void | Promise<void>;
  /** What the user has written there, for the case that it can't be restored. */
  textOf(queue: OfflineQueue): string;
}
