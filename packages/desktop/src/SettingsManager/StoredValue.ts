import type { FileResult } from "@zorvy/files";
import { isPlainObject, ok } from "@zorvy/utils";
import type { SettingsDocument, SettingsDocumentAccess } from "./SettingsDocument.ts";

/**
 * The value of a settings document, cached after the first read or write.
 *
 * A missing or damaged file gives the empty value, and a damaged one is copied first. Any other failure may be
 * temporary: it is returned, and neither the file nor the cached value is replaced.
 */
export class StoredValue<Value extends object> {
  readonly document: SettingsDocument;
  readonly #parse: (stored: unknown) => Value;
  readonly #onMade: ((made: FileResult) => void) | undefined;
  #current: Value | undefined;

  /**
   * `parse` converts the parsed JSON, the text of a damaged file, or `undefined` for a missing one into a value. If
   * `onMade` is given, a missing file is created, and `onMade` is called with the result.
   */
  constructor(document: SettingsDocument, parse: (stored: unknown) => Value, onMade?: (made: FileResult) => void) {
    this.document = document;
    this.#parse = parse;
    this.#onMade = onMade;
  }

  /** The cached value, or `undefined` before the first read. */
  get current(): Value | undefined {
    return this.#current;
  }

  load(): Promise<FileResult<Value>> {
    return this.document.transaction((access) => this.#read(access));
  }

  /**
   * Replaces the value with the result of `change`, which must not modify its argument. Returning the same value writes
   * nothing.
   */
  update(change: (value: Value) => Value): Promise<FileResult<Value>> {
    return this.document.transaction(async (access) => {
      const stored = await this.#read(access);
      if (!stored.ok) return stored;
      const value = change(stored.payload);
      if (value === stored.payload) return stored;
      const written = await access.write(value);
      if (!written.ok) return written;
      this.#current = value;
      return ok(value);
    });
  }

  async #read(access: SettingsDocumentAccess): Promise<FileResult<Value>> {
    if (this.#current) return ok(this.#current);
    const stored = await access.read();
    const isDamaged = stored.ok ? !isPlainObject(stored.payload) : stored.error.isDamage();
    const usable = isDamaged ? await access.keepDamaged() : stored;
    if (!usable.ok && usable.error.code !== "FILE_NOT_FOUND") return usable;
    this.#current = this.#parse(usable.ok ? usable.payload : undefined);
    if (!usable.ok) this.#onMade?.(await access.write(this.#current));
    return ok(this.#current);
  }
}
