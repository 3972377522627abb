// This entry point doesn't load the library's native code, so renderers and Node.js processes run the same code.
import { Packr } from "msgpackr/pack";

const packr = new Packr({ useRecords: false, copyBuffers: false });

/** Encodes a port's message. */
export function encodePortMessage(message: unknown): Uint8Array<ArrayBuffer> {
  return packr.pack(message) as Uint8Array<ArrayBuffer>;
}

/** Byte arrays in the message are views of `bytes`. */
export function decodePortMessage(bytes: Uint8Array): unknown {
  return packr.unpack(bytes);
}
