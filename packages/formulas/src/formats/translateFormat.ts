import { separatorsOf } from "./formatLocales.ts";

type Letters = Readonly<Record<string, string>>;

/** What other programs have for days, months and so on where their users speak another language. */
const RUSSIAN: Letters = { д: "d", м: "m", г: "y", ч: "h", с: "s" };
const KAZAKH: Letters = { ...RUSSIAN, к: "d", а: "m", ж: "y" };
const TURKISH: Letters = { g: "d", a: "m", y: "y", s: "h", d: "m", n: "s" };
/**
 * The letters of a Turkish date. English has some of them, but neither "g", "a" and "n" alone nor seconds before a day.
 */
const TURKISH_DATE = /^(?=.*[gan]|s+d)[gaysdn]+$/;
const GENERAL = /^(?:основной|жалпы|genel)$/i;
/** A small letter alone is the sign of the year, as in "2025 г." */
const YEAR_SIGN = /^[гж]$/;
/** In a section without digits, but for those of a second, letters are those of dates and times. */
const DIGITS = /[#?]|(?<![sсn][.,]0*)0/i;

/** Texts in quotes, single characters that stand for themselves, brackets, and all between them. */
const PIECES = /"[^"]*"|\\.|_.|\*.|\[[^\]]*\]|;|[^"\\_*[\];]+|./gsu;
const SPAN = /^\[\p{L}+\]$/u;

/** Whether a piece of a format is neither a text nor in brackets. */
export const isPlain = (piece: string) => !/^["\\_*[]/.test(piece);

/**
 * The sections of a format in pieces, with the separators and the letters for dates that files have, whether its author
 * used these or those of his language. Russian letters can mean nothing else and count for every reader.
 */
export function translateFormat(code: string, locale: string): string[][] {
  const sections: string[][] = [[]];
  for (const piece of code.match(PIECES) ?? []) {
    if (piece === ";") sections.push([]);
    else sections.at(-1)!.push(piece);
  }
  return sections.map((pieces) => {
    const isDate = !DIGITS.test(pieces.filter(isPlain).join(""));
    const letters = lettersOf(pieces, locale);
    return pieces.map((piece) => {
      const translated = isDate && (isPlain(piece) || SPAN.test(piece)) ? readLetters(piece, letters) : piece;
      return isPlain(piece) ? readNumbers(translated, locale) : translated;
    });
  });
}

function lettersOf(pieces: readonly string[], locale: string): Letters {
  if (locale !== "tr") return locale === "kk" ? KAZAKH : RUSSIAN;
  const code = pieces.filter((piece) => isPlain(piece) || SPAN.test(piece)).join("");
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

/** Writes a point before the decimals and a comma between thousands. */
function readNumbers(text: string, locale: string): string {
  const { decimal, group } = separatorsOf(locale);
  if (decimal !== ",") return text;
  const groups =
    group === "."
      ? /(?<=[0#])\.(?=[0#]{3}[.,][0#])|(?<=#)\.(?=##0(?![0#?]))/g
      : /(?<=[0#])[ \u00a0\u202f](?=[0#]{3}(?![0#?/]))/g;
  // A code that has them already, as "#,##0" has, stays as it is.
  if (text.search(groups) < 0 && /[0#?]\.|\.[0#?]|#,##[0#]/.test(text)) return text;
  return text
    .replace(groups, "\0")
    .replace(/,(?=[0#?])/g, ".")
    .replaceAll("\0", ",");
}
