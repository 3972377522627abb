/**
 * Edits that the server hasn't confirmed, each behind the id of the transmission that they belong to, if there is one
 * yet. An edit that changes becomes another object: only new ones are written.
 */
export type OfflineQueue = readonly (readonly [transmissionId: string | null, edits: readonly unknown[]])[];

/** What one page keeps of a document in case that it is closed before the server has all edits. */
export interface OfflineRecord {
  readonly stableTabId: string;
  /** The address of the document on the server. */
  readonly documentId: string;
  readonly origin: "offline";
  readonly sessionId: string;
  readonly lastBundleId?: number | undefined;
  readonly timeline: number;
  /** The snapshot that the page was loaded from. */
  readonly snapshotSessionId?: string | undefined;
  readonly snapshotIndex: number;
  readonly snapshotBundleId: number;
  /** When the user last changed something here, in milliseconds since the epoch. */
  readonly ts: number;
  /** Whether this is the one page that goes on editing without a network. */
  readonly offlineEditor: boolean;
  readonly queue: OfflineQueue;
  /** The edits can't be put back into the document. They are there for the user to copy. */
  readonly isSetAside?: boolean;
}

export function countOfflineEdits(queue: OfflineQueue): number {
  return queue.reduce((count, [, edits]) => count + edits.length, 0);
}
