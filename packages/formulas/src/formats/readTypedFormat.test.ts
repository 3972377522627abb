/*
 * Checks how a format typed by a user becomes the code stored in files. The first table translates
 * separators and date letters, quotes loose words and rejects invalid input with `undefined`. The
 * second test makes sure that stored codes pass through unchanged in each tested locale, because
 * the same function reads both.
 */
import { expect, test } from "vitest";
import { dateFormatsOf, fractionFormats, timeFormats } from "./formatLists.ts";
import { negativeStyles, numberFormatOf } from "./formatSettings.ts";
import { readTypedFormat } from "./readTypedFormat.ts";

// In "ДД.ММ.ГГГГ г.", the single "г" is the sign for a year, not a date letter, so it is quoted as
// a word. "0@" is rejected because one section can't mix digits and text.
test.each([
  ["ru", "# ##0,00", "#,##0.00"],
  ["ru", "#\u00a0##0", "#,##0"],
  ["ru", "0,0%;-0,000", "0.0%;-0.000"],
  ["ru", '# ##0,00" ₽";[Red]-# ##0,00" ₽"', '#,##0.00" ₽";[Red]-#,##0.00" ₽"'],
  ["ru", "ДД.ММ.ГГГГ", "dd.mm.yyyy"],
  ["ru", '[ч]:мм:сс,0;Д ММММ ГГГГ "г."', '[h]:mm:ss.0;d mmmm yyyy "г."'],
  ["ru", "ДД.ММ.ГГГГ г.", 'dd.mm.yyyy "г".'],
  ["ru", "Основной;-# ###/###", "General;-# ###/###"],
  ["tr", "gg.aa.yyyy ss:dd", "dd.mm.yyyy hh:mm"],
  ["ru", "0 руб.", '0 "руб".'],
  ["kk", "КК.АА.ЖЖЖЖ", "dd.mm.yyyy"],
  ["tr", "#.##0,00", "#,##0.00"],
  ["tr", "0.000,00", "0,000.00"],
  ["en", "0,000.0", "0,000.0"],
  ["ru", '0.00" rub', undefined],
  ["ru", "0;0;0;0;0", undefined],
  ["ru", "0.00 rubles", undefined],
  ["ru", "[Rot]0", undefined],
  ["ru", "0 [", undefined],
  ["ru", "0@", undefined],
])("in %s, %s is accepted for %s", (locale, typed, code) => {
  expect(readTypedFormat(typed, locale)).toBe(code);
});

test.each(["ru", "en", "tr", "kk"])("in %s, the formats in files are accepted unchanged", (locale) => {
  const settings = { decimals: 2, isGrouped: true, symbol: "₽" };
  // The list includes the formats offered by the settings, so none of them may be altered when
  // read back.
  const codes = [
    ...[
      "General",
      "#,##0",
      "#,##0.00",
      "0.00E+00",
      "[h]:mm:ss",
      "mm:ss.0",
      "@",
      "0.0,",
      "[>=100]0;[$-F800]dddd, mmmm dd, yyyy",
    ],
    ...[...dateFormatsOf(locale), ...timeFormats, ...fractionFormats],
    ...negativeStyles.flatMap((negative) => [
      numberFormatOf("currency", { ...settings, negative }),
      numberFormatOf("accounting", { ...settings, negative }),
    ]),
  ];
  expect(codes.map((code) => readTypedFormat(code, locale))).toEqual(codes);
});
