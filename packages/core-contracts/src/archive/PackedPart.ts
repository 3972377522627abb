import { sleep } from "@zorvy/utils";
import { joinBytes } from "./joinBytes.ts";

/** The methods by which archives hold their entries. */
export const STORED = 0;
export const DEFLATED = 8;

/** The content of an entry as it lies in an archive, so that it goes into another one without being packed again. */
export interface PackedPart {
  t_: "packed";
  /** In pieces: to join those of a large part would hold its thread for long. */
  data: Uint8Array[];
  method: number;
  /** Both are of the content itself. */
  size: number;
  checksum: number;
}

/** What is compressed at a time: a few milliseconds' work. */
const STEP = 128 * 1024;
/** How long the packing holds its thread before something else gets its turn. */
const SLICE_MS = 12;

/** A stream of this format is the deflated content between a header and a trailer with checksum and size. */
const GZIP = { header: 10, trailer: 8 };

/**
 * Packs the pieces of a part one after another, in slices. Pieces that are made on demand are never all there at once.
 */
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

/** All goes through one buffer: a page gives back those that a stream has seen in one go, which would hold it up. */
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
      // The stream has taken in what it was given by the time that it asks for more. Of less than this, Node.js asks at
      // once.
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

/** Cuts bytes into what is compressed between two pauses. */
export function* inSteps(bytes: Uint8Array): Generator<Uint8Array, void> {
  for (let at = 0; at < bytes.length; at += STEP) yield bytes.subarray(at, at + STEP);
}
