// This entry never loads the library's native accelerator, so pages and processes run the same code.
import { Packr } from "msgpackr/pack";

const packr = new Packr({ useRecords: false, copyBuffers: false });

/** The bytes in which a port's message crosses between processes. */
export function encodePortMessage(message: unknown): Uint8Array<ArrayBuffer> {
  return packr.pack(message) as Uint8Array<ArrayBuffer>;
}

/** Byte arrays in the message are views into `bytes`. */
export function decodePortMessage(bytes: Uint8Array): unknown {
  return packr.unpack(bytes);
}
