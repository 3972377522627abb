/*
 * Checks a password against the hash stored in a sheet's protection. With a `hashValue`, the
 * salted password is hashed and then hashed again `spinCount` times, with regular pauses for the
 * caller, and an unknown algorithm gives false. Without one, the short old hash is compared with
 * several encodings of the password.
 */
import { md5, ripemd160, sha1 } from "@noble/hashes/legacy.js";
import { sha256, sha384, sha512 } from "@noble/hashes/sha2.js";
import { fromBase64, type Task } from "@zorvy/utils";
import type { PartNode } from "@zorvy/workbook";

type Protection = PartNode<"s:CT_SheetProtection">;

const hashes: Readonly<Record<string, (message: Uint8Array) => Uint8Array>> = {
  MD5: md5,
  "RIPEMD-160": ripemd160,
  "SHA-1": sha1,
  "SHA-256": sha256,
  "SHA-384": sha384,
  "SHA-512": sha512,
};

/** Number of rounds between two pauses. */
const PORTION = 500;

export function hasPassword({ password, hashValue }: Protection): boolean {
  return !!(hashValue || password);
}

/** Whether a password matches that of a protected sheet. The many rounds make it slow to guess. */
export function* isPasswordOf(protection: Protection, password: string): Task<boolean> {
  const { algorithmName = "SHA-512", hashValue, saltValue = "", spinCount = 0 } = protection;
  if (!hashValue) return isLegacyPassword(protection.password ?? "", password);
  const digest = hashes[algorithmName.toUpperCase()];
  if (!digest) return false;
  let hash = digest(Uint8Array.from([...fromBase64(saltValue), ...toUtf16(password)]));
  // Reused in each round: the last hash, then four bytes that `counter` writes into the same
  // buffer, low byte first. For SHA-512 these are 64 + 4 bytes.
  const round = new Uint8Array(hash.length + 4);
  const counter = new DataView(round.buffer, hash.length);
  for (let count = 0; count < spinCount; count++) {
    round.set(hash);
    counter.setUint32(0, count, true);
    hash = digest(round);
    if (count % PORTION === 0) yield;
  }
  const stored = fromBase64(hashValue);
  return stored.length === hash.length && hash.every((byte, at) => byte === stored[at]);
}

/**
 * The old format only stores 16 bits of the password. Programs differ in its encoding, and in whether bytes are signed.
 */
function isLegacyPassword(stored: string, password: string): boolean {
  const spellings = [new TextEncoder().encode(password), toWindows1251(password)];
  const hashes = spellings.flatMap((bytes) => [legacyHash(bytes), legacyHash(Int8Array.from(bytes))]);
  // A missing hash parses to NaN, which no result equals, so the answer is false.
  return hashes.includes(Number.parseInt(stored, 16));
}

/**
 * Takes the bytes from last to first and rotates 15 bits left by one before each. For "a", 0x61
 * turns into 0xC2, and XOR with the length 1 and 0xCE4B gives 0xCE88.
 */
function legacyHash(bytes: Uint8Array | Int8Array): number {
  const turn = (hash: number) => ((hash >> 14) & 1) | ((hash << 1) & 0x7fff);
  let hash = 0;
  for (const byte of bytes.toReversed()) hash = (turn(hash) ^ byte) & 0xffff;
  return turn(hash) ^ bytes.length ^ 0xce4b;
}

function toUtf16(text: string): Uint8Array {
  return new Uint8Array(Uint16Array.from({ length: text.length }, (_, at) => text.charCodeAt(at)).buffer);
}

/** Only supports ASCII and Russian characters. */
function toWindows1251(text: string): Uint8Array {
  // The letters from А to я are in one run in both encodings: П is 0x41F and becomes 0x0F + 0xC0 =
  // 0xCF. Ё and ё lie outside this run.
  return Uint8Array.from(text, (letter) => {
    const code = letter.charCodeAt(0);
    if (letter === "Ё") return 0xa8;
    if (letter === "ё") return 0xb8;
    return code >= 0x410 && code <= 0x44f ? code - 0x410 + 0xc0 : code;
  });
}
