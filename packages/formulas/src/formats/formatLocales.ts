import { dateLocale, KAZAKH_MONTHS } from "@zorvy/i18n";

/** The decimal separator and the thousands separator of a language. */
export interface NumberSeparators {
  readonly decimal: string;
  readonly group: string;
}

/** The names of the months, from January, and of the weekdays, from Sunday. */
export interface DateNames {
  /** `full` is the form after a day ("15 марта"), and `fullFirst` the independent form ("Март"). */
  readonly months: Readonly<Record<"full" | "fullFirst" | "short" | "singleLetter", readonly string[]>>;
  readonly daysOfWeek: Readonly<Record<"full" | "short", readonly string[]>>;
}

/** The number format that is displayed as the short date of the user's language. */
export const SHORT_DATE_CODE = "mm-dd-yy";

/** The formats that a language uses for dates and times whose notation depends on the reader. */
export type LocalDateFormats = Readonly<Record<"shortDate" | "longDate" | "time", string>>;

const LOCAL_CODES: Readonly<Record<string, LocalDateFormats>> = {
  ru: { shortDate: "dd.mm.yyyy", longDate: 'd mmmm yyyy "г."', time: "h:mm:ss" },
  en: { shortDate: "m/d/yyyy", longDate: "dddd, mmmm d, yyyy", time: "h:mm:ss AM/PM" },
  "en-GB": { shortDate: "dd/mm/yyyy", longDate: "dddd, d mmmm yyyy", time: "hh:mm:ss" },
  tr: { shortDate: "d.mm.yyyy", longDate: "d mmmm yyyy dddd", time: "hh:mm:ss" },
  kk: { shortDate: "dd.mm.yyyy", longDate: 'yyyy "ж." d mmmm', time: "hh:mm:ss" },
};

/** Browsers don't support Kazakh. Its numbers are formatted like Russian ones. */
const KAZAKH_DAYS = {
  full: "жексенбі дүйсенбі сейсенбі сәрсенбі бейсенбі жұма сенбі".split(" "),
  short: "жс дс сс ср бс жм сб".split(" "),
};

/** By the low ten bits of a language code. */
const LANGUAGES: Readonly<Record<number, string>> = {
  4: "zh",
  7: "de",
  9: "en",
  10: "es",
  12: "fr",
  16: "it",
  17: "ja",
  21: "pl",
  22: "pt",
  25: "ru",
  31: "tr",
  34: "uk",
  63: "kk",
};

/**
 * Returns the language of a "code" item, which has a number ("-419") or a tag ("-ru-RU"), or `undefined` if it is
 * unknown.
 */
export function languageOfCode(code: string): string | undefined {
  const [, id = ""] = code.split("-");
  return Object.values(LANGUAGES).includes(id) ? id : LANGUAGES[Number.parseInt(id, 16) & 0x3ff];
}

/** Returns the date and time formats of a language. */
export function localDateFormatsOf(locale: string): LocalDateFormats {
  return LOCAL_CODES[dateLocale(locale)] ?? LOCAL_CODES.en!;
}

function perLocale<Value>(build: (locale: string) => Value): (locale: string) => Value {
  const built = new Map<string, Value>();
  return (locale) => built.get(locale) ?? built.set(locale, build(locale)).get(locale)!;
}

/**
 * The separators of the user interface's languages. The first use of `Intl.NumberFormat` takes so long that it would
 * delay opening a workbook.
 */
const KNOWN_SEPARATORS: Readonly<Record<string, NumberSeparators>> = {
  ru: { decimal: ",", group: "\u00a0" },
  en: { decimal: ".", group: "," },
  tr: { decimal: ",", group: "." },
  kk: { decimal: ",", group: "\u00a0" },
};

/** Returns the separators of a language. */
export const separatorsOf = perLocale((locale): NumberSeparators => {
  if (KNOWN_SEPARATORS[locale]) return KNOWN_SEPARATORS[locale];
  const parts = new Intl.NumberFormat(locale).formatToParts(1234567.5);
  const find = (type: string) => parts.find((part) => part.type === type)!.value;
  return { decimal: find("decimal"), group: find("group") };
});

/** Returns the character that a language uses instead of "/" in dates. */
export const dateSeparatorOf = perLocale((locale): string => {
  const known = LOCAL_CODES[locale]?.shortDate.match(/[^dmy]/)?.[0];
  return (
    known ??
    new Intl.DateTimeFormat(locale)
      .formatToParts()
      .find(({ type }) => type === "literal")!
      .value.trim()
  );
});

/** Returns the names of months and weekdays in a language. */
export const getLocaleDateNames = perLocale((locale): DateNames => {
  const months = Array.from({ length: 12 }, (_, month) => Date.UTC(2023, month, 1));
  const days = Array.from({ length: 7 }, (_, day) => Date.UTC(2023, 0, 1 + day));
  const names = (dates: number[], options: Intl.DateTimeFormatOptions) => {
    const format = new Intl.DateTimeFormat(locale, { ...options, timeZone: "UTC" });
    const monthOf = (date: number) => format.formatToParts(date).find(({ type }) => type === "month")!.value;
    return dates.map((date) => (options.day ? monthOf(date) : format.format(date)));
  };
  const capitalize = (name: string) => name[0]!.toLocaleUpperCase(locale) + name.slice(1);
  const isKazakh = locale === "kk";
  const alone = isKazakh ? KAZAKH_MONTHS : names(months, { month: "long" });
  const shortDays = names(days, { weekday: "short" });
  const isRussian = locale === "ru";
  return {
    months: {
      full: isKazakh ? alone : names(months, { month: "long", day: "numeric" }),
      fullFirst: alone.map(capitalize),
      short: isRussian || isKazakh ? alone.map((name) => name.slice(0, 3)) : names(months, { month: "short" }),
      singleLetter: alone.map((name) => capitalize(name)[0]!),
    },
    daysOfWeek: isKazakh
      ? KAZAKH_DAYS
      : { full: names(days, { weekday: "long" }), short: isRussian ? shortDays.map(capitalize) : shortDays },
  };
});
