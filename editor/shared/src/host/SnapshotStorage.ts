import { isPlainObject, keyValueStore, toVError } from "@zorvy/utils";

const MAIN = "main.json";

/** Where the pages of text documents keep theirs. */
export const documentSnapshotKeys = {
  snapshotStorageKey: "zrv-document-snapshot",
  oldSnapshotLocalStorageKey: "zrv-snapshot",
};

/** The files of a snapshot by their names. */
export interface Snapshot {
  readonly [MAIN]: unknown;
  readonly [name: string]: unknown;
}

/** Keeps one snapshot of a document for each kind of page, also when the page has gone. */
export class SnapshotStorage {
  readonly storageKey: string;
  readonly oldSnapshotLocalStorageKey: string | undefined;

  /** With the old key, what an earlier version has left in the local storage is moved here when it is first needed. */
  constructor(storageKey: string, oldSnapshotLocalStorageKey?: string) {
    this.storageKey = storageKey;
    this.oldSnapshotLocalStorageKey = oldSnapshotLocalStorageKey;
  }

  /** Takes a snapshot, its main file alone, or the JSON text of either. Rejects when it can't be kept. */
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
      // What can't be moved stays where it is.
      return undefined;
    }
  }
}

/** A snapshot in its full form, of any that `setItem` takes. */
export function readSnapshot(value: unknown): Snapshot {
  const content = typeof value === "string" ? JSON.parse(value) : value;
  return isPlainObject(content) && MAIN in content ? (content as Snapshot) : { [MAIN]: content };
}
