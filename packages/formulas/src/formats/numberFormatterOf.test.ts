/*
 * Checks number formatting end to end, from a format code and a value to the displayed text. The
 * tables cover the formatter itself, the TEXT function with codes written in several languages,
 * and the fitting of a result into a limited width. Between them, two smaller tests cover section
 * colours and the 1904 date system. Each row runs as its own test, and formatters come from a
 * shared cache, so rows must not depend on each other.
 */
import { expect, it } from "vitest";
import { fitNumberToWidth } from "./fitNumberToWidth.ts";
import { formatAsText } from "./formatAsText.ts";
import { numberFormatterOf } from "./numberFormatterOf.ts";

const en = { locale: "en", date1904: false };
/**
 * The sections are for positive, negative, zero and text values. The plain value leaves out the
 * padding of "_(" and the fill of "* ", so -5 gives "$(5.00)"; both only appear once the result is
 * fitted to a width.
 */
const ACCOUNTING = '_("$"* #,##0.00_);_("$"* \\(#,##0.00\\);_("$"* "-"??_);_(@_)';

// Edge cases of section choice are easy to break. With "[>5]0;[<2]0", 3 meets neither condition
// and shows nothing, while a second section without a condition after "[>=1000]" takes the rest,
// so -5 keeps its sign. In the date rows, 60 is 29 February 1900, a day that only spreadsheets
// count, and 12,233 seconds are 3:23:53, which after three days makes hour 75.
it.each<[string, number | string, string]>([
  ["General", 0.1 + 0.2, "0.3"],
  ["General", -1 / 3, "-0.333333333"],
  ["General", 99_999_999_999.5, "1E+11"],
  ["General", 0.0000123456789, "1.23457E-05"],
  ["0.00", 1.005, "1.01"],
  ["0.00", -0.001, "0.00"],
  ["#,##0.0#", -999_999.999, "-1,000,000.0"],
  ["0", 2 ** 60, "1152921504606850000"],
  ["0.0,,", 1_250_000, "1.3"],
  ["??.0?%", 0.015, " 1.5 %"],
  [".00", 12.5, "12.50"],
  ["(000) 000-00-00", 74951234567, "(7495) 123-45-67"],
  ["0.00E+00", 99_999, "1.00E+05"],
  ["##0.0E+0", 0.0000123, "12.3E-6"],
  ["# ?/?", 0.333, " 1/3"],
  ["# #/#", 0.5, "1/2"],
  ["0 0/0", 0, "0 0/1"],
  ["##.#E+0", 0, "00.E+0"],
  ["# ??/??", -Math.PI, "-3 14/99"],
  ["# ?/?", 1.99, "2    "],
  ["# #/#", 2, "2"],
  ["?/16", 2.5, "40/16"],
  [ACCOUNTING, -5, "$(5.00)"],
  [ACCOUNTING, 0, "$-  "],
  ['0;0;0;"<"@";"', "a", "<a;"],
  ["0.0", "a", "a"],
  ["@", -1.5, "-1.5"],
  ["0;;", -1, ""],
  ['[>=1000]0,"k";0', -5, "-5"],
  ["[>5]0;[<2]0", 3, ""],
  ["0 [$₽-419]", 5, "5 ₽"],
  ["yyyy-mm-dd ddd", 60, "1900-02-29 Wed"],
  ["d mmm yy", 61, "1 Mar 00"],
  ["m/d h:mm AM/PM", 45_366.9999999, "3/16 12:00 AM"],
  ["h:mm", 0.520833, "12:30"],
  ["m/d", 45_366.999999, "3/15"],
  ["m/d", 45_366.9999999999, "3/16"],
  ['s:m" @ hour "[hh]', 3 + 12_233 / 86_400, "53:23 @ hour 75"],
  ['[h]:mm "of" h', 1.5, "36:00 of 36"],
  ["[s] s", 1, "86400 86400"],
  ["h:mm:ss m/d", 45_366.5, "12:00:00 3/15"],
  ["[h]:mm:ss.00", 1.5 + 1.25 / 86_400, "36:00:01.25"],
  ["[$-419]d mmmm", 45_366, "15 марта"],
  ["[$-43F]d mmmm, dddd", 45_366, "15 наурыз, жұма"],
  ["[$-F800]d", 45_366, "Friday, March 15, 2024"],
  ["d", -1, "########"],
  ["d", 3e6, "########"],
])("in %s, the value %s is shown as %s", (code, value, shown) => {
  expect(numberFormatterOf(code, en)(value).value).toBe(shown);
});

it("the result has the colour of the selected section", () => {
  const format = numberFormatterOf("[Color10]0;[Red]0;0", en);
  // Three sections stand for above zero, below zero and the rest, so 0 gets the third one, which
  // names no colour.
  expect([1, -1, 0].map((value) => format(value).color)).toEqual([17, "red", undefined]);
});

it("days are counted from 1904 if the workbook does, and times can be negative then", () => {
  const options = { ...en, date1904: true };
  expect(numberFormatterOf("yyyy-mm-dd ddd", options)(0).value).toBe("1904-01-01 Fri");
  // A quarter of a day before the start is minus six hours. With the 1900 system, a negative date
  // is filled with "#" instead.
  expect(numberFormatterOf("h:mm", options)(-0.25).value).toBe("-6:00");
});

// Codes may use the letters and separators of the locale or those of files. In Turkish, "ss:dd"
// means hours and minutes, but "dd/yy" stays day and year. A plain "/" takes the date separator of
// the locale, so Russian shows "15.03.2024", unless a language code such as "[$-409]" comes first.
// An undefined text means that the value can't be shown as a date.
it.each<[string, string, number, string | undefined]>([
  ["ru", "ДД.ММ.ГГГГ г.", 45_366, "15.03.2024 г."],
  ["ru", "ММММ, ДДД", 45_366, "Март, Пт"],
  ["ru", '[ч]:мм:сс,0 "мс"', 1.5, "36:00:00,0 мс"],
  ["ru", "# ##0,00 м", 1234.5, "1\u00a0234,50 м"],
  ["ru", "#,##0.00_)", 1234.5, "1\u00a0234,50 "],
  ["ru", "Основной", 1.5, "1,5"],
  ["ru", "ДД", -1, undefined],
  ["ru", ",00", 1.5, "1,50"],
  ["kk", "# ##0,00", 1234.5, "1\u00a0234,50"],
  ["kk", "ЖЖЖЖ ж. К АААА", 45_366, "2024 ж. 15 наурыз"],
  ["kk", "ДД.ММ.ГГГГ", 45_366, "15.03.2024"],
  ["tr", "#.##0,00", 1234.5, "1.234,50"],
  ["tr", "#,##0.00", 1234.5, "1.234,50"],
  ["tr", "0.00", 1234.5, "1234,50"],
  ["tr", "gg.aa.yyyy ss:dd:nn", 45_366.5625, "15.03.2024 13:30:00"],
  ["tr", "[ss]:dd", 1.5625, "37:30"],
  ["tr", "dd.mm.yyyy hh:mm:ss", 45_366.5625, "15.03.2024 13:30:00"],
  ["tr", "dd/yy", 45_366, "15.24"],
  ["ru", "dd/mm/yyyy", 45_366, "15.03.2024"],
  ["ru", '[$-409]dd/mm", "d"/"m\\/yy', 45_366, "15/03, 15/3/24"],
  ["en", "dd/mm/yyyy", 45_366, "15/03/2024"],
  ["en", "#,##0.00", 1234.5, "1,234.50"],
  ["en", "ДД.ММ.ГГГГ", 45_366, "15.03.2024"],
])("in %s, the TEXT function accepts the format %s", (locale, code, value, text) => {
  expect(formatAsText(value, code, { locale, date1904: false })).toBe(text);
});

// Only the general format may lose digits to fit: -1.23456 becomes "-1.23" in five characters,
// whereas "0.00" turns into "#####". Text that is too long stays whole.
it.each<[string, number | string, number, string]>([
  ["General", -1.23456, 5, "-1.23"],
  ["General", 123_456_789, 7, "1.2E+08"],
  ["General", 123_456, 4, "####"],
  ["0.00", 123.456, 5, "#####"],
  ["d", -1, 3, "###"],
  [ACCOUNTING, 5, 10, " $   5.00 "],
  ["@*.", "too long", 3, "too long"],
])("in %s, the value %s is fitted into %i characters", (code, value, width, shown) => {
  // Counting every character as one unit makes the widths in the table exact.
  expect(fitNumberToWidth(numberFormatterOf(code, en)(value), width, (text) => text.length)).toBe(shown);
});
