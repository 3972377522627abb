import { isPlain, translateFormat } from "./translateFormat.ts";

const MOST_SECTIONS = 4;
const BRACKETS = /^\[(\$.*|[<>=].*|h+|m+|s+|black|blue|cyan|green|magenta|red|white|yellow|color ?\d+|dbnum\d)\]$/i;
const OWN_WORDS = /general|am\/pm|a\/p|e[+-]|[dmyhs]+/gi;

/**
 * Reads a format as a user types it, with the decimal comma and the letters for dates of his language, or as files have
 * it. Returns the code for a file, in which words stand in quotes, or nothing for what is no format.
 */
export function readTypedFormat(typed: string, locale: string): string | undefined {
  const sections = translateFormat(typed, locale);
  if (sections.length > MOST_SECTIONS) return undefined;
  const codes = sections.map(readSection);
  return codes.includes(undefined) ? undefined : codes.join(";");
}

function readSection(pieces: readonly string[]): string | undefined {
  // What is left open, or in brackets of no known kind.
  if (pieces.some((piece) => /^["\\_*[]$/.test(piece) || (piece.startsWith("[") && !BRACKETS.test(piece))))
    return undefined;

  const code = pieces.filter(isPlain).join("");
  const kinds = [
    /[dmyhs]/i.test(code.replace(/general/gi, "")),
    /@/.test(code),
    /[0#?]/.test(code.replace(/s\.0+/gi, "")),
  ];
  if (kinds.filter(Boolean).length > 1) return undefined;
  return pieces.map((piece) => (isPlain(piece) ? quoteWords(piece) : piece)).join("");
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
