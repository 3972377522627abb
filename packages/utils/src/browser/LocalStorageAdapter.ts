import { browserStorage } from "./browserStorage.ts";

/**
 * The `localStorage` that all renderers of the application share. If it is missing or full, values are dropped without
 * an error.
 */
export class LocalStorageAdapter {
  get length(): number {
    return browserStorage("localStorage")?.length ?? 0;
  }

  getItem(key: string): string | null {
    return browserStorage("localStorage")?.getItem(key) ?? null;
  }

  /** Returns whether the item was stored. */
  setItem(key: string, value: string): boolean {
    try {
      browserStorage("localStorage")?.setItem(key, value);
    } catch {
      return false;
    }
    return this.getItem(key) === value;
  }

  removeItem(key: string): void {
    browserStorage("localStorage")?.removeItem(key);
  }

  /**
   * Replaces an item by the result of `update`, which receives the current value, as another renderer may have changed
   * it. `null` removes the item.
   */
  updateItem(key: string, update: (current: string | null) => string | null): void {
    const updated = update(this.getItem(key));
    if (updated === null) this.removeItem(key);
    else this.setItem(key, updated);
  }

  key(index: number): string | null {
    return browserStorage("localStorage")?.key(index) ?? null;
  }

  /**
   * Calls the listener with the key of each item that another renderer changes, or `null` when it clears the storage.
   * Returns the function that unsubscribes.
   */
  subscribe(listener: (key: string | null) => void): () => void {
    const hear = ({ key }: StorageEvent) => listener(key);
    globalThis.addEventListener?.("storage", hear);
    return () => globalThis.removeEventListener?.("storage", hear);
  }
}

export const localStorageAdapter = new LocalStorageAdapter();
