/** Created on first use, because it takes several milliseconds and most text doesn't need it. */
let segmenter: Intl.Segmenter | undefined;

/** Splits text into visible characters: a letter with its accents, or an emoji of several code points. */
export function graphemesOf(text: string): Intl.Segments {
  segmenter ??= new Intl.Segmenter();
  return segmenter.segment(text);
}

/** Latin and Cyrillic letters, punctuation and currency symbols, which never combine with their neighbours. */
const STANDS_ALONE = /^[ -\u02ff\u0400-\u0482\u048a-\u052f\u2010-\u2027\u202f\u20a0-\u20bf]*$/;
/** Maximum length of a grapheme. Longer ones are split. */
const MAX_GRAPHEME_LENGTH = 64;

/** Returns the graphemes of a text. The check avoids the slow segmenter for most short texts. */
export function charactersOf(text: string): Iterable<string> {
  return STANDS_ALONE.test(text) ? text : Array.from(graphemesOf(text), ({ segment }) => segment);
}

/** Returns the start and end of the grapheme that contains a code unit. */
export function graphemeAt(text: string, index: number): [from: number, to: number] {
  if (STANDS_ALONE.test(text.slice(Math.max(0, index - 1), index + 2))) return [index, index + 1];
  const start = Math.max(0, index - MAX_GRAPHEME_LENGTH);
  const found = graphemesOf(text.slice(start, index + MAX_GRAPHEME_LENGTH)).containing(index - start)!;
  return [start + found.index, start + found.index + found.segment.length];
}
