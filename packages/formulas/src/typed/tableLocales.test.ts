/*
 * Checks how the texts of a table decide on one notation for its numbers or its dates, with the
 * user's language as the fallback. Rows give that language, the expected one and the texts.
 */
import { setLocale } from "@zorvy/i18n";
import { afterEach, expect, it } from "vitest";
import { dateLocaleOf, numberLocaleOf } from "./tableLocales.ts";

// Short numbers don't block a switch: 1.234,56 alone is clear enough for "tr", even if 14.03 can't
// be read that way. No language reads both 12,5 and 129.99, so "ru" stays.
it.each([
  ["ru", "en", ["Price", "4.5", "129.99", "14.03.2026"]],
  ["ru", "en", ["1,200", "1,234,567"]],
  ["ru", "en", ["12.5%", "$5.20", "-45.10"]],
  ["ru", "tr", ["1.234,56 TL"]],
  ["tr", "en", ["1.234", "129.5"]],
  ["en", "ru", ["1 234,50 ₽", "4,5"]],
  ["ru", "ru", ["4.5", "12.30", "1.2.3", "192.168.0.1", "14.03.2026", "05.2026", "46.90", "Chapter 1.234"]],
  ["ru", "ru", ["1 234,56", "$5.20"]],
  ["ru", "ru", ["12,5", "129.99"]],
  ["ru", "ru", ["1.250", "12.500", "-1.250"]],
  ["en", "tr", ["1.250", "199,90"]],
  ["ru", "tr", ["14.03", "1.234,56"]],
  ["tr", "tr", ["1.200", "1.234.567,8"]],
  ["en", "en", ["1,200", "1.5"]],
])("in %s, numbers are read as in %s for %j", (locale, expected, texts) => {
  expect(numberLocaleOf(texts, locale)).toBe(expected);
});

afterEach(() => setLocale("ru"));

// 31/31/2026 is ignored because no language can read it, and texts that don't end with a year or a
// time after it don't count.
it.each([
  ["tr", "en", ["10/12/2026", "09/30/2026", "28 Sep 2026", "Sep 3, 2026 14:30"]],
  ["en", "ru", ["10/12/2026", "30/09/2026"]],
  ["en", "tr", ["30.09.2026", "3 Ağu 2026"]],
  ["tr", "tr", ["10/12/2026", "2026-09-30", "12/25", "31/31/2026", "Sep 3"]],
  ["tr", "tr", ["30.09.2026", "09/30/2026"]],
])("in %s, dates are read as in %s for %j", (locale, expected, texts) => {
  expect(dateLocaleOf(texts, locale)).toBe(expected);
});

// With both regions, "en" can't read 09/30/2026 either, which leaves "en-US", the last one tried.
it.each(["tr-TR", "en-GB"])("in %s, US dates are accepted, too", (tag) => {
  setLocale(tag);
  expect(dateLocaleOf(["10/12/2026", "09/30/2026"], tag.slice(0, 2))).toBe("en-US");
  expect(dateLocaleOf(["10/12/2026"], tag.slice(0, 2))).toBe(tag.slice(0, 2));
});
