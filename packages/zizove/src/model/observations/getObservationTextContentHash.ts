import { sha1 } from "@noble/hashes/legacy.js";
import { utf8ToBytes } from "@noble/hashes/utils.js";
import { toBase64 } from "@zorvy/utils";

const HASH_LENGTH = 14;

/** Tells whether a word is still the one that the user decided about, without keeping the word in the file. */
export function getObservationTextContentHash(text: string): string {
  return toBase64(sha1(utf8ToBytes(text))).slice(0, HASH_LENGTH);
}
