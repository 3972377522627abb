/** Splits text into what readers take for single characters: a letter with its accents, an emoji of several. */
export const graphemes = new Intl.Segmenter();
