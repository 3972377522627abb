/*
 * Runs four text helpers on tables of ordinary inputs and edge cases.
 */
import { expect, it } from "vitest";
import { formatBytes } from "./formatBytes.ts";
import { getDigit } from "./getDigit.ts";
import { isIso8601Date } from "./isIso8601Date.ts";
import { splitWords } from "./splitWords.ts";

it("formats bytes", () => {
  // Units step by 1024, so 1000 stays in bytes and 1536 gives 1.5 KB. TB is the largest unit here,
  // hence 3072 TB.
  expect([0, 1000, 1536, 1024 ** 3, 1_288_490_189, 3 * 1024 ** 5].map(formatBytes)).toEqual([
    "0 Bytes",
    "1000 Bytes",
    "1.5 KB",
    "1 GB",
    "1.2 GB",
    "3072 TB",
  ]);
});

it("returns the first character as a digit", () => {
  // "/" and ":" are the characters just before "0" and just after "9", so they catch a range that
  // is off by one.
  expect(["7a", "0", "a7", "", "/", ":"].map(getDigit)).toEqual([7, 0, undefined, undefined, undefined, undefined]);
});

// In "ABcDEFg_", the final underscore leaves an empty part, which must be dropped.
it.each([
  ["fooBarBaz", "foo Bar Baz"],
  ["HTMLParserNode", "HTML Parser Node"],
  ["ab12Cd", "ab12 Cd"],
  ["foo_bar-baz qux", "foo bar baz qux"],
  ["ABC", "ABC"],
  ["ABcDEFg_", "A Bc DE Fg"],
])("splits %s into words", (text, words) => {
  expect(splitWords(text).join(" ")).toBe(words);
});

it("recognises ISO 8601 dates", () => {
  const dates = ["2024-02-29", "2024-02", "2024-02-29T12:30:00Z", "2024-02-29T23:30:00.123+03:00", "2024-02-29T12:30"];
  expect(dates.filter((date) => !isIso8601Date(date))).toEqual([]);
  const others = ["2023-02-29", "2024-13-01", "2024-02-29T25:00Z", "29.02.2024", "1", "", 5, undefined, new Date()];
  expect(others.filter(isIso8601Date)).toEqual([]);
});
