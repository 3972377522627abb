import { type LanguageMark, toCapitals } from "@zorvy/i18n";

/** Small capitals are as high as this share of the capitals beside them. */
const SMALL_CAPS_SCALE = 0.8;

/** A piece of a text in one size. */
export interface CapsPiece {
  text: string;
  scale: number;
}

/** What is drawn for text in small capitals: the small letters as smaller capitals, and the rest as it is. */
export function splitSmallCaps(text: string, lang: LanguageMark): CapsPiece[] {
  return Array.from(text.matchAll(/(\p{Ll}+)|\P{Ll}+/gu), ([piece, small]) =>
    small ? { text: toCapitals(small, lang), scale: SMALL_CAPS_SCALE } : { text: piece, scale: 1 },
  );
}
