/*
 * Checks which language decides the capital of "i": that of the mark, or that of the interface if
 * the mark is absent or has another script, as "ru-RU" does. "x-none" gives no language at all.
 */
import { afterEach, expect, test } from "vitest";
import { type Locale, setLocale } from "./locale.ts";
import { toUppercase } from "./toUppercase.ts";

afterEach(() => setLocale("ru"));

test.each<[Locale, string | { val?: string } | undefined, string]>([
  ["ru", undefined, "I"],
  ["tr", undefined, "İ"],
  ["tr", "ru-RU", "İ"],
  ["tr", "en-US", "I"],
  ["tr", "x-none", "I"],
  ["ru", "tr-TR", "İ"],
  ["en", { val: "tr" }, "İ"],
])('in %s, the capital of "i" in text marked with %j is %s', (locale, mark, capital) => {
  setLocale(locale);
  expect(toUppercase("i", mark)).toBe(capital);
});
