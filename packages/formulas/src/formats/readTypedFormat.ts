import { isUnquoted, translateFormat } from "./translateFormat.ts";

const MAX_SECTIONS = 4;
const BRACKETS = /^\[(\$.*|[<>=].*|h+|m+|s+|black|blue|cyan|green|magenta|red|white|yellow|color ?\d+|dbnum\d)\]$/i;
const OWN_WORDS = /general|am\/pm|a\/p|e[+-]|[dmyhs]+/gi;

/**
 * Parses a number format as typed by a user, with the decimal separator and date letters of their language, or as
 * stored in files. Returns the format for a file, in which words are quoted, or `undefined` if it is invalid.
 */
export function readTypedFormat(typed: string, locale: string): string | undefined {
  const sections = translateFormat(typed, locale);
  if (sections.length > MAX_SECTIONS) return undefined;
  const codes = sections.map(readSection);
  return codes.includes(undefined) ? undefined : codes.join(";");
}

function readSection(pieces: readonly string[]): string | undefined {
  // Unclosed quotes and brackets, and brackets with unknown content, are invalid.
  if (pieces.some((piece) => /^["\\_*[]$/.test(piece) || (piece.startsWith("[") && !BRACKETS.test(piece))))
    return undefined;

  const code = pieces.filter(isUnquoted).join("");
  const kinds = [
    /[dmyhs]/i.test(code.replace(/general/gi, "")),
    /@/.test(code),
    /[0#?]/.test(code.replace(/s\.0+/gi, "")),
  ];
  if (kinds.filter(Boolean).length > 1) return undefined;
  return pieces.map((piece) => (isUnquoted(piece) ? quoteWords(piece) : piece)).join("");
}

/** Some programs interpret single unquoted letters as codes of their own. */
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
