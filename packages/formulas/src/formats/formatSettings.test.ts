/*
 * Checks that format codes built from settings look right when rendered, and that codes can be
 * sorted back into categories. The tests run the real parser and formatter, so they also cover how
 * these work together.
 */
import { setLocale } from "@zorvy/i18n";
import { expect, onTestFinished, test } from "vitest";
import { dateFormatsOf, fractionFormats, timeFormats } from "./formatLists.ts";
import { formatCategoryOf, negativeStyles, numberFormatOf, readNumberSettings } from "./formatSettings.ts";
import { numberFormatterOf } from "./numberFormatterOf.ts";

/**
 * Appends the colour to the text, so that one string checks both, and replaces no-break spaces to
 * keep the expected values readable.
 */
const showIn = (code: string, locale = "ru") => {
  const format = numberFormatterOf(code, { locale, date1904: false });
  return (value: number) => format(value).value.replace(/[\u00a0\u202f]/g, " ") + (format(value).color ?? "");
};

test.each([
  ["number", "₽", ["-1 234,5", "1 234,5red", "-1 234,5red", "(1 234,5)", "(1 234,5)red"]],
  ["currency", "₽", ["-1 234,5 ₽", "1 234,5 ₽red", "-1 234,5 ₽red", "(1 234,5) ₽", "(1 234,5) ₽red"]],
  ["currency", "$", ["-$ 1 234,5", "$ 1 234,5red", "-$ 1 234,5red", "$ (1 234,5)", "$ (1 234,5)red"]],
  ["accounting", "$", Array(5).fill("-$ 1 234,5")],
] as const)(
  "a %s format in %s shows negative numbers as chosen, and its settings are recognised",
  (category, symbol, looks) => {
    // The looks are in the order of `negativeStyles`. Settings are read back only for currencies:
    // a number format drops the symbol, and an accounting format ignores the negative style.
    for (const [at, negative] of negativeStyles.entries()) {
      const settings = { decimals: 1, isGrouped: true, negative, symbol };
      const code = numberFormatOf(category, settings);
      expect(showIn(code)(-1234.5)).toBe(looks[at]);
      expect(formatCategoryOf(code)).toBe(category);
      if (category === "currency") expect(readNumberSettings(code)).toEqual(settings);
    }
  },
);

// `currencyFormatOf` reads the interface language on each call, so it must be reset afterwards:
// the "$ 1 234,5" cases above need a language other than English.
test("amounts in English have the currency symbol directly before the number", () => {
  setLocale("en");
  onTestFinished(() => setLocale("ru"));
  const code = numberFormatOf("currency", { decimals: 2, isGrouped: true, negative: undefined, symbol: "€" });
  expect(showIn(code, "en")(-1234.5)).toBe("-€1,234.50");
});

test.each([
  ["General", "general"],
  ["@", "text"],
  ["", "general"],
  [";;;", "custom"],
  ['"да"', "custom"],
  ['0" шт."', "custom"],
  ['[>999]#,"K";0', "custom"],
  ["_-* #,##0.00_-;-* #,##0.00_-", "accounting"],
  ['_-* #,##0.00"р."_-;-* #,##0.00"р."_-', "accounting"],
  ['#,##0.00"р."', "currency"],
  ["0.0%", "percent"],
  ["#,##0_);[Red]\\(#,##0\\)", "number"],
])("the format %s has the category %s", (code, category) => expect(formatCategoryOf(code)).toBe(category));

// Sets with a single member prove that all codes agree. Dates with a time still count as dates.
test("all formats offered for dates, times and fractions have the right category", () => {
  const categoriesOf = (codes: readonly string[]) => new Set(codes.map(formatCategoryOf));
  expect(categoriesOf([...dateFormatsOf("ru"), ...dateFormatsOf("en")])).toEqual(new Set(["date"]));
  expect(categoriesOf(timeFormats)).toEqual(new Set(["time"]));
  expect(categoriesOf(fractionFormats)).toEqual(new Set(["fraction"]));
});
