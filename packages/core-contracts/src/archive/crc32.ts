import { systemZlib } from "./systemZlib.ts";

/**
 * The checksums of each byte value, followed by 0, 1, 2 or 3 more bytes, so that four bytes are processed in one step.
 */
const table = new Int32Array(4 * 256);
for (let index = 0; index < table.length; index++) {
  let value = index < 256 ? index : table[index - 256]!;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  table[index] = value;
}

/** Returns the checksum of an archive entry. */
export function crc32(bytes: Uint8Array): number {
  if (systemZlib) return systemZlib.crc32(bytes);
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let sum = -1;
  let at = 0;
  for (; at + 4 <= bytes.length; at += 4) {
    sum ^= view.getInt32(at, true);
    sum =
      table[768 + (sum & 255)]! ^
      table[512 + ((sum >>> 8) & 255)]! ^
      table[256 + ((sum >>> 16) & 255)]! ^
      table[sum >>> 24]!;
  }
  for (; at < bytes.length; at++) sum = table[(sum ^ bytes[at]!) & 255]! ^ (sum >>> 8);
  return ~sum >>> 0;
}
