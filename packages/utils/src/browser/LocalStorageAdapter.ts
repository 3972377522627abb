import { browserStorage } from "./browserStorage.ts";

/**
 * The storage that all pages of the application share. Without one, or without room in it, nothing is kept and nothing
 * fails.
 */
export class LocalStorageAdapter {
  get length(): number {
    return browserStorage("localStorage")?.length ?? 0;
  }

  getItem(key: string): string | null {
    return browserStorage("localStorage")?.getItem(key) ?? null;
  }

  /** Returns whether the item is kept. */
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

  /** Keeps what is made of an item as it is now, for another page may have changed it. Null removes it. */
  updateItem(key: string, update: (current: string | null) => string | null): void {
    const updated = update(this.getItem(key));
    if (updated === null) this.removeItem(key);
    else this.setItem(key, updated);
  }

  key(index: number): string | null {
    return browserStorage("localStorage")?.key(index) ?? null;
  }

  /**
   * Hears the key of each item that another page changes, or null when it removes all. Returns the function that ends
   * this.
   */
  subscribe(listener: (key: string | null) => void): () => void {
    const hear = ({ key }: StorageEvent) => listener(key);
    globalThis.addEventListener?.("storage", hear);
    return () => globalThis.removeEventListener?.("storage", hear);
  }
}

export const pageStorage = new LocalStorageAdapter();
