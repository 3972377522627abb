import { expect, it } from "vitest";
import { getObservationTextContentHash } from "./getObservationTextContentHash.ts";

it.each([
  ["abc", "qZk+NkcGgWq6Pi"],
  ["", "2jmj7l5rSw0yVb"],
  ["Слово", "rlKYHfgSlReNZn"],
])("returns the same hash for %j as other programs", (text, hash) => {
  expect(getObservationTextContentHash(text)).toBe(hash);
});
