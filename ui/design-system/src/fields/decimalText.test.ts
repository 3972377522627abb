/*
 * Checks formatting and parsing of decimal numbers, with the locale set globally before each
 * formatting.
 */
import { setLocale } from "@zorvy/i18n";
import { expect, test } from "vitest";
import { formatDecimal, formatWithUnit, parseDecimal } from "./decimalText.ts";

// Whitespace is dropped and the unit's case ignored, so " -.5 СМ" gives -0.5. Another unit, a
// second separator or an exponent gives `undefined`.
test.each([
  ["1,25", 1.25],
  [" -.5 СМ", -0.5],
  ["−1 000.", -1000],
  ["2 мм", undefined],
  ["1,2,3", undefined],
  ["1e3", undefined],
  ["", undefined],
])("%j in a field for centimetres is parsed as %j", (text, number) => {
  expect(parseDecimal(text, "см")).toBe(number);
});

// Rounding -0.001 gives negative zero, which must appear without its sign.
test.each([
  ["kk", 1234.567, "1234,57"],
  ["en", 0.1 + 0.2, "0.3"],
  ["ru", -0.001, "0"],
] as const)("in %s, %d is formatted as %j", (locale, number, text) => {
  setLocale(locale);
  expect(formatDecimal(number)).toBe(text);
});

test.each([
  ["tr", "%125"],
  ["ru", "125%"],
] as const)("in %s, a percentage is formatted as %s, and parsed with the sign on either side", (locale, text) => {
  setLocale(locale);
  expect([formatWithUnit(125, "%"), parseDecimal("%125", "%"), parseDecimal("125 %", "%")]).toEqual([text, 125, 125]);
});
