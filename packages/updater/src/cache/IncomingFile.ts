import type { FileHandle } from "node:fs/promises";
import { VError } from "@zorvy/utils";

const CHECKPOINT_BYTES = 8 * 1024 * 1024;
const CHECKPOINT_MS = 5000;

/** Where an incoming file belongs, and what becomes of it. */
export interface IncomingOwner {
  /** Writes down how many bytes are safely on the disk. */
  confirm(localSize: number): Promise<void>;
  /** Takes a closed file back: it is kept for another attempt if anything of it was confirmed. */
  release(localSize: number): Promise<void>;
  remove(): Promise<void>;
}

/**
 * A download that is being written. Every so often its bytes are brought to the disk and written down, so that even
 * after a crash it goes on from there. It ends with `release`, with `discard`, or in the cache.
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

  /** Writes the bytes behind those before them. Wait for it before the next ones. */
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

  /** Brings everything to the disk and closes the file. */
  async close(): Promise<void> {
    if (!this.#isOpen) return;
    this.#isOpen = false;
    try {
      await this.#confirm().finally(() => this.#file.close());
    } catch (cause) {
      throw new VError("Updater incoming writer failed", { cause, additional: { operation: "close" } });
    }
  }

  /** Gives the download up for now. */
  async release(): Promise<void> {
    if (this.#isGivenUp) return;
    this.#isGivenUp = true;
    // What couldn't be confirmed any more is fetched again.
    await this.close().catch(() => {});
    await this.#owner.release(this.#confirmedSize);
  }

  /** Gives the download up for good. */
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
