import { type IDBPDatabase, openDB } from "idb";

const STORE = "values";
let opened: Promise<IDBPDatabase> | undefined;

/** Opened on first use, because the main process has no IndexedDB. */
const database = () =>
  (opened ??= openDB("zorvy-storage", 1, {
    upgrade(created) {
      created.createObjectStore(STORE);
    },
  }));

/** Stores structured values by key in IndexedDB. */
export const keyValueStore = {
  getItem: async <T = unknown>(key: string): Promise<T | undefined> => (await database()).get(STORE, key),
  async setItem(key: string, value: unknown): Promise<void> {
    await (await database()).put(STORE, value, key);
  },
  removeItem: async (key: string): Promise<void> => (await database()).delete(STORE, key),
};
