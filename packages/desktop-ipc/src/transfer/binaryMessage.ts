import { err, ok, type Result } from "@zorvy/utils";
// This entry never loads the library's native accelerator, so pages and processes run the same code.
import { Packr } from "msgpackr/pack";

/** What a transfer carries: requests and responses of a `PortPeer`, or the content of an opened file. */
export type TransferKind = "file" | "rpc";

/** The longest encoded message that is sent or accepted. */
export const MESSAGE_LIMIT = 512 * 1024 * 1024;

const codecs: Record<TransferKind, Packr> = {
  // A `Buffer` of Node.js arrives as a view of its message, at no cost however long it is. Other bytes are copied.
  file: new Packr({ useRecords: false, moreTypes: true }),
  // Keeps maps, sets, dates, errors, typed arrays, large integers, shared references and cycles as they are.
  rpc: new Packr({
    useRecords: true,
    mapsAsObjects: false,
    moreTypes: true,
    structuredClone: true,
    copyBuffers: true,
    useBigIntExtension: true,
  }),
};

/** With more bytes than this, a message gets a buffer of its own. */
const LARGE = 1024 * 1024;
/** What else a message has, beside its bytes. More than that only takes longer. */
const FRAME_ROOM = 64 * 1024;
/** The parts of a package lie so deep in a request. */
const DEPTH = 6;

/** The bytes of a value, to be sent with `sendEncoded` of a `BinaryTransfer` of the same kind. */
export function encodeBinaryMessage(value: unknown, kind: TransferKind = "file"): Result<Uint8Array, string> {
  const codec = codecs[kind];
  let size = 0;
  let bytes: Uint8Array;
  try {
    size = bytesIn(value, DEPTH);
    // A codec makes its buffer larger again and again until all has room, each time with a copy, and keeps it for good.
    if (size > LARGE) codec.useBuffer(newBuffer(size + FRAME_ROOM));
    bytes = codec.pack(value);
  } catch {
    return err("Cannot encode binary message");
  } finally {
    if (size > LARGE) codec.useBuffer(newBuffer(FRAME_ROOM));
  }
  return bytes.length > MESSAGE_LIMIT ? err("Binary message exceeds the transfer limit") : ok(bytes);
}

/** The value of a whole message; throws when the bytes aren't one. */
export function decodeBinaryMessage(bytes: Uint8Array, kind: TransferKind): unknown {
  return codecs[kind].unpack(bytes);
}

/** How many bytes the arrays in a value have, as far as they lie no deeper than this. */
function bytesIn(value: unknown, depth: number): number {
  if (ArrayBuffer.isView(value)) return value.byteLength;
  if (depth === 0 || typeof value !== "object" || value === null) return 0;
  let size = 0;
  for (const part of Object.values(value)) size += bytesIn(part, depth - 1);
  return size;
}

/** In Node.js the codec writes with the methods of its buffers. */
function newBuffer(size: number): Uint8Array {
  return globalThis.Buffer?.allocUnsafeSlow(size) ?? new Uint8Array(size);
}
