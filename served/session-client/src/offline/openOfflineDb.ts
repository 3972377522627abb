import { withTimeout } from "@zorvy/utils";
import { type DBSchema, type IDBPDatabase, openDB } from "idb";
import type { OfflineRecord } from "./OfflineRecord.ts";
import type { StoredPiece, StoredRecord } from "./RecordStore.ts";

const NAME = "zorvy-offline-4";
const VERSION = 4;
const KEY = ["stableTabId", "documentId", "origin"];
const INDEXES = { byStableTabId: "stableTabId", byDocumentId: "documentId", byOrigin: "origin", byTs: "ts" } as const;

export type RecordKey = [stableTabId: string, documentId: string, origin: "offline" | number];

export interface OfflineSchema extends DBSchema {
  documents: {
    key: RecordKey;
    value: StoredRecord | StoredPiece;
    indexes: { byStableTabId: string; byDocumentId: string; byOrigin: string; byTs: number };
  };
}

export type OfflineConnection = IDBPDatabase<OfflineSchema>;

export interface OpenDatabaseOptions {
  timeout: number;
  /** Called when another web page needs a newer version of the database. */
  onOutdated: () => void;
  /** Called when the browser has closed the connection. */
  onClosed: () => void;
}

/**
 * Opens the database, which is shared by the web pages of all documents. A connection that opens after the timeout is
 * closed immediately.
 */
export async function openOfflineDb({
  timeout,
  onOutdated,
  onClosed,
}: OpenDatabaseOptions): Promise<OfflineConnection> {
  const opening = openDB<OfflineSchema>(NAME, VERSION, {
    async upgrade(database, oldVersion, _, transaction) {
      // Records of versions before 3 lack data that is needed now.
      const kept = oldVersion === 3 ? await transaction.objectStore("documents").getAll() : [];
      if (oldVersion) database.deleteObjectStore("documents");
      const store = database.createObjectStore("documents", { keyPath: KEY });
      for (const [name, path] of Object.entries(INDEXES)) store.createIndex(name as keyof typeof INDEXES, path);
      for (const record of kept as OfflineRecord[]) store.put({ ...record, origin: record.origin ?? "offline" });
    },
    blocking(_, __, event) {
      (event.target as IDBDatabase).close();
      onOutdated();
    },
    terminated: onClosed,
  });
  return withTimeout(opening, timeout, () => {
    opening.then((late) => late.close()).catch(() => {});
    return new DOMException(`OfflineDB open timed out after ${timeout}ms`, "TimeoutError");
  });
}
