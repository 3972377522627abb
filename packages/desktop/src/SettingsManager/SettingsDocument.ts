import { dirname } from "node:path";
import { FileOperationError, type FileResult, FileSystem } from "@zorvy/files";
import { err } from "@zorvy/utils";
import type { SerialOperationQueue } from "../SerialOperationQueue.ts";

/** What a transaction may do with its document. */
export interface DocumentAccess {
  read(maxBytes?: number): Promise<FileResult<unknown>>;
  write(value: unknown): Promise<FileResult>;
}

/** One JSON file of settings. It holds no data, so any number of these may stand for the same file. */
export class SettingsDocument {
  readonly path: string;
  readonly #transactions: SerialOperationQueue;
  readonly #canWrite: () => boolean;

  constructor(path: string, transactions: SerialOperationQueue, canWrite: () => boolean) {
    this.path = path;
    this.#transactions = transactions;
    this.#canWrite = canWrite;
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
      work({ read: (maxBytes) => this.read(maxBytes), write: (value) => this.#writeNow(value) }),
    );
  }

  async #writeNow(value: unknown): Promise<FileResult> {
    if (!this.#canWrite()) return err(new FileOperationError("WRITE_ERROR", { path: this.path }));
    const folder = await FileSystem.makeFolder(dirname(this.path));
    return folder.ok ? FileSystem.writeJson(this.path, value, { ignoresAttributes: true }) : folder;
  }
}
