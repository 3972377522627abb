import { err, isPlainObject, ok, type Result } from "@zorvy/utils";
// This entry point doesn't load the library's native code, so renderers and Node.js processes run the same code.
import { addExtension, Packr } from "msgpackr/pack";

/** The content of a transfer: requests and responses of a `PortPeer`, or an opened file. */
export type TransferKind = "file" | "rpc";

/**
 * An encoded message, as consecutive pieces. Long byte arrays of the value are included without copying, so they must
 * not be modified before the message is sent.
 */
export type BinaryMessage = readonly Uint8Array[];

/** The maximum length of an encoded message. */
export const MESSAGE_LIMIT = 512 * 1024 * 1024;

const codecs: Record<TransferKind, Packr> = {
  file: new Packr({ useRecords: false, moreTypes: true }),
  // Preserves maps, sets, dates, errors, typed arrays, big integers, shared references and cycles.
  rpc: new Packr({
    useRecords: true,
    mapsAsObjects: false,
    moreTypes: true,
    structuredClone: true,
    copyBuffers: true,
    useBigIntExtension: true,
  }),
};

/** Byte arrays from this length on aren't copied when encoding and decoding, because that would block the renderer. */
const LONG = 4096;
/** How deep byte arrays are searched for. The parts of a package are this deep in a request. */
const DEPTH = 6;

/** A reference to bytes that follow the encoded value in a message. */
class Enclosure {
  constructor(
    readonly start: number,
    readonly length: number,
  ) {}
}

/** The bytes after the encoded value in the message that is being decoded. */
let enclosed: Uint8Array = new Uint8Array();

addExtension({
  Class: Enclosure,
  type: 1,
  write: ({ start, length }: Enclosure) => [start, length],
  read: ([start, length]: [number, number]) => enclosed.subarray(start, start + length),
});

/**
 * The first byte of a message with enclosures, followed by the length of the encoded value. No encoded value begins
 * with this byte.
 */
const HAS_ENCLOSURES = 0xc1;
const HEAD = 5;

/** Encodes a value for `sendEncoded` of a `BinaryTransfer` of the same kind. */
export function encodeBinaryMessage(value: unknown, kind: TransferKind = "file"): Result<BinaryMessage, string> {
  const enclosures: Uint8Array[] = [];
  let content: Uint8Array;
  try {
    content = codecs[kind].pack(encloseBytes(value, enclosures));
  } catch {
    return err("Cannot encode binary message");
  }
  const message = enclosures.length ? [headOf(content), content, ...enclosures] : [content];
  return binaryMessageSize(message) > MESSAGE_LIMIT ? err("Binary message exceeds the transfer limit") : ok(message);
}

/**
 * Returns the value of a complete message. Throws if the message is malformed. Long byte arrays in the value are views
 * of `bytes`.
 */
export function decodeBinaryMessage(bytes: Uint8Array, kind: TransferKind): unknown {
  if (bytes[0] !== HAS_ENCLOSURES || bytes.length < HEAD) return codecs[kind].unpack(bytes);
  const end = HEAD + new DataView(bytes.buffer, bytes.byteOffset).getUint32(1);
  enclosed = bytes.subarray(end);
  try {
    return codecs[kind].unpack(bytes.subarray(HEAD, end));
  } finally {
    enclosed = new Uint8Array();
  }
}

export function binaryMessageSize(message: BinaryMessage): number {
  return message.reduce((size, { length }) => size + length, 0);
}

/** Copies a message, or a part of it, into a new buffer. */
export function copyMessage(
  message: BinaryMessage,
  start = 0,
  end = binaryMessageSize(message),
): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(end - start);
  let offset = -start;
  for (const piece of message) {
    const seen = piece.subarray(Math.max(-offset, 0), Math.max(bytes.length - offset, 0));
    if (seen.length) bytes.set(seen, Math.max(offset, 0));
    offset += piece.length;
  }
  return bytes;
}

function headOf({ length }: Uint8Array): Uint8Array {
  const head = new Uint8Array(HEAD);
  head[0] = HAS_ENCLOSURES;
  new DataView(head.buffer).setUint32(1, length);
  return head;
}

/**
 * Returns a copy of the value in which long byte arrays are replaced with enclosures, and adds these arrays to
 * `enclosures`.
 */
function encloseBytes(value: unknown, enclosures: Uint8Array[]): unknown {
  const known = new Map<unknown, unknown>();
  let size = 0;

  function enclose(part: unknown, depth: number): unknown {
    if (typeof part !== "object" || part === null) return part;
    if (known.has(part)) return known.get(part);
    known.set(part, part);
    const replaced = part instanceof Uint8Array ? encloseArray(part) : encloseWithin(part, depth);
    known.set(part, replaced);
    return replaced;
  }

  function encloseArray(bytes: Uint8Array): unknown {
    if (bytes.length < LONG) return bytes;
    enclosures.push(bytes);
    size += bytes.length;
    return new Enclosure(size - bytes.length, bytes.length);
  }

  function encloseWithin(part: object, depth: number): unknown {
    if (depth === 0) return part;
    if (Array.isArray(part)) {
      const items = part.map((item) => enclose(item, depth - 1));
      return items.some((item, index) => item !== part[index]) ? items : part;
    }
    if (!isPlainObject(part)) return part;
    const fields = Object.entries(part).map(([key, field]) => [key, enclose(field, depth - 1)] as const);
    return fields.some(([key, field]) => field !== part[key]) ? Object.fromEntries(fields) : part;
  }

  return enclose(value, DEPTH);
}
