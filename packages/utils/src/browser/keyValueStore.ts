import { createStore, del, get, set, type UseStore } from "idb-keyval";

let opened: UseStore | undefined;

/** Opened on first use, because the main process has no IndexedDB. */
const store = () => (opened ??= createStore("zorvy-storage", "values"));

/** Stores structured values of a page by key in IndexedDB. */
export const keyValueStore = {
  getItem: <T = unknown>(key: string): Promise<T | undefined> => get<T>(key, store()),
  setItem: (key: string, value: unknown): Promise<void> => set(key, value, store()),
  removeItem: (key: string): Promise<void> => del(key, store()),
};
