import type { FileHandle } from "node:fs/promises";
import { VError } from "@zorvy/utils";

const CHECKPOINT_BYTES = 8 * 1024 * 1024;
const CHECKPOINT_MS = 5000;

/** The callbacks for the metadata and the files of a download. */
export interface IncomingOwner {
  /** Stores how many bytes are safely on disk. */
  confirm(localSize: number): Promise<void>;
  /** Called with a closed file. Keeps it for another attempt if any of its bytes were confirmed. */
  release(localSize: number): Promise<void>;
  remove(): Promise<void>;
}

/**
 * A download that is being written. It is regularly synced to disk and its size is stored, so that the download can be
 * resumed even after a crash. Must end with `release`, `discard` or `promoteArtifact`.
 */
export class IncomingFile {
  readonly path: string;
  readonly #file: FileHandle;
  readonly #owner: IncomingOwner;
  #size: number;
  #confirmedSize: number;
  #confirmedAt = performance.now();
  #isOpen = true;
  #isGivenUp = false;

  constructor(path: string, file: FileHandle, size: number, owner: IncomingOwner) {
    this.path = path;
    this.#file = file;
    this.#size = this.#confirmedSize = size;
    this.#owner = owner;
  }

  get size(): number {
    return this.#size;
  }

  /** Appends bytes. Calls must not overlap. */
  async write(bytes: Uint8Array): Promise<void> {
    try {
      for (let offset = 0; offset < bytes.length; ) {
        const position = this.#size + offset;
        const { bytesWritten } = await this.#file.write(bytes, offset, bytes.length - offset, position);
        if (!bytesWritten) throw new VError("Updater incoming writer made no progress");
        offset += bytesWritten;
      }
      this.#size += bytes.length;
      const isDue =
        this.#size - this.#confirmedSize >= CHECKPOINT_BYTES || performance.now() - this.#confirmedAt >= CHECKPOINT_MS;
      if (isDue) await this.#confirm();
    } catch (cause) {
      throw new VError("Updater incoming writer failed", { cause, additional: { operation: "write" } });
    }
  }

  /** Syncs everything to disk and closes the file. */
  async close(): Promise<void> {
    if (!this.#isOpen) return;
    this.#isOpen = false;
    try {
      await this.#confirm().finally(() => this.#file.close());
    } catch (cause) {
      throw new VError("Updater incoming writer failed", { cause, additional: { operation: "close" } });
    }
  }

  /** Closes the download, so that it can be resumed later. */
  async release(): Promise<void> {
    if (this.#isGivenUp) return;
    this.#isGivenUp = true;
    // Unconfirmed bytes are downloaded again.
    await this.close().catch(() => {});
    await this.#owner.release(this.#confirmedSize);
  }

  /** Closes and deletes the download. */
  async discard(): Promise<void> {
    this.#isGivenUp = true;
    if (this.#isOpen) await this.#file.close();
    this.#isOpen = false;
    await this.#owner.remove();
  }

  async #confirm(): Promise<void> {
    if (this.#size === this.#confirmedSize) return;
    await this.#file.datasync();
    await this.#owner.confirm(this.#size);
    this.#confirmedSize = this.#size;
    this.#confirmedAt = performance.now();
  }
}
