import { separatorsOf } from "./formatLocales.ts";

/** The letters that other programs have for days, months and so on where their users speak another language. */
const DATE_LETTERS: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  ru: { д: "d", м: "m", г: "y", ч: "h", с: "s" },
  kk: { к: "d", а: "m", ж: "y", д: "d", м: "m", г: "y", ч: "h", с: "s" },
};

/** Texts in quotes, single characters that stand for themselves, brackets, and all between them. */
const PIECES = /"[^"]*"|\\.|_.|\*.|\[[^\]]*\]|;|[^"\\_*[\];]+|./gsu;
const MOST_SECTIONS = 4;
const BRACKETS = /^\[(\$.*|[<>=].*|h+|m+|s+|black|blue|cyan|green|magenta|red|white|yellow|color ?\d+|dbnum\d)\]$/i;
const OWN_WORDS = /general|am\/pm|a\/p|e[+-]|[dmyhs]+/gi;

/**
 * Reads a format as a user types it, with the decimal comma and the letters for dates of his language, or as files have it.
 * Returns the code for a file, in which words stand in quotes, or nothing for what is no format.
 */
export function readTypedFormat(typed: string, locale: string): string | undefined {
  const sections: string[][] = [[]];
  for (const piece of typed.match(PIECES) ?? []) {
    if (piece === ";") sections.push([]);
    else if (/^["\\_*[]$/.test(piece)) return undefined;
    else sections.at(-1)!.push(piece);
  }
  if (sections.length > MOST_SECTIONS) return undefined;
  const codes = sections.map((pieces) => readSection(pieces, locale));
  return codes.includes(undefined) ? undefined : codes.join(";");
}

function readSection(pieces: readonly string[], locale: string): string | undefined {
  const isPlain = (piece: string) => !/^["\\_*[]/.test(piece);
  const plain = pieces.filter(isPlain).join("");
  const letters = DATE_LETTERS[locale] ?? {};
  const own = plain.toLowerCase().match(/\p{L}/gu) ?? [];
  const isLocalDate = !/^[^\p{L}]*[0#?]/u.test(plain) && own.every((letter) => letter in letters);
  const translate = (text: string) =>
    isLocalDate ? text.replace(/\p{L}/gu, (letter) => letters[letter.toLowerCase()] ?? letter) : text;

  const read = pieces.map((piece) => {
    if (isPlain(piece)) return readNumbers(translate(piece), locale);
    return piece.startsWith("[") && !BRACKETS.test(piece) ? translate(piece) : piece;
  });
  if (read.some((piece) => piece.startsWith("[") && !BRACKETS.test(piece))) return undefined;

  const code = read.filter(isPlain).join("");
  const kinds = [
    /[dmyhs]/i.test(code.replace(/general/gi, "")),
    /@/.test(code),
    /[0#?]/.test(code.replace(/s\.0+/gi, "")),
  ];
  if (kinds.filter(Boolean).length > 1) return undefined;
  return read.map((piece) => (isPlain(piece) ? quoteWords(piece) : piece)).join("");
}

/** Writes a point before the decimals and a comma between thousands, as files have them. */
function readNumbers(text: string, locale: string): string {
  const { decimal, group } = separatorsOf(locale);
  if (decimal !== ",") return text;
  const groups =
    group === "."
      ? /(?<=[0#])\.(?=[0#]{3}[.,][0#])|(?<=#)\.(?=##0(?![0#?]))/g
      : /(?<=[0#])[ \u00a0\u202f](?=[0#]{3}(?![0#?]))/g;
  // A code that has them already, as "#,##0" has, stays as it is.
  if (text.search(groups) < 0 && /[0#?]\.|\.[0#?]|#,##[0#]/.test(text)) return text;
  const decimals = /(?<=[0#?s]),(?=[0#?])/gi;
  return text.replace(groups, "\0").replace(decimals, ".").replaceAll("\0", ",");
}

/** Some programs take a single letter without quotes for a code of their own. */
function quoteWords(text: string): string {
  let code = "";
  let end = 0;
  const quote = (words: string) => words.replace(/\p{L}+/gu, '"$&"');
  for (const { 0: word, index } of text.matchAll(OWN_WORDS)) {
    code += quote(text.slice(end, index)) + word;
    end = index + word.length;
  }
  return code + quote(text.slice(end));
}
