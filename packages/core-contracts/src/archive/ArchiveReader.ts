import { err, ok, type Result } from "@zorvy/utils";
import { Inflate } from "fflate";
import { isXmlPart } from "../paths/paths.ts";
import { crc32 } from "./crc32.ts";
import { isUnsafeArchivePath } from "./isUnsafeArchivePath.ts";
import { joinBytes } from "./joinBytes.ts";
import { DEFLATED, type PackedPart, STORED } from "./PackedPart.ts";
import { systemZlib } from "./systemZlib.ts";

export type ArchiveFailure = {
  /**
   * - "compound-file": an office file in the older binary format, or a password-protected one
   * - "not-an-archive": not a ZIP archive, or an incomplete one
   * - "encrypted", "damaged": the entry in `path` can't be read
   * - "unsafe-path": the path of an entry is outside the archive
   * - "too-large": all entries together, or one XML part, would exceed the limit when they are inflated
   */
  reason: "compound-file" | "not-an-archive" | "encrypted" | "damaged" | "unsafe-path" | "too-large";
  path?: string;
};

export interface ArchiveEntry {
  /** With forward slashes, and without a leading one. */
  readonly path: string;
  readonly isEncrypted: boolean;
  readonly method: number;
  readonly compressedSize: number;
  /** The size according to the archive. The content may be larger. */
  readonly inflatedSize: number;
  readonly checksum: number;
  /** The offset of the entry's local header. */
  readonly offset: number;
}

const END_OF_DIRECTORY = 0x06054b50;
const WIDE_END_OF_DIRECTORY = 0x06064b50;
const WIDE_LOCATOR = 0x07064b50;
const DIRECTORY_ENTRY = 0x02014b50;
const ENTRY = 0x04034b50;
const COMPOUND_FILE = 0xe011cfd0;

const MAX_INFLATED = 1024 ** 3;
/** Maximum ratio of inflated to compressed size for long XML parts. Real ones reach 50, decompression bombs 1000. */
const XML_GROWTH = 200;
const SHORT_XML = 16 * 1024 ** 2;
/** Compressed bytes that are inflated between two checks of the total size. */
const STEP = 16_384;

/** Opens a package file and inflates its entries on demand. */
export class ArchiveReader {
  /** All entries except folders, in the order of the archive's directory. */
  readonly entries: readonly ArchiveEntry[];
  /** The inflated sizes. Each entry counts only once towards the limit, even if it is read several times. */
  private readonly sizes = new Map<ArchiveEntry, number>();
  private readonly sound = new Set<ArchiveEntry>();
  private readonly readAheadOf = new Map<ArchiveEntry, Uint8Array>();

  private constructor(
    private readonly bytes: Uint8Array,
    entries: ArchiveEntry[],
    /** The number of entries, including folders. */
    readonly totalEntries: number,
    private remaining: number,
  ) {
    this.entries = entries;
  }

  /** Opens an archive. `maxInflated` limits the inflated size of all entries together, in bytes. */
  static open(bytes: Uint8Array, maxInflated = MAX_INFLATED): Result<ArchiveReader, ArchiveFailure> {
    const view = viewOf(bytes);
    if (bytes.length > 4 && view.getUint32(0, true) === COMPOUND_FILE) return err({ reason: "compound-file" });
    try {
      const { entries, count } = readDirectory(view, bytes);
      const unsafe = entries.find(({ path }) => isUnsafeArchivePath(path));
      if (unsafe) return err({ reason: "unsafe-path", path: unsafe.path });
      // A cheap check of the declared sizes. False declarations are detected while inflating.
      const inflatedSize = entries.reduce((sum, { inflatedSize }) => sum + inflatedSize, 0);
      if (inflatedSize > maxInflated) return err({ reason: "too-large" });
      return ok(new ArchiveReader(bytes, entries, count, maxInflated));
    } catch (error) {
      // The directory refers to positions outside the file.
      if (error instanceof RangeError) return err({ reason: "not-an-archive" });
      throw error;
    }
  }

  /** Inflates an entry and verifies its checksum. */
  read(entry: ArchiveEntry): Result<Uint8Array, ArchiveFailure> {
    const read = this.readUnchecked(entry);
    if (!read.ok) return read;
    if (crc32(read.payload) !== entry.checksum) return err({ reason: "damaged", path: entry.path });
    this.sound.add(entry);
    return read;
  }

  /** Inflates an entry without verifying it, and keeps the result for the next read. */
  readAhead(entry: ArchiveEntry): Result<Uint8Array, ArchiveFailure> {
    const read = this.readUnchecked(entry);
    if (read.ok) this.readAheadOf.set(entry, read.payload);
    return read;
  }

  /** Inflates an entry without verifying its checksum, to get as much as possible of a damaged one. */
  readUnchecked(entry: ArchiveEntry): Result<Uint8Array, ArchiveFailure> {
    const known = this.readAheadOf.get(entry);
    if (known) {
      this.readAheadOf.delete(entry);
      return ok(known);
    }
    const { path, isEncrypted, method, inflatedSize, compressedSize } = entry;
    if (isEncrypted) return err({ reason: "encrypted", path });
    const data = this.dataOf(entry);
    if (!data) return err({ reason: "damaged", path });
    const room = this.remaining + (this.sizes.get(entry) ?? 0);
    const limit = isXmlPart(path) ? Math.min(room, Math.max(SHORT_XML, XML_GROWTH * compressedSize)) : room;
    const whole = method === DEFLATED && inflatedSize <= limit && inflateAsDeclared(data, inflatedSize);
    const inflated = whole ? [whole] : method === STORED ? [data] : inflate(data, limit);
    if (!inflated) return err({ reason: "damaged", path });
    const size = inflated.reduce((sum, chunk) => sum + chunk.length, 0);
    if (size > limit) return err({ reason: "too-large", path });
    this.sizes.set(entry, size);
    this.remaining = room - size;
    return ok(whole || joinBytes(inflated));
  }

  /** Returns the first bytes of an entry, without verifying them. Only inflates a small part. */
  readStart(entry: ArchiveEntry): Uint8Array {
    const start = this.dataOf(entry)?.subarray(0, STEP) ?? new Uint8Array();
    return entry.method === STORED ? start : joinBytes(inflate(start, MAX_INFLATED, false) ?? []);
  }

  /**
   * Returns a compressed entry that an `ArchiveWriter` can copy. Verifies entries that were not read before, so that no
   * damage is copied.
   */
  readPacked(entry: ArchiveEntry): Result<PackedPart, ArchiveFailure> {
    if (!this.sound.has(entry)) {
      const read = this.read(entry);
      if (!read.ok) return read;
    }
    const { method, checksum } = entry;
    const size = this.sizes.get(entry)!;
    return ok({ t_: "packed", data: [this.dataOf(entry)!], method, size, checksum });
  }

  /** Returns the compressed data of an entry, or `undefined` if it is missing or uses an unsupported method. */
  private dataOf({ method, compressedSize, offset }: ArchiveEntry): Uint8Array | undefined {
    const header = viewOf(this.bytes.subarray(offset, offset + 30));
    if (header.byteLength < 30 || header.getUint32(0, true) !== ENTRY) return undefined;
    const start = offset + 30 + header.getUint16(26, true) + header.getUint16(28, true);
    const data = this.bytes.subarray(start, start + compressedSize);
    return data.length === compressedSize && (method === STORED || method === DEFLATED) ? data : undefined;
  }
}

/** Inflates long data in a single call. Returns `undefined` if the data is damaged or longer than declared. */
function inflateAsDeclared(data: Uint8Array, size: number): Uint8Array | undefined {
  if (!systemZlib || size < STEP) return undefined;
  try {
    // With a larger chunk size than necessary, the result is a single buffer.
    const { buffer, byteOffset, length } = systemZlib.inflateRawSync(data, {
      maxOutputLength: size,
      chunkSize: size + 1,
    });
    return new Uint8Array(buffer, byteOffset, length);
  } catch {
    return undefined;
  }
}

/** Returns the inflated chunks, up to the first that exceeds the limit, or `undefined` for damaged data. */
function inflate(data: Uint8Array, limit: number, isWhole = true): Uint8Array[] | undefined {
  const chunks: Uint8Array[] = [];
  let size = 0;
  const stream = new Inflate((chunk) => {
    chunks.push(chunk);
    size += chunk.length;
  });
  try {
    for (let at = 0; at < data.length && size <= limit; at += STEP) {
      stream.push(data.subarray(at, at + STEP), isWhole && at + STEP >= data.length);
    }
  } catch {
    return undefined;
  }
  return chunks;
}

/** Reads the directory at the end of the archive. Throws a `RangeError` if there is none. */
function readDirectory(view: DataView, bytes: Uint8Array): { entries: ArchiveEntry[]; count: number } {
  let end = view.byteLength - 22;
  // A comment of up to 65,535 bytes may follow.
  const first = Math.max(0, end - 0xffff);
  while (view.getUint32(end, true) !== END_OF_DIRECTORY) if (--end < first) throw new RangeError("No directory");

  let count = view.getUint16(end + 10, true);
  let at = view.getUint32(end + 16, true);
  if (end >= 20 && view.getUint32(end - 20, true) === WIDE_LOCATOR) {
    const wideEnd = wideNumber(view, end - 12);
    if (view.getUint32(wideEnd, true) !== WIDE_END_OF_DIRECTORY) throw new RangeError("No directory");
    count = wideNumber(view, wideEnd + 32);
    at = wideNumber(view, wideEnd + 48);
  }

  const entries: ArchiveEntry[] = [];
  for (let index = 0; index < count; index++) {
    if (view.getUint32(at, true) !== DIRECTORY_ENTRY) throw new RangeError("Broken directory");
    const nameEnd = at + 46 + view.getUint16(at + 28, true);
    const extraEnd = nameEnd + view.getUint16(at + 30, true);
    // Some programs separate folders with backslashes.
    const path = nameOf(bytes.subarray(at + 46, nameEnd)).replaceAll("\\", "/");
    const wide = wideFields(view, at, nameEnd, extraEnd);
    if (!path.endsWith("/")) {
      entries.push({
        path,
        isEncrypted: (view.getUint16(at + 8, true) & 1) !== 0,
        method: view.getUint16(at + 10, true),
        compressedSize: wide.compressedSize,
        inflatedSize: view.getUint32(at + 24, true),
        checksum: view.getUint32(at + 16, true),
        offset: wide.offset,
      });
    }
    at = extraEnd + view.getUint16(at + 32, true);
  }
  return { entries, count };
}

/**
 * Reads the fields of a directory entry that may be stored after its name as 64-bit numbers, because 32 bits are too
 * few.
 */
function wideFields(view: DataView, entry: number, extraStart: number, extraEnd: number) {
  let compressedSize = view.getUint32(entry + 20, true);
  let offset = view.getUint32(entry + 42, true);
  let at = extraStart;
  while (at + 4 <= extraEnd && view.getUint16(at, true) !== 1) at += 4 + view.getUint16(at + 2, true);
  if (at + 4 <= extraEnd) {
    at += 4;
    if (view.getUint32(entry + 24, true) === 0xffffffff) at += 8;
    if (compressedSize === 0xffffffff) {
      compressedSize = wideNumber(view, at);
      at += 8;
    }
    if (offset === 0xffffffff) offset = wideNumber(view, at);
  }
  return { compressedSize, offset };
}

function wideNumber(view: DataView, at: number): number {
  return Number(view.getBigUint64(at, true));
}

function nameOf(bytes: Uint8Array): string {
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    // The name uses an unknown code page. Some letters may be wrong, but different names stay different.
    return new TextDecoder("latin1").decode(bytes);
  }
}

function viewOf(bytes: Uint8Array): DataView {
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}
