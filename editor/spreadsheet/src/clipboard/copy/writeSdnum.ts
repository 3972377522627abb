import { formatKindOf } from "@zorvy/formulas";
import { dateLocale, getLocale, type Locale } from "@zorvy/i18n";
import { escapeXml } from "@zorvy/utils";

/** The Windows language ids of values and formats. */
const [ENGLISH, BRITISH, RUSSIAN, TURKISH, KAZAKH] = [1033, 2057, 1049, 1055, 1087];

/** By currency symbol: the language id of a country with the currency, and the format that is usual there. */
const CURRENCIES = new Map<string, readonly [language: number, code: string]>([
  ["₽", [RUSSIAN, "#\u00a0##0,00 ₽"]],
  ["$", [ENGLISH, "$#,##0.00"]],
  ["€", [1082, "€#,##0.00"]],
  ["£", [BRITISH, "£#,##0.00"]],
  ["₺", [TURKISH, "₺#.##0,00"]],
  ["₸", [KAZAKH, "#\u00a0##0,00 ₸"]],
]);

/**
 * The usual format of percentages in the user's language. Without a language id, LibreOffice turns 15% into "0 TL" for
 * Turkish users.
 */
const PERCENTAGES: Readonly<Record<Locale, readonly [language: number, code: string]>> = {
  ru: [RUSSIAN, "0,00%"],
  en: [ENGLISH, "0.00%"],
  tr: [TURKISH, "%0,00"],
  kk: [KAZAKH, "0,00%"],
};

/** Language ids by the start of a date format. */
const DATE_LANGUAGES: Readonly<Record<string, number>> = { "dd.": RUSSIAN, "dd/": BRITISH, "mm/": ENGLISH };
/** The usual date format by language, if it isn't the one with dots. */
const DATES: Readonly<Record<string, string>> = { en: "mm/dd/yyyy", "en-GB": "dd/mm/yyyy" };

const KNOWN_NUMBERS = /^(0|0\.00|#,##0|#,##0\.00|0\.00E\+00|# \?+\/\?+|@|BOOLEAN)$/;
const KNOWN_DATES = /^(dd[./]mm[./]yy(yy)?|mm\/dd\/yy(yy)?|yyyy-mm-dd)$/i;
/** A unit or a currency without a symbol, which only the format adds to the number. */
const WORD = /"[^"]*\p{L}|\\\p{L}|\[\$[^\]-]*\p{L}/u;
/** The parts of a format that aren't placeholders: literals, colours and currencies. */
const NO_CODE = /"[^"]*"|\[[^\]]*\]|\\./g;

/**
 * Returns the `sdnum` for a number format, or for the nearest built-in format of LibreOffice. Its spreadsheets ignore
 * other formats, which would turn a date into a number. Its text documents support all formats, but show at most two
 * decimals of a number without a format, so `shown` provides the number of displayed decimals.
 */
export function writeSdnum(code: string, shown = ""): string {
  if (code === "General") {
    const decimals = /[.,](\d{3,})$/.exec(shown)?.[1];
    return `${ENGLISH};${decimals ? `0;0.${"0".repeat(decimals.length)}` : ""}`;
  }
  const money = currencyCode(code);
  if (money) return money;
  if (formatKindOf(code) === "percent") {
    const [language, full] = PERCENTAGES[getLocale()];
    return `${ENGLISH};${language};${withDecimalsOf(code.replace(NO_CODE, ""), full)}`;
  }
  const near = nearestCode(code.replace(/\\([ ./,:-])/g, "$1"));
  const language = DATE_LANGUAGES[near.slice(0, 3).toLowerCase()] ?? 0;
  return near && `${ENGLISH};${language};${escapeXml(near)}`;
}

/** Returns the `sdnum` of a format with a currency symbol, with or without decimals. */
function currencyCode(code: string): string | undefined {
  const [positive = ""] = code.replace(/\[\$([^\]-]*)[^\]]*\]/g, "$1").split(";");
  const [language, full = ""] = CURRENCIES.get(/[₽$€£₺₸]/.exec(positive)?.[0] ?? "") ?? [];
  if (!language || /%|E\+|[dmyhs]/i.test(positive.replace(NO_CODE, ""))) return undefined;
  const own = withDecimalsOf(positive, full);
  return `${ENGLISH};${language};${own};-${own}`;
}

function withDecimalsOf(code: string, full: string): string {
  return /0\.0/.test(code) ? full : full.replace(/[.,]00/, "");
}

function nearestCode(code: string): string {
  const kind = formatKindOf(code);
  const bare = code.replace(NO_CODE, "");
  if (kind === "date") {
    if (KNOWN_DATES.test(code)) return code;
    const day = DATES[dateLocale()] ?? "dd.mm.yyyy";
    // With the month first, LibreOffice has a time format only with seconds.
    const seconds = /s/i.test(bare) || day.startsWith("m") ? ":ss" : "";
    return /h/i.test(bare) ? `${day} HH:mm${seconds}` : day;
  }
  if (kind === "time") {
    const isElapsed = /\[h+\]/i.test(code);
    return `${isElapsed ? "[HH]" : "HH"}:mm${isElapsed || /s/i.test(bare) ? ":ss" : ""}${/am\/pm/i.test(bare) ? " AM/PM" : ""}`;
  }
  if (KNOWN_NUMBERS.test(code)) return code;
  const decimals = /0\.0/.test(bare) ? ".00" : "";
  if (kind === "scientific") return "0.00E+00";
  // Replacing the format is only worth it for the thousands separators. Otherwise a code such as "007" or a weight of
  // 0.125 would lose digits, and an area its "m²".
  return bare.includes("#,##") && !/\.[0#?]{3}/.test(bare) && !WORD.test(code) ? `#,##0${decimals}` : code;
}
