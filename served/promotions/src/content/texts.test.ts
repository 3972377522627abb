/*
 * Checks how `getTranslation` picks a keyset, then a regional or general key, and falls back to an
 * empty string. The fixture mirrors the nesting that the lookup walks through: keysets, keys,
 * translations, language, form.
 */
import { expect, test } from "vitest";
import { getTranslation } from "./texts.ts";

const say = (form: string) => ({ translations: { ru: { form } } });
const translations = {
  keysets: {
    promo_spring: { keys: { Title: say("general"), Title_kz: say("in one region"), Title_by: { translations: {} } } },
    both: { keys: { Title: say("by its own name") } },
    promo_both: { keys: { Title: say("the other") } },
    empty: {},
  },
};

// For "by" the entry `Title_by` exists, so it is chosen before its translations are read, and the
// general `Title` isn't tried again.
test.each([
  ["a text of a keyset with a prefix", "spring", "Title", "ru", undefined, "general"],
  ["a text of the keyset without a prefix if there are both", "both", "Title", "ru", undefined, "by its own name"],
  ["the text for the region", "spring", "Title", "ru", "kz", "in one region"],
  ["an empty string if the text for the region isn't translated", "spring", "Title", "ru", "by", ""],
  ["an empty string if the text is in another language only", "spring", "Title", "en", undefined, ""],
  ["an empty string for a keyset without keys", "empty", "Title", "ru", undefined, ""],
  ["an empty string for inherited properties", "__proto__", "constructor", "name", undefined, ""],
])("getTranslation returns %s", (_, keyset, key, lang, tld, text) => {
  expect(getTranslation(translations, keyset, key, lang, tld)).toBe(text);
  // Missing translations must give an empty string for the same arguments, not throw.
  expect(getTranslation(undefined, keyset, key, lang, tld)).toBe("");
});
