import { isPlainObject, keyValueStore, toVError } from "@zorvy/utils";

const MAIN = "main.json";

/** The storage keys for text documents. */
export const documentSnapshotKeys = {
  snapshotStorageKey: "zrv-document-snapshot",
  oldSnapshotLocalStorageKey: "zrv-snapshot",
};

/** The files of a snapshot by name. */
export interface Snapshot {
  readonly [MAIN]: unknown;
  readonly [name: string]: unknown;
}

/** Stores one snapshot of a document for each editor. It is kept when the window is closed. */
export class SnapshotStorage {
  readonly storageKey: string;
  readonly oldSnapshotLocalStorageKey: string | undefined;

  /**
   * With `oldSnapshotLocalStorageKey`, the snapshot of an earlier version is moved from the local storage when it is
   * first needed.
   */
  constructor(storageKey: string, oldSnapshotLocalStorageKey?: string) {
    this.storageKey = storageKey;
    this.oldSnapshotLocalStorageKey = oldSnapshotLocalStorageKey;
  }

  /**
   * Stores a snapshot, which can also be given as its main file alone, or as the JSON string of either. Rejects if it
   * can't be stored.
   */
  async setItem(snapshot: unknown): Promise<void> {
    try {
      await keyValueStore.setItem(this.storageKey, readSnapshot(snapshot));
    } catch (error) {
      console.error("Error setting item in IndexedDB:", error);
      throw toVError(error);
    }
  }

  async getItem(): Promise<Snapshot | null> {
    const stored = (await keyValueStore.getItem(this.storageKey)) ?? (await this.#tryMigrateFromOldStorage());
    return isPlainObject(stored) ? readSnapshot(stored) : null;
  }

  removeItem(): Promise<void> {
    return keyValueStore.removeItem(this.storageKey);
  }

  async #tryMigrateFromOldStorage(): Promise<unknown> {
    const key = this.oldSnapshotLocalStorageKey;
    const old = key && localStorage.getItem(key);
    if (!old) return undefined;
    try {
      await this.setItem(old);
      localStorage.removeItem(key);
      return await keyValueStore.getItem(this.storageKey);
    } catch {
      // If moving fails, the old snapshot stays in place.
      return undefined;
    }
  }
}

/** Converts any value that `setItem` accepts to a snapshot. */
export function readSnapshot(value: unknown): Snapshot {
  const content = typeof value === "string" ? JSON.parse(value) : value;
  return isPlainObject(content) && MAIN in content ? (content as Snapshot) : { [MAIN]: content };
}
