import { createHash } from "node:crypto";
import { type FileHandle, open } from "node:fs/promises";
import { FileSystem, mayOnlyOverwrite } from "@zorvy/files";
import { platformFlags } from "@zorvy/utils";

/** Keeps the contents that a file has now within reach, even when it is replaced, moved or deleted. */
export class KeptFile {
  #source: FileHandle | Uint8Array | undefined;

  constructor(source: FileHandle | Uint8Array | undefined) {
    this.#source = source;
  }

  static async keep(path: string): Promise<KeptFile> {
    // On Windows nobody could replace a file that is held open. And where a save writes over the file, it would be read anew.
    const isReplaced = !platformFlags.isWindows && !(await mayOnlyOverwrite(path));
    if (isReplaced) return new KeptFile(await open(path, "r").catch(() => undefined));
    const contents = await FileSystem.readBuffer(path);
    return new KeptFile(contents.ok ? contents.payload : undefined);
  }

  /** Takes contents with this digest into memory, where nobody can write over them. Returns false if they are others by now. */
  async secure(digest: string | undefined): Promise<boolean> {
    const contents = await this.read();
    if (!contents || createHash("sha256").update(contents).digest("hex") !== digest) return false;
    await this.release();
    this.#source = contents;
    return true;
  }

  /** The contents, unless they are out of reach all the same. Someone may have written over them in their place. */
  async read(): Promise<Uint8Array | undefined> {
    const source = this.#source;
    if (!source || source instanceof Uint8Array) return source;
    try {
      return Buffer.concat(await source.createReadStream({ start: 0, autoClose: false }).toArray());
    } catch {
      return undefined;
    }
  }

  async release(): Promise<void> {
    if (this.#source && !(this.#source instanceof Uint8Array)) await this.#source.close();
  }
}
