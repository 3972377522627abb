/**
 * Unconfirmed edits, grouped by transmission. The id is `null` for edits that haven't been taken for a transmission. A
 * changed edit is a new object, so that only new objects have to be written.
 */
export type OfflineQueue = readonly (readonly [transmissionId: string | null, edits: readonly unknown[]])[];

/** The unsent edits of a document in one web page, which are restored if it is closed too early. */
export interface OfflineRecord {
  readonly stableTabId: string;
  readonly documentId: string;
  readonly origin: "offline";
  readonly sessionId: string;
  readonly lastBundleId?: number | undefined;
  readonly timeline: number;
  /** The snapshot from which the web page has loaded the document. */
  readonly snapshotSessionId?: string | undefined;
  readonly snapshotIndex: number;
  readonly snapshotBundleId: number;
  /** The time of the user's last change, in milliseconds since 1970. */
  readonly ts: number;
  /** Whether this is the only web page of the document that can be edited offline. */
  readonly offlineEditor: boolean;
  readonly queue: OfflineQueue;
  /** Whether the edits can't be restored, and are only kept for the user to copy their text. */
  readonly isSetAside?: boolean;
}

export function countOfflineEdits(queue: OfflineQueue): number {
  return queue.reduce((count, [, edits]) => count + edits.length, 0);
}
