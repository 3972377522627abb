import { fromBase64 } from "@zorvy/utils";
import { SdrfError } from "../SdrfError.ts";

/** The array types for binary data, by their number in the stream. */
const ARRAYS: (undefined | (new (bytes: ArrayBuffer) => ArrayBufferView))[] = [
  undefined,
  Uint8Array,
  Int8Array,
  Uint16Array,
  Int16Array,
  Uint32Array,
  Int32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
  Uint8ClampedArray,
  DataView,
];

/** Returns bytes from a byte array or base64 string. */
export function decodeBytes(payload: unknown): Uint8Array<ArrayBuffer> {
  if (payload instanceof Uint8Array) return payload as Uint8Array<ArrayBuffer>;
  if (typeof payload === "string") return fromBase64(payload);
  throw new SdrfError("FM_BIN payload must be bytes or a base64 string, got {kind}", {
    kind: payload === null ? "null" : typeof payload,
  });
}

/** Returns a copy of the bytes as an array of the original type. */
export function decodeTypedArray(subtype: unknown, payload: unknown): ArrayBuffer | ArrayBufferView {
  if (!Number.isInteger(subtype) || !((subtype as number) in ARRAYS)) {
    throw new SdrfError("Unknown BinSubType: {subtype}", { subtype });
  }
  const { buffer } = typeof payload === "string" ? decodeBytes(payload) : new Uint8Array(decodeBytes(payload));
  const Type = ARRAYS[subtype as number];
  return Type ? new Type(buffer) : buffer;
}
