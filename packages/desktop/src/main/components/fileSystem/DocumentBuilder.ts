import { Readable } from "node:stream";
import type { ZipFile } from "yazl";

/** Entries carry the earliest time that the format knows, so that equal contents make equal packages. */
const ENTRY_OPTIONS = { compressionLevel: 5, mtime: new Date(1980, 0, 1), forceDosTimestamp: true };
const PIECE = 1024 * 1024;
/** Checksums are calculated on this thread. Those of larger entries are taken piece by piece, to keep it free. */
const WHOLE_ENTRY_LIMIT = 4 * PIECE;

/** A ZIP package in the making. Entries are compressed beside this thread. */
export class DocumentBuilder {
  readonly #zip: ZipFile;

  private constructor(zip: ZipFile) {
    this.#zip = zip;
  }

  static async create(): Promise<DocumentBuilder> {
    const { ZipFile } = await import("yazl");
    return new DocumentBuilder(new ZipFile());
  }

  /** Adds an entry, but none for its folders. Text is written as UTF-8. */
  addFile(path: string, data: Uint8Array | string): void {
    const contents =
      typeof data === "string" ? Buffer.from(data) : Buffer.from(data.buffer, data.byteOffset, data.length);
    if (contents.length <= WHOLE_ENTRY_LIMIT) this.#zip.addBuffer(contents, path, ENTRY_OPTIONS);
    else {
      this.#zip.addReadStreamLazy(path, { ...ENTRY_OPTIONS, size: contents.length }, (start) =>
        start(null, Readable.from(piecesOf(contents))),
      );
    }
  }

  /** Answers the package in pieces, as `FileSystem.writeFile` takes them. Nothing can be added afterwards. */
  async generateDocument(): Promise<Uint8Array[]> {
    this.#zip.end();
    const pieces: Uint8Array[] = [];
    let chunks: Buffer[] = [];
    let size = 0;
    for await (const chunk of this.#zip.outputStream as AsyncIterable<Buffer>) {
      chunks.push(chunk);
      size += chunk.length;
      if (size < PIECE) continue;
      pieces.push(Buffer.concat(chunks));
      chunks = [];
      size = 0;
    }
    pieces.push(Buffer.concat(chunks));
    return pieces;
  }
}

function* piecesOf(contents: Buffer): Generator<Buffer> {
  for (let start = 0; start < contents.length; start += PIECE) yield contents.subarray(start, start + PIECE);
}
