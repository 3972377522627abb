import { copyFile, readFile, stat } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { FileOperationError, type FileResult, FileSystem, toFileOperationError } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import type { SerialOperationQueue } from "../SerialOperationQueue.ts";

/** What a transaction may do with its document. */
export interface DocumentAccess {
  read(maxBytes?: number): Promise<FileResult<unknown>>;
  write(value: unknown): Promise<FileResult>;
  /** Keeps what a damaged file holds beside it, so that it may be written over, and returns its text. */
  keepDamaged(): Promise<FileResult<string>>;
}

/** One JSON file of settings. It holds no data, so any number of these may stand for the same file. */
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

  /** Reads at once, without waiting for transactions. The file is never seen half written. */
  read(maxBytes?: number): Promise<FileResult<unknown>> {
    return FileSystem.readJson(this.path, { maxBytes });
  }

  write(value: unknown): Promise<FileResult> {
    return this.transaction((access) => access.write(value));
  }

  /** Runs `work` after all transactions before it, those on other documents too. */
  transaction<T>(work: (access: DocumentAccess) => Promise<T>): Promise<T> {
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
      // Until it is written over, each start finds the same file, which needs no second copy.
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
