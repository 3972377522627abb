import { fromBase64 } from "@zorvy/utils";
import { SdrfError } from "../SdrfError.ts";

/** The arrays that bytes are turned into, by the number that a stream gives them. */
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

/** Bytes that came as they are, or as base64 text. */
export function bytesOf(payload: unknown): Uint8Array<ArrayBuffer> {
  if (payload instanceof Uint8Array) return payload as Uint8Array<ArrayBuffer>;
  if (typeof payload === "string") return fromBase64(payload);
  throw new SdrfError("FM_BIN payload must be bytes or a base64 string, got {kind}", {
    kind: payload === null ? "null" : typeof payload,
  });
}

/** A copy of the bytes as the kind of array that was written. */
export function typedArrayOf(subtype: unknown, payload: unknown): ArrayBuffer | ArrayBufferView {
  if (!Number.isInteger(subtype) || !((subtype as number) in ARRAYS)) {
    throw new SdrfError("Unknown BinSubType: {subtype}", { subtype });
  }
  const { buffer } = typeof payload === "string" ? bytesOf(payload) : new Uint8Array(bytesOf(payload));
  const Type = ARRAYS[subtype as number];
  return Type ? new Type(buffer) : buffer;
}
