type FormatsByLocale = { readonly [locale: string]: string };

/** The number formats that a general switch can ask for; some mean another numbering in each language. */
const NUMBER_FORMATS = new Map<string, string | FormatsByLocale>([
  ["AIUEO", "aiueoFullWidth"],
  ["ALPHABETIC", "upperLetter"],
  ["alphabetic", "lowerLetter"],
  ["Arabic", "decimal"],
  ["ARABICABJAD", "arabicAbjad"],
  ["ARABICALPHA", "arabicAlpha"],
  ["ArabicDash", "numberInDash"],
  ["BAHTTEXT", "bahtText"],
  ["CardText", "cardinalText"],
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
  ["DollarText", "dollarText"],
  ["GANADA", "ganada"],
  ["GB1", "decimalEnclosedFullstop"],
  ["GB2", "decimalEnclosedParen"],
  ["GB3", "decimalEnclosedCircleChinese"],
  ["GB4", "ideographEnclosedCircle"],
  ["HEBREW1", "hebrew1"],
  ["HEBREW2", "hebrew2"],
  ["Hex", "hex"],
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
  ["Ordinal", "ordinal"],
  ["OrdText", "ordinalText"],
  ["Roman", "upperRoman"],
  ["roman", "lowerRoman"],
  ["SBCHAR", "decimalHalfWidth"],
  ["THAIARABIC", "thaiNumbers"],
  ["THAICARDTEXT", "thaiCounting"],
  ["THAILETTER", "thaiLetters"],
  ["VIETCARDTEXT", "vietnameseCounting"],
  ["ZODIAC1", "ideographTraditional"],
  ["ZODIAC2", "ideographZodiac"],
  ["ZODIAC3", "ideographZodiacTraditional"],
]);

export function isNumberFormat(argument: string): boolean {
  return NUMBER_FORMATS.has(argument);
}

/** The numbering format that a number format means in a language. */
export function resolveNumberFormat(argument: string, locale: string): string {
  const format = NUMBER_FORMATS.get(argument) ?? "decimal";
  if (typeof format === "string") return format;
  return Object.hasOwn(format, locale) ? format[locale]! : "decimal";
}
