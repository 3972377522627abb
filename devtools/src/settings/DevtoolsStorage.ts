import { LocalStorageAdapter } from "@zorvy/utils";

/** The key for the developer tools' settings in web pages, which have no main process. */
const KEY = "zrv-devtools";

/**
 * Stands in for local storage where the main process keeps the settings. It is always empty, but notifies its
 * subscribers of changed settings.
 */
export class DevtoolsStorage extends LocalStorageAdapter {
  readonly #listeners = new Set<(key: string | null) => void>();

  override get length(): number {
    return 0;
  }

  override getItem(): null {
    return null;
  }

  override setItem(): boolean {
    return false;
  }

  override removeItem(): void {}

  override updateItem(): void {}

  override key(): null {
    return null;
  }

  override subscribe(listener: (key: string | null) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  notify(): void {
    for (const listener of this.#listeners) listener(KEY);
  }
}
