/**
 * Maps the argument of a `\*` switch to the name of a numbering format. An entry is either one
 * format for all languages or, as this type, an object with a format for each locale.
 * `isNumberFormat` and `resolveNumberFormat` share one lookup, so they agree on which arguments
 * are known; the first answers without a locale, and the second needs one to choose from such an
 * object. What can't be resolved becomes "decimal" rather than an error, so callers that must
 * reject unknown arguments have to check them first.
 */
type FormatsByLocale = { readonly [locale: string]: string };

/** The arguments of `\*` that are number formats. Some stand for a different numbering in each language. */
const NUMBER_FORMATS = new Map<string, string | FormatsByLocale>([
  ["AIUEO", "aiueoFullWidth"],
  ["ALPHABETIC", "lowerLetter"],
  ["ARABIC", "decimal"],
  ["ARABICABJAD", "arabicAbjad"],
  ["ARABICALPHA", "arabicAlpha"],
  ["ARABICDASH", "numberInDash"],
  ["BAHTTEXT", "bahtText"],
  ["CARDTEXT", "cardinalText"],
  ["CHINESENUM1", { "zh-CN": "chineseCounting", "zh-TW": "taiwaneseCounting" }],
  ["CHINESENUM2", { "zh-CN": "chineseLegalSimplified", "zh-TW": "ideographLegalTraditional" }],
  ["CHINESENUM3", { "zh-CN": "chineseCountingThousand", "zh-TW": "taiwaneseCountingThousand" }],
  ["CHOSUNG", "chosung"],
  ["CIRCLENUM", "decimalEnclosedCircle"],
  ["DBCHAR", "decimalFullWidth"],
  ["DBNUM1", { "ja-JP": "ideographDigital", "ko-KR": "koreanDigital" }],
  ["DBNUM2", { "ja-JP": "japaneseCounting", "ko-KR": "koreanCounting" }],
  ["DBNUM3", { "ja-JP": "japaneseLegal", "ko-KR": "koreanLegal" }],
  ["DBNUM4", { "ja-JP": "japaneseDigitalTenThousand", "ko-KR": "koreanDigital2", "zh-TW": "taiwaneseDigital" }],
  ["DOLLARTEXT", "dollarText"],
  ["GANADA", "ganada"],
  ["GB1", "decimalEnclosedFullstop"],
  ["GB2", "decimalEnclosedParen"],
  ["GB3", "decimalEnclosedCircleChinese"],
  ["GB4", "ideographEnclosedCircle"],
  ["HEBREW1", "hebrew1"],
  ["HEBREW2", "hebrew2"],
  ["HEX", "hex"],
  ["HINDIARABIC", "hindiNumbers"],
  ["HINDICARDTEXT", "hindiCounting"],
  ["HINDILETTER1", "hindiVowels"],
  ["HINDILETTER2", "hindiConsonants"],
  ["IROHA", "irohaFullWidth"],
  [
    "KANJINUM1",
    { "ja-JP": "ideographDigital", "ko-KR": "koreanDigital", "zh-CN": "chineseCounting", "zh-TW": "taiwaneseCounting" },
  ],
  [
    "KANJINUM2",
    {
      "ja-JP": "chineseCountingThousand",
      "ko-KR": "koreanCounting",
      "zh-CN": "chineseLegalSimplified",
      "zh-TW": "ideographLegalTraditional",
    },
  ],
  [
    "KANJINUM3",
    {
      "ja-JP": "japaneseLegal",
      "ko-KR": "koreanLegal",
      "zh-CN": "chineseCountingThousand",
      "zh-TW": "taiwaneseCountingThousand",
    },
  ],
  ["ORDINAL", "ordinal"],
  ["ORDTEXT", "ordinalText"],
  ["ROMAN", "lowerRoman"],
  ["SBCHAR", "decimalHalfWidth"],
  ["THAIARABIC", "thaiNumbers"],
  ["THAICARDTEXT", "thaiCounting"],
  ["THAILETTER", "thaiLetters"],
  ["VIETCARDTEXT", "vietnameseCounting"],
  ["ZODIAC1", "ideographTraditional"],
  ["ZODIAC2", "ideographZodiac"],
  ["ZODIAC3", "ideographZodiacTraditional"],
]);

/**
 * Finds a format, ignoring case: files often contain "ARABIC" instead of "Arabic". For formats with uppercase and
 * lowercase variants, the first letter of the argument selects one.
 */
function findFormat(argument: string): string | FormatsByLocale | undefined {
  const name = argument.toUpperCase();
  // These two checks must precede the map, which has only the lowercase variants. "Roman" and
  // "ROMAN" give `upperRoman`, while "roman" falls through to `lowerRoman`.
  if (argument[0] === "R" && name === "ROMAN") return "upperRoman";
  if (argument[0] === "A" && name === "ALPHABETIC") return "upperLetter";
  return NUMBER_FORMATS.get(name);
}

/**
 * True even if the format has no entry for the current language, as the locale isn't known here.
 */
export function isNumberFormat(argument: string): boolean {
  return findFormat(argument) !== undefined;
}

/** Returns the numbering format that an argument of `\*` stands for in a language. */
export function resolveNumberFormat(argument: string, locale: string): string {
  const format = findFormat(argument) ?? "decimal";
  if (typeof format === "string") return format;
  // The locale must match a key exactly: `CHINESENUM1` gives `taiwaneseCounting` for "zh-TW", but
  // "decimal" for "zh" or "de-DE". `Object.hasOwn` keeps inherited members such as `toString` from
  // being taken for a format.
  return Object.hasOwn(format, locale) ? format[locale]! : "decimal";
}
