/*
 * Writes one hash under two bookmark names in turn: entries are told apart by name, so the second
 * is added.
 */
import { expect, it } from "vitest";
import { readIgnoredWords, writeIgnoredWords } from "./ignoredWords.ts";

it("keeps a word that is ignored at two positions", () => {
  const words = new Map([["_Int_a", "hash"]]);
  const part = writeIgnoredWords(words);
  words.set("_Int_b", "hash");
  const saved = writeIgnoredWords(words, part);
  expect([readIgnoredWords(saved), saved.observations!.children!.length]).toEqual([words, 2]);
});
