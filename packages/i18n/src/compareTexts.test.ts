/*
 * Checks that isSameText and compareTexts pick the same spellings as equal under the case rules of
 * the interface language.
 */
import { afterEach, expect, test } from "vitest";
import { compareTexts, isSameText } from "./compareTexts.ts";
import { type Locale, setLocale } from "./locale.ts";

afterEach(() => setLocale("ru"));

const TEXTS = ["izmir", "IZMIR", "İzmir", "İZMİR", "ızmır", "IZMİR"];

test.each<[Locale, string, string[]]>([
  ["tr", "izmir", ["izmir", "İzmir", "İZMİR"]],
  ["tr", "IZMIR", ["IZMIR", "ızmır"]],
  ["en", "izmir", ["izmir", "IZMIR"]],
  ["ru", "ızmır", ["ızmır"]],
])("in %s, %s is equal to %j", (locale, text, same) => {
  setLocale(locale);
  expect(TEXTS.filter((other) => isSameText(text, other))).toEqual(same);
  // A collator tie alone doesn't give 0: compareTexts then orders by the folded strings.
  expect(TEXTS.filter((other) => compareTexts(other, text) === 0)).toEqual(same);
});
