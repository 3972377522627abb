import { sha1 } from "@noble/hashes/legacy.js";
import { utf8ToBytes } from "@noble/hashes/utils.js";
import { toBase64 } from "@zorvy/utils";

const HASH_LENGTH = 14;

/** Returns a hash that identifies an ignored word without storing the word in the file. */
export function getObservationTextContentHash(text: string): string {
  return toBase64(sha1(utf8ToBytes(text))).slice(0, HASH_LENGTH);
}
