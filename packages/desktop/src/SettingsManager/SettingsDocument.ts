import { copyFile, readFile, stat } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { FileOperationError, type FileResult, FileSystem, toFileOperationError } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import type { SerialOperationQueue } from "../SerialOperationQueue.ts";

/** The operations available in a transaction. */
export interface SettingsDocumentAccess {
  read(maxBytes?: number): Promise<FileResult<unknown>>;
  write(value: unknown): Promise<FileResult>;
  /**
   * Moves the contents of a damaged file to a copy next to it, so that the file can be overwritten. Returns its text.
   */
  keepDamaged(): Promise<FileResult<string>>;
}

/** A JSON file with settings. Holds no data itself, so there may be several instances for the same file. */
export class SettingsDocument {
  readonly path: string;
  readonly #transactions: SerialOperationQueue;
  readonly #canWrite: () => boolean;
  readonly #noteDamage: (copyPath: string) => void;

  constructor(
    path: string,
    transactions: SerialOperationQueue,
    canWrite: () => boolean,
    noteDamage: (copyPath: string) => void = () => {},
  ) {
    this.path = path;
    this.#transactions = transactions;
    this.#canWrite = canWrite;
    this.#noteDamage = noteDamage;
  }

  /** Reads the file without waiting for transactions. Writes are atomic. */
  read(maxBytes?: number): Promise<FileResult<unknown>> {
    return FileSystem.readJson(this.path, { maxBytes });
  }

  write(value: unknown): Promise<FileResult> {
    return this.transaction((access) => access.write(value));
  }

  /** Runs `work` after all earlier transactions, including those of other documents. */
  transaction<T>(work: (access: SettingsDocumentAccess) => Promise<T>): Promise<T> {
    return this.#transactions.run(() =>
      work({
        read: (maxBytes) => this.read(maxBytes),
        write: (value) => this.#writeNow(value),
        keepDamaged: () => this.#keepDamaged(),
      }),
    );
  }

  async #writeNow(value: unknown): Promise<FileResult> {
    if (!this.#canWrite()) return this.#refuse();
    const folder = await FileSystem.makeFolder(dirname(this.path));
    return folder.ok ? FileSystem.writeJson(this.path, value, { ignoresAttributes: true }) : folder;
  }

  async #keepDamaged(): Promise<FileResult<string>> {
    if (!this.#canWrite()) return this.#refuse();
    try {
      const { mtimeMs } = await stat(this.path);
      // Named after the file's date, so that starts without a write don't create further copies of the same file.
      const copyPath = join(dirname(this.path), `damaged-${Math.floor(mtimeMs)}-${basename(this.path)}`);
      await copyFile(this.path, copyPath);
      logger.warn("A settings file is damaged", "desktop", { additional: { copyPath } });
      this.#noteDamage(copyPath);
      return ok(await readFile(copyPath, "utf8"));
    } catch (error) {
      return err(toFileOperationError(error, { path: this.path, operation: "write" }));
    }
  }

  #refuse(): FileResult<never> {
    return err(new FileOperationError("WRITE_ERROR", { path: this.path }));
  }
}
