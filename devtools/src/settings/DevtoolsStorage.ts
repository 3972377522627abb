import { LocalStorageAdapter } from "@zorvy/utils";

/** Under which the tools of a page without a main process would keep their settings. */
const KEY = "zrv-devtools";

/**
 * For tools that are made to keep their settings in the browser, in a page whose main process has them: it holds
 * nothing, and tells when there are other ones.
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
