import { promisify } from "node:util";
import { inflateRaw } from "node:zlib";
import { err, hasErrorCode, ok, toError, VError } from "@zorvy/utils";
import type { Entry, ZipFile } from "yauzl";
import { FileOperationError } from "./FileOperationError.ts";
import type { FileResult } from "./withRetry.ts";

const inflate = promisify(inflateRaw);
const STORED = 0;
const DEFLATED = 8;
const SMALLEST_CHUNK = 64;
const LARGEST_CHUNK = 64 * 1024 * 1024;

/** The entries of a ZIP archive by their paths, in the archive's order. A path that comes twice means its last entry. */
export interface DocumentArchive {
  readonly files: ReadonlyMap<string, ArchiveEntry>;
}

/** Opens a package over its bytes, without copying them. Only the list of entries is read. */
export async function readDocument(bytes: Uint8Array, path: string): Promise<FileResult<DocumentArchive>> {
  const buffer = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const files = new Map<string, ArchiveEntry>();
  // What not every start needs is loaded when it is.
  const { fromBufferPromise } = await import("yauzl");
  try {
    const archive = await fromBufferPromise(buffer, { lazyEntries: true, validateEntrySizes: false });
    for await (const entry of archive.eachEntry()) files.set(entry.fileName, new ArchiveEntry(archive, entry, buffer));
    return ok({ files });
  } catch (error) {
    const context = { path, operation: "read", metadata: { reason: "archive-parsing" } };
    return err(new FileOperationError("FILE_CORRUPTED", context, toError(error)));
  }
}

/** One entry of a package. */
export class ArchiveEntry {
  readonly #archive: ZipFile;
  readonly #entry: Entry;
  readonly #bytes: Buffer;

  constructor(archive: ZipFile, entry: Entry, bytes: Buffer) {
    this.#archive = archive;
    this.#entry = entry;
    this.#bytes = bytes;
  }

  get isFolder(): boolean {
    return this.#entry.fileName.endsWith("/");
  }

  /**
   * The entry's contents, in memory of their own. An entry that grows past the limit is given up there, whatever size
   * the archive claims for it.
   */
  async read(maxBytes: number): Promise<FileResult<Uint8Array>> {
    try {
      const contents = await this.#inflate(maxBytes);
      if (contents.length <= maxBytes) return ok(contents);
    } catch (error) {
      if (!hasErrorCode(error, "ERR_BUFFER_TOO_LARGE")) {
        return err(new FileOperationError("FILE_CORRUPTED", { operation: "read" }, toError(error)));
      }
    }
    return err(new FileOperationError("FILE_TOO_LARGE", { operation: "read" }));
  }

  async #inflate(maxBytes: number): Promise<Uint8Array> {
    const { compressedSize, uncompressedSize, compressionMethod } = this.#entry;
    const { fileDataStart } = await this.#archive.readLocalFileHeaderPromise(this.#entry, { minimal: true });
    const data = this.#bytes.subarray(fileDataStart, fileDataStart + compressedSize);
    if (compressionMethod === STORED) return data.length > maxBytes ? data : new Uint8Array(data);
    if (compressionMethod !== DEFLATED) {
      throw new VError("Unknown compression method {method}", { additional: { method: compressionMethod } });
    }
    // One byte more than the contents lets them arrive in a single piece, which needn't be copied.
    const chunkSize = Math.min(Math.max(uncompressedSize + 1, SMALLEST_CHUNK), LARGEST_CHUNK);
    return inflate(data, { chunkSize, maxOutputLength: Math.max(maxBytes, 1) });
  }
}
