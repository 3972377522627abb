import { err, isPlainObject, ok, type Result } from "@zorvy/utils";
// This entry never loads the library's native accelerator, so pages and processes run the same code.
import { addExtension, Packr } from "msgpackr/pack";

/** What a transfer carries: requests and responses of a `PortPeer`, or the content of an opened file. */
export type TransferKind = "file" | "rpc";

/**
 * An encoded message, in pieces that belong behind one another. Long byte arrays of the value are among them as they
 * are, so nobody may change these before the message has gone.
 */
export type BinaryMessage = readonly Uint8Array[];

/** The longest encoded message that is sent or accepted. */
export const MESSAGE_LIMIT = 512 * 1024 * 1024;

const codecs: Record<TransferKind, Packr> = {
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

/** From this length on, bytes aren't copied into a message and out of it: in one go that would hold a page up. */
const LONG = 4096;
/** The parts of a package lie so deep in a request. */
const DEPTH = 6;

/** Stands for bytes that lie behind all else in their message. */
class Enclosure {
  constructor(
    readonly start: number,
    readonly length: number,
  ) {}
}

/** What lies there in the message that is being decoded. */
let enclosed: Uint8Array = new Uint8Array();

addExtension({
  Class: Enclosure,
  type: 1,
  write: ({ start, length }: Enclosure) => [start, length],
  read: ([start, length]: [number, number]) => enclosed.subarray(start, start + length),
});

/**
 * What a message with enclosures begins with. The codecs begin none so. The length of what they have written follows.
 */
const HAS_ENCLOSURES = 0xc1;
const HEAD = 5;

/** Encodes a value, to be sent with `sendEncoded` of a `BinaryTransfer` of the same kind. */
export function encodeBinaryMessage(value: unknown, kind: TransferKind = "file"): Result<BinaryMessage, string> {
  const enclosures: Uint8Array[] = [];
  let content: Uint8Array;
  try {
    content = codecs[kind].pack(encloseBytes(value, enclosures));
  } catch {
    return err("Cannot encode binary message");
  }
  const message = enclosures.length ? [headOf(content), content, ...enclosures] : [content];
  return sizeOf(message) > MESSAGE_LIMIT ? err("Binary message exceeds the transfer limit") : ok(message);
}

/** The value of a whole message; throws when the bytes aren't one. Long byte arrays in it are views of the message. */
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

export function sizeOf(message: BinaryMessage): number {
  return message.reduce((size, { length }) => size + length, 0);
}

/** Copies a message, or a part of it, into a buffer of its own. */
export function copyMessage(message: BinaryMessage, start = 0, end = sizeOf(message)): Uint8Array<ArrayBuffer> {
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

/** Returns the value with enclosures in place of its long byte arrays, and adds these to a list. */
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
