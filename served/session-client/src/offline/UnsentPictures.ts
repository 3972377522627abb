import { logger } from "@zorvy/signals";
import { type DBSchema, type IDBPDatabase, openDB } from "idb";
import { RETENTION_MS } from "./OfflineDb.ts";

interface PicturesSchema extends DBSchema {
  pictures: {
    key: [documentId: string, id: string];
    value: { documentId: string; id: string; source: Blob; ts: number };
    indexes: { byTs: number };
  };
}

/**
 * Stores pictures that haven't been sent yet, so that they aren't lost when the web page is closed. Its methods never
 * reject; without storage they have no effect.
 */
export class UnsentPictures {
  #database: Promise<IDBPDatabase<PicturesSchema>> | undefined;

  constructor(private readonly documentId: () => string) {}

  async put(id: string, source: Blob): Promise<void> {
    await this.#attempt((database) => {
      const transaction = database.transaction("pictures", "readwrite");
      const putting = transaction.store.put({ documentId: this.documentId(), id, source, ts: Date.now() });
      // Commit explicitly, so that the picture is stored even if the web page is closed right now.
      transaction.commit();
      return Promise.all([putting, transaction.done]);
    });
  }

  async delete(id: string): Promise<void> {
    await this.#attempt((database) => database.delete("pictures", [this.documentId(), id]));
  }

  /** Returns the pictures of the document by id. */
  async getAll(): Promise<[id: string, source: Blob][]> {
    const documentId = this.documentId();
    const range = IDBKeyRange.bound([documentId], [documentId, []]);
    const stored = await this.#attempt((database) => database.getAll("pictures", range));
    return (stored ?? []).map(({ id, source }) => [id, source]);
  }

  async #attempt<T>(work: (database: IDBPDatabase<PicturesSchema>) => Promise<T>): Promise<T | undefined> {
    try {
      this.#database ??= openPictures();
      return await work(await this.#database);
    } catch (error) {
      logger.warn("Unsent pictures can't be stored", "offline", { error });
      return undefined;
    }
  }
}

async function openPictures(): Promise<IDBPDatabase<PicturesSchema>> {
  const database = await openDB<PicturesSchema>("zorvy-unsent-pictures", 1, {
    upgrade(database) {
      database.createObjectStore("pictures", { keyPath: ["documentId", "id"] }).createIndex("byTs", "ts");
    },
  });
  const old = await database.getAllKeysFromIndex("pictures", "byTs", IDBKeyRange.upperBound(Date.now() - RETENTION_MS));
  await Promise.all(old.map((key) => database.delete("pictures", key)));
  return database;
}
