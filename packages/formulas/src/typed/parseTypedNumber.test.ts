/*
 * Pins how typed text becomes a number, fraction, date or time, and which text is left alone. Most
 * cases go through `parseTypedNumber`; the number, date, time and fraction parsers are also called
 * directly for their own rules. Dates and times are checked in both directions, by value and by
 * formatting the value with the detected format code. Expected dates are day numbers, in which
 * 45366 is 15 March 2024 and the fraction is the time of day.
 */
import { setLocale } from "@zorvy/i18n";
import { describe, expect, it, onTestFinished } from "vitest";
import { dateFormatsOf, timeFormats } from "../formats/formatLists.ts";
import { localDateFormatsOf, SHORT_DATE_CODE } from "../formats/formatLocales.ts";
import { numberFormatterOf } from "../formats/numberFormatterOf.ts";
import { LocaleNumberParser } from "./LocaleNumberParser.ts";
import { parseDateText } from "./parseDateText.ts";
import { parseTimeText } from "./parseTimeText.ts";
import { parseFraction, parseTypedNumber } from "./parseTypedNumber.ts";

/**
 * The fixed year makes dates without one predictable: "15.03" is always 45366.
 */
const ru = { locale: "ru", date1904: false, currentYear: 2024 };
const en = { ...ru, locale: "en" };
const kk = { ...ru, locale: "kk" };

it("numbers are read with the separators of a language", () => {
  const parser = new LocaleNumberParser("ru");
  // The parser itself takes non-breaking spaces between groups; "1 234" with a plain space is
  // among the rejected texts below.
  expect(parser.parse("1\u00a0234\u00a0567,5")).toMatchObject({
    value: 1234567.5,
    hasGroupSeparator: true,
    decimals: 1,
  });
  expect(parser.parse("-1,5e3")).toMatchObject({ value: -1500, hasExponent: true });
  for (const text of ["1 234", "", "-", ",", "5%", " 5", "1.5", "1e999", "12\u00a034", "e5"]) {
    expect(parser.parse(text), text).toBeUndefined();
  }
  expect(new LocaleNumberParser("en").parse("12,345,678.90")).toMatchObject({ value: 12345678.9, decimals: 2 });
  // The point separates groups in Turkish, but a number with a leading zero can't have groups.
  // Reading it as 125 would be wrong by a factor of 1000.
  expect(new LocaleNumberParser("tr").parse("0.125")).toBeUndefined();
});

// Percentages are stored as fractions, so 15% is 0.15. Parentheses negate, and both the hyphen and
// the minus sign U+2212 count as a sign, even with a space after it.
it.each([
  ["1 234,5", ru, { value: 1234.5, hasGroupSeparator: true }],
  ["15%", ru, { value: 0.15, hasPercentSymbol: true }],
  ["99,4%", ru, { value: 0.994 }],
  ["%15", en, { value: 0.15, hasPercentSymbol: true }],
  ["1 500 руб.", ru, { value: 1500, currencySymbol: "₽" }],
  ["1.500,5 TL", { ...ru, locale: "tr" }, { value: 1500.5, currencySymbol: "₺" }],
  ["1 500 тг", kk, { value: 1500, currencySymbol: "₸" }],
  ["-$12.50", en, { value: -12.5, currencySymbol: "$", decimals: 2 }],
  ["$-12", en, { value: -12 }],
  ["$1,200", en, { value: 1200, currencySymbol: "$" }],
  ["0,125 €", ru, { value: 0.125, currencySymbol: "€" }],
  ["€ 5", ru, { value: 5, currencySymbol: "€" }],
  ["(5)", ru, { value: -5 }],
  ["(1 234,50 ₽)", ru, { value: -1234.5, currencySymbol: "₽" }],
  ["$(12.5)", en, { value: -12.5, currencySymbol: "$" }],
  ["(5%)", en, { value: -0.05, hasPercentSymbol: true }],
  ["\u22120,35 %", ru, { value: -0.0035, hasPercentSymbol: true }],
  ["$\u22125", en, { value: -5, currencySymbol: "$" }],
  ["- 1 500,5", ru, { value: -1500.5, hasGroupSeparator: true }],
  ["\u2212 500 ₽", ru, { value: -500, currencySymbol: "₽" }],
  ["- 2 1/2", ru, { kind: "fraction", value: -2.5 }],
] as const)("%s is read as a number", (text, options, number) => {
  // Compares just the listed properties, so each row names what matters for it.
  expect(parseTypedNumber(text, options)).toMatchObject(number);
});

// With decimals, two parts are minutes and seconds: "12:30,5" is 12 × 60 + 30.5 seconds. Without
// them, "14:30" is hours and minutes.
it.each([
  ["2 1/2", ru, 2.5],
  ["14:30", ru, 14.5 / 24],
  ["7:05:09 PM", en, (19 * 3600 + 5 * 60 + 9) / 86400],
  ["30:15:00", ru, 30.25 / 24],
  ["12:30:15,5", ru, (12 * 3600 + 30 * 60 + 15.5) / 86400],
  ["12:30,5", ru, (12 * 60 + 30.5) / 86400],
  ["30:00:01.25", en, 30 / 24 + 1.25 / 86400],
  ["15.03.2024", ru, 45366],
  ["15/03/2024", ru, 45366],
  ["3/15/2024", en, 45366],
  ["2024-03-15", ru, 45366],
  ["15 марта", ru, 45366],
  ["5 марта 2024", ru, 45356],
  ["05.03", ru, 45356],
  ["15 марта 2024 г.", ru, 45366],
  ["15 марта 2024 года", ru, 45366],
  ["15.03.2024 г.", ru, 45366],
  ["пятница, 15.03.2024", ru, 45366],
  ["2024 ж. 15 наурыз", kk, 45366],
  ["2024 жылғы 15 наурыз", kk, 45366],
  ["15 наурыз 2024", kk, 45366],
  ["15 мар 2024", ru, 45366],
  ["март 2024", ru, 45352],
  ["March 15, 2024", en, 45366],
  ["15-Mar-2024", en, 45366],
  ["15.03", ru, 45366],
  ["3/15", en, 45366],
  ["15.03.2024 14:30", ru, 45366 + 14.5 / 24],
  ["15.03.2024 14:30:05", ru, 45366 + (14 * 3600 + 30 * 60 + 5) / 86400],
  ["01.01.1900", ru, 1],
] as const)("%s is read with the number format that shows it as typed", (text, options, value) => {
  const typed = parseTypedNumber(text, options)!;
  // Times are fractions of 86400 seconds and rarely exact in binary, hence the tolerance.
  expect(typed.value).toBeCloseTo(value, 9);
  // Also narrows the type, as plain numbers are expected to have no format code to check below.
  if (typed.kind === "number") throw new Error("not a plain number");
  // The built-in short date formats depend on the user's language.
  if (!/^m/.test(typed.formatCode)) expect(numberFormatterOf(typed.formatCode, options)(typed.value).value).toBe(text);
});

it.each(["ru", "en", "tr", "kk"])("in %s, dates and times can be read in all formats that are offered", (locale) => {
  const options = { ...ru, locale };
  const { shortDate, longDate } = localDateFormatsOf(locale);
  // The name of a month alone isn't a date, and "mm:ss" looks like hours and minutes.
  const formats = [...dateFormatsOf(locale), ...timeFormats].filter((code) => !["mmmm", "mm:ss"].includes(code));
  for (const code of [...formats, longDate, `${shortDate} h:mm`]) {
    const format = numberFormatterOf(code === SHORT_DATE_CODE ? shortDate : code, options);
    // These are 15 March 2024 at about 13:30:08, 5 May at 06:00 and 31 December at midnight. They
    // lie in `currentYear`, so formats without a year can be read back.
    for (const moment of [45_366.5626, 45_417.25, 45_657]) {
      const text = format(moment).value;
      const typed = parseTypedNumber(text, options);
      // Compares texts instead of values because a format may drop part of the moment: a date
      // format loses the time.
      expect(typed && format(typed.value).value, code).toBe(text);
    }
  }
});

// "5/3" is 5 March (45356) in Britain but 3 May (45415) in the United States. Dates with a month's
// name don't depend on the region.
it("English dates begin with the day if that is usual in the user's region", () => {
  const read = (tag: string) => {
    setLocale(tag);
    const dates = ["5/3/2024", "5/3", "March 5", "5 March 2024"].map((text) => parseTypedNumber(text, en)?.value);
    return [...dates, numberFormatterOf(localDateFormatsOf("en").shortDate, en)(45_356).value, dateFormatsOf("en")[1]];
  };
  // The locale is shared state outside this test. The reset is registered before the first change,
  // so it runs even if an expectation fails.
  onTestFinished(() => setLocale("ru"));
  expect(read("en-GB")).toEqual([45_356, 45_356, 45_356, 45_356, "05/03/2024", "dd/mm"]);
  expect(read("en-US")).toEqual([45_415, 45_415, 45_356, 45_356, "3/5/2024", "mm/dd"]);
});

// 1 January 1904 is day 0 here, so the 2nd is 1 and earlier dates have no number.
it("days are counted from 1904 if the workbook does", () => {
  expect(parseTypedNumber("02.01.1904", { ...ru, date1904: true })!.value).toBe(1);
  expect(parseTypedNumber("31.12.1903", { ...ru, date1904: true })).toBeUndefined();
});

// Most texts break a single rule: 31 February doesn't exist, "5.10.1" has a one-digit year,
// "$1,200" has three decimals in Russian, and 15 March 2024 was a Friday, not a Thursday
// ("четверг").
it("text that only resembles a number or a date stays text", () => {
  const russian = [
    "",
    "A1",
    "1 2",
    "15 03 2024",
    "31.02.2024",
    "8-800-555",
    "15.03.1899",
    "5.10.1",
    "1/0",
    "5 %$",
    "$1,200",
    "1,200 $",
    "-$1,200",
    "$5%",
    "март",
    "5 шт",
    "- 5 шт",
    "- - 5",
    "(-5)",
    "(5",
    "(5) (6)",
    "12:30:15.5",
    "12:60,5",
    "1:30,5 PM",
    "1.5 г.",
    "четверг, 15 марта 2024 г.",
    "счёт 15.03.2024",
    "5\u22123\u22122024\u2212",
  ];
  for (const text of russian) expect(parseTypedNumber(text, ru), text).toBeUndefined();
  // In English the point is the decimal separator, so "1.2.3" isn't a date, and Russian month
  // names aren't recognized.
  for (const text of ["1.5.", "1.2.3", "1,5", "€1.200", "1.200 €", "мар 2024", "15 марта"])
    expect(parseTypedNumber(text, en), text).toBeUndefined();
  expect(parseTypedNumber("1.5", ru)).toMatchObject({ kind: "date", formatCode: "dd.mm" });
  // Needs Turkish case folding, in which capital "I" corresponds to dotless "ı".
  expect(parseTypedNumber("1 KASIM", { ...ru, locale: "tr" })).toMatchObject({ kind: "date", formatCode: "d mmmm" });
  // A date wins over a fraction here; `parseFraction`, called directly below, reads the same text
  // as 0.5.
  expect(parseTypedNumber("1/2", en)).toMatchObject({ kind: "date", formatCode: "mm/dd" });
  expect(parseDateText("15.03.1899", { ...ru, allowsEarlyYears: true })).toMatchObject({ year: 1899 });
  expect(parseFraction("1/2", true)).toMatchObject({ value: 0.5 });
});

describe("parseTimeText", () => {
  it("reads hours, minutes and seconds, of which all but the hours can be missing", () => {
    // Minutes or seconds missing after a colon count as zero, and hours may exceed 23 unless AM or
    // PM follows.
    for (const text of ["14:", "14:30:", "25:00", "12:05 pm", "0:00 AM", "5 PM"])
      expect(parseTimeText(text, "en"), text).toBeDefined();
    for (const text of ["14", "14:60", "13 PM", "1:2:3:4", "5 XM"])
      expect(parseTimeText(text, "en"), text).toBeUndefined();
    // The hour is taken modulo 12 before PM adds 12, so 12 AM is midnight and 12 PM noon.
    expect(parseTimeText("12 AM", "en")!.value).toBe(0);
  });
});
