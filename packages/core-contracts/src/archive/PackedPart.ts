import { sleep } from "@zorvy/utils";
import { joinBytes } from "./joinBytes.ts";

/** The supported compression methods of archive entries. */
export const STORED = 0;
export const DEFLATED = 8;

/** The compressed content of an archive entry, which can be copied to another archive. */
export interface PackedPart {
  t_: "packed";
  /** The compressed bytes, in pieces: joining them would block the thread if the part is large. */
  data: Uint8Array[];
  method: number;
  /** `size` and `checksum` belong to the uncompressed content. */
  size: number;
  checksum: number;
}

/** Number of bytes that are compressed at a time, which takes a few milliseconds. */
const STEP = 128 * 1024;
/** Time after which compressing yields to other tasks. */
const SLICE_MS = 12;

/** Sizes of the header and trailer around the deflated data. The trailer contains the checksum and size. */
const GZIP = { header: 10, trailer: 8 };

/** Compresses the pieces of a part one after another, with pauses. Generated pieces are never all in memory at once. */
export async function packPart(pieces: Iterable<Uint8Array>, signal?: AbortSignal): Promise<PackedPart> {
  const { readable, writable } = new CompressionStream("gzip");
  const [packed] = await Promise.all([collect(readable.getReader()), pour(pieces, writable.getWriter(), signal)]);
  const end = packed.reduce((sum, { length }) => sum + length, 0) - GZIP.trailer;
  const trailer = new DataView(joinBytes(cut(packed, end, end + GZIP.trailer)).buffer);
  return {
    t_: "packed",
    data: cut(packed, GZIP.header, end),
    method: DEFLATED,
    checksum: trailer.getUint32(0, true),
    size: trailer.getUint32(4, true),
  };
}

/**
 * Copies all pieces to one buffer. Otherwise, the renderer would release all buffers that a stream has received at
 * once, which blocks it.
 */
async function pour(
  pieces: Iterable<Uint8Array>,
  writer: WritableStreamDefaultWriter,
  signal?: AbortSignal,
): Promise<void> {
  const buffer = new Uint8Array(STEP);
  let length = 0;
  let sliceEnd = performance.now() + SLICE_MS;
  for (const piece of pieces) {
    let rest = piece;
    do {
      const step = rest.subarray(0, STEP - length);
      rest = rest.subarray(step.length);
      buffer.set(step, length);
      length += step.length;
      // The buffer can be reused when `write` has resolved, because the stream has then processed a chunk of this size.
      // For smaller chunks, Node.js resolves earlier.
      if (length === STEP) {
        await writer.write(buffer);
        length = 0;
      }
      if (performance.now() < sliceEnd) continue;
      await sleep(0);
      if (signal?.aborted) await writer.abort(signal.reason);
      signal?.throwIfAborted();
      sliceEnd = performance.now() + SLICE_MS;
    } while (rest.length > 0);
  }
  if (length > 0) await writer.write(buffer.subarray(0, length));
  await writer.close();
}

async function collect(reader: ReadableStreamDefaultReader<Uint8Array>): Promise<Uint8Array[]> {
  const pieces: Uint8Array[] = [];
  for (let next = await reader.read(); !next.done; next = await reader.read()) pieces.push(next.value);
  return pieces;
}

/** Returns the bytes from `start` to `end`, without copying them. */
function cut(pieces: readonly Uint8Array[], start: number, end: number): Uint8Array[] {
  let at = 0;
  const inside = pieces.map((piece) => {
    const begin = at;
    at += piece.length;
    return piece.subarray(Math.max(0, start - begin), Math.max(0, end - begin));
  });
  return inside.filter(({ length }) => length > 0);
}

/** Splits bytes into pieces that are compressed between two pauses. */
export function* splitForCompression(bytes: Uint8Array): Generator<Uint8Array, void> {
  for (let at = 0; at < bytes.length; at += STEP) yield bytes.subarray(at, at + STEP);
}
