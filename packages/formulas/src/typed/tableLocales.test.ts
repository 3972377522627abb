import { expect, it } from "vitest";
import { numberLocaleOf } from "./numberLocaleOf.ts";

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
