import { type LanguageMark, toUppercase } from "@zorvy/i18n";

/** Size of small capitals relative to normal ones. */
const SMALL_CAPS_SCALE = 0.8;

/** A part of a text with a uniform size. */
export interface CapsPiece {
  text: string;
  scale: number;
}

/** Returns the drawn parts of text in small capitals: lowercase letters become smaller capitals, and the rest stays. */
export function splitSmallCaps(text: string, lang: LanguageMark): CapsPiece[] {
  return Array.from(text.matchAll(/(\p{Ll}+)|\P{Ll}+/gu), ([piece, small]) =>
    small ? { text: toUppercase(small, lang), scale: SMALL_CAPS_SCALE } : { text: piece, scale: 1 },
  );
}
