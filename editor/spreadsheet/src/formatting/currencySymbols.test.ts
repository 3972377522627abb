/*
 * Checks the order of the currency symbols for each language: its own symbol first, then the
 * others without repeating it.
 */
import { type Locale, setLocale } from "@zorvy/i18n";
import { afterEach, expect, test } from "vitest";
import { currencySymbols } from "./currencySymbols.ts";

// The locale outlives a test, so it is reset.
afterEach(() => setLocale("ru"));

test.each<[Locale, string]>([
  ["ru", "₽¥$€"],
  ["en", "$₽¥€"],
  ["tr", "₺₽¥$€"],
  ["kk", "₸₽¥$€"],
])("in %s, the currency menu offers %s", (locale, symbols) => {
  setLocale(locale);
  expect(currencySymbols().join("")).toBe(symbols);
});
