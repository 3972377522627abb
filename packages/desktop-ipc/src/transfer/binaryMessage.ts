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

/** The bytes of a value, to be sent with `sendEncoded` of a `BinaryTransfer` of the same kind. */
export function encodeBinaryMessage(value: unknown, kind: TransferKind = "file"): Result<Uint8Array, string> {
  let bytes: Uint8Array;
  try {
    bytes = codecs[kind].pack(value);
  } catch {
    return err("Cannot encode binary message");
  }
  return bytes.length > MESSAGE_LIMIT ? err("Binary message exceeds the transfer limit") : ok(bytes);
}

/** The value of a whole message; throws when the bytes aren't one. */
export function decodeBinaryMessage(bytes: Uint8Array, kind: TransferKind): unknown {
  return codecs[kind].unpack(bytes);
}
