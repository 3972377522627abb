import type { FileResult } from "@zorvy/files";
import { isPlainObject, ok } from "@zorvy/utils";
import type { DocumentAccess, SettingsDocument } from "./SettingsDocument.ts";

/**
 * The value of a settings document, kept in memory once it has been read or written.
 *
 * A missing or unusable file stands for the empty value, and a copy of the unusable one is kept. Any other failure may
 * pass: it is returned, and what the file holds is neither forgotten nor written over.
 */
export class StoredValue<Value extends object> {
  readonly document: SettingsDocument;
  readonly #parse: (stored: unknown) => Value;
  readonly #onMade: ((made: FileResult) => void) | undefined;
  #current: Value | undefined;

  /**
   * `parse` brings whatever the file holds into the form of the value, and may find something in the text of a damaged
   * one; of undefined it makes the empty one. A missing file is made only for `onMade`, which hears how that went.
   */
  constructor(document: SettingsDocument, parse: (stored: unknown) => Value, onMade?: (made: FileResult) => void) {
    this.document = document;
    this.#parse = parse;
    this.#onMade = onMade;
  }

  /** The value as far as it is known without waiting. */
  get current(): Value | undefined {
    return this.#current;
  }

  load(): Promise<FileResult<Value>> {
    return this.document.transaction((access) => this.#read(access));
  }

  /**
   * Writes what `change` makes of the value, which it must leave as it is. Nothing is written when it returns the same.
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

  async #read(access: DocumentAccess): Promise<FileResult<Value>> {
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
