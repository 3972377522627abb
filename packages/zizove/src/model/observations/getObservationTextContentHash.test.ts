/*
 * Pins shortened hashes for ASCII, empty and Cyrillic text, because stored hashes must match those
 * of other programs.
 */
import { expect, it } from "vitest";
import { getObservationTextContentHash } from "./getObservationTextContentHash.ts";

it.each([
  ["abc", "qZk+NkcGgWq6Pi"],
  ["", "2jmj7l5rSw0yVb"],
  ["Слово", "rlKYHfgSlReNZn"],
])("the hash of %j is the same as in other programs", (text, hash) => {
  expect(getObservationTextContentHash(text)).toBe(hash);
});
