import { separatorsOf } from "./formatLocales.ts";

type Letters = Readonly<Record<string, string>>;

/** The letters for days, months and so on that other programs use in their translated versions. */
const RUSSIAN: Letters = { д: "d", м: "m", г: "y", ч: "h", с: "s" };
const KAZAKH: Letters = { ...RUSSIAN, к: "d", а: "m", ж: "y" };
const TURKISH: Letters = { g: "d", a: "m", y: "y", s: "h", d: "m", n: "s" };
/**
 * The letters of a Turkish date. English uses some of them, too, but neither "g", "a" or "n" alone, nor seconds before
 * a day.
 */
const TURKISH_DATE = /^(?=.*[gan]|s+d)[gaysdn]+$/;
const GENERAL = /^(?:основной|жалпы|genel)$/i;
/** A single lowercase letter is the abbreviation for "year", as in "2025 г." */
const YEAR_SIGN = /^[гж]$/;
/** If a section has no digit placeholders except for fractions of seconds, its letters represent dates and times. */
const DIGITS = /[#?]|(?<![sсn][.,]0*)0/i;

/** Quoted text, escaped characters, brackets, and everything between them. */
const PIECES = /"[^"]*"|\\.|_.|\*.|\[[^\]]*\]|;|[^"\\_*[\];]+|./gsu;
const SPAN = /^\[\p{L}+\]$/u;

/** Whether a piece of a format is neither quoted nor in brackets. */
export const isUnquoted = (piece: string) => !/^["\\_*[]/.test(piece);

/**
 * Splits a number format into the pieces of its sections, and translates separators and date letters to those of files,
 * whichever language the author used. Russian letters are unambiguous, so they are translated for all users.
 */
export function translateFormat(code: string, locale: string): string[][] {
  const sections: string[][] = [[]];
  for (const piece of code.match(PIECES) ?? []) {
    if (piece === ";") sections.push([]);
    else sections.at(-1)!.push(piece);
  }
  return sections.map((pieces) => {
    const isDate = !DIGITS.test(pieces.filter(isUnquoted).join(""));
    const letters = lettersOf(pieces, locale);
    return pieces.map((piece) => {
      const translated = isDate && (isUnquoted(piece) || SPAN.test(piece)) ? readLetters(piece, letters) : piece;
      return isUnquoted(piece) ? readNumbers(translated, locale) : translated;
    });
  });
}

function lettersOf(pieces: readonly string[], locale: string): Letters {
  if (locale !== "tr") return locale === "kk" ? KAZAKH : RUSSIAN;
  const code = pieces.filter((piece) => isUnquoted(piece) || SPAN.test(piece)).join("");
  return TURKISH_DATE.test(code.replace(/\P{L}/gu, "").toLowerCase()) ? TURKISH : RUSSIAN;
}

function readLetters(text: string, letters: Letters): string {
  return text.replace(/\p{L}+/gu, (word) => {
    if (GENERAL.test(word)) return "General";
    const lower = word.toLowerCase();
    if (YEAR_SIGN.test(word) || !Array.from(lower).every((letter) => letter in letters)) return word;
    return lower.replace(/./g, (letter) => letters[letter]!);
  });
}

/** Replaces the decimal and thousands separators of a language with "." and ",". */
function readNumbers(text: string, locale: string): string {
  const { decimal, group } = separatorsOf(locale);
  if (decimal !== ",") return text;
  const groups =
    group === "."
      ? /(?<=[0#])\.(?=[0#]{3}[.,][0#])|(?<=#)\.(?=##0(?![0#?]))/g
      : /(?<=[0#])[ \u00a0\u202f](?=[0#]{3}(?![0#?/]))/g;
  // A format that already uses "." and ",", such as "#,##0", stays unchanged.
  if (text.search(groups) < 0 && /[0#?]\.|\.[0#?]|#,##[0#]/.test(text)) return text;
  return text
    .replace(groups, "\0")
    .replace(/,(?=[0#?])/g, ".")
    .replaceAll("\0", ",");
}
