/** Made on first use, since it takes several milliseconds of the start, and most pages of text do without. */
let segmenter: Intl.Segmenter | undefined;

/** Splits text into what readers take for single characters: a letter with its accents, an emoji of several. */
export function graphemesOf(text: string): Intl.Segments {
  segmenter ??= new Intl.Segmenter();
  return segmenter.segment(text);
}

/** Latin and Cyrillic letters, common signs and currencies: nothing among them joins its neighbour. */
const STANDS_ALONE = /^[ -\u02ff\u0400-\u0482\u048a-\u052f\u2010-\u2027\u202f\u20a0-\u20bf]*$/;
/** How far a character with its accents, or an emoji of several, is followed. */
const LONGEST_GRAPHEME = 64;

/** The single characters of a text. The splitter would take most of the time where there are many short texts. */
export function charactersOf(text: string): Iterable<string> {
  return STANDS_ALONE.test(text) ? text : Array.from(graphemesOf(text), ({ segment }) => segment);
}

/** Where the character begins and ends that a code unit of a text belongs to. */
export function graphemeAt(text: string, index: number): [from: number, to: number] {
  if (STANDS_ALONE.test(text.slice(Math.max(0, index - 1), index + 2))) return [index, index + 1];
  const start = Math.max(0, index - LONGEST_GRAPHEME);
  const found = graphemesOf(text.slice(start, index + LONGEST_GRAPHEME)).containing(index - start)!;
  return [start + found.index, start + found.index + found.segment.length];
}
