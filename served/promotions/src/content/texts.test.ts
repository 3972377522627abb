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

test.each([
  ["a keyset with a prefix", "spring", "Title", "ru", undefined, "general"],
  ["one without it first", "both", "Title", "ru", undefined, "by its own name"],
  ["the region's own text", "spring", "Title", "ru", "kz", "in one region"],
  ["which is empty in a language that it lacks", "spring", "Title", "ru", "by", ""],
  ["no other language", "spring", "Title", "en", undefined, ""],
  ["no keys", "empty", "Title", "ru", undefined, ""],
  ["nothing that every object has", "__proto__", "constructor", "name", undefined, ""],
])("a text comes from %s", (_, keyset, key, lang, tld, text) => {
  expect(getTranslation(translations, keyset, key, lang, tld)).toBe(text);
  expect(getTranslation(undefined, keyset, key, lang, tld)).toBe("");
});
