import { layoutExtras } from "../LayoutExtras.ts";

/** The characters that represent non-text content in the text of a paragraph. */
export const TAB_CHARACTER = "\t";
export const BREAK_CHARACTER = "\n";
export const PICTURE_CHARACTER = "\uFFFC";
export const NOTE_MARK_CHARACTER = "\u2060";
export const SOFT_HYPHEN = "\u00AD";

const SPACE = 32;

/** Maximum length of a word. Searching for the end of longer ones in each line would take quadratic time. */
const MAX_WORD_LENGTH = 2000;

/** The first character of the scripts that are written without spaces. */
const FIRST_IDEOGRAPH = 0x2e80;

const breakOpportunity = /[-?!|\u00AD\u2000-\u2006\u2008-\u200B\u2010\u2012-\u2014\u2026\uFFFC]/;
const noBreakBefore = /[-,.:;!?/)\]}"'\p{M}\u00A0«»\u2010-\u2014‘’“”\u2026\u202F\u2060]/u;

/**
 * Returns the next position where a line can end, after any spaces. Follows the rules of word processors, which differ
 * from those of browsers: a line can end after any space and hyphen, including in "1941-1945", but not after the slash
 * in "п/п".
 */
export function findNextLineBreak(text: string, from: number): number {
  const end = Math.min(text.length, from + MAX_WORD_LENGTH);
  let before = text.charCodeAt(from);
  if (isTabOrLineFeed(before)) return from + 1;
  for (let at = from + 1; at < text.length; at++) {
    const unit = text.charCodeAt(at);
    if (unit !== SPACE) {
      if (before === SPACE || isTabOrLineFeed(unit) || (at >= end && !isLowSurrogate(unit))) return at;
      if (!(isLetter(before) && isLetter(unit)) && mayBreakWithinWord(text, at)) return at;
    }
    before = unit;
  }
  return text.length;
}

function mayBreakWithinWord(text: string, at: number): boolean {
  const [before, behind] = [text[at - 1]!, text[at]!];
  if (breakOpportunity.test(before) || behind === PICTURE_CHARACTER)
    return before === PICTURE_CHARACTER || !noBreakBefore.test(behind);
  if (behind === "—") return !noBreakBefore.test(before) || /[,.)]/.test(before);
  const [first, second] = [before.charCodeAt(0), behind.charCodeAt(0)];
  if ((first < FIRST_IDEOGRAPH && second < FIRST_IDEOGRAPH) || isLowSurrogate(second)) return false;
  const { lineBreaking } = layoutExtras;
  if (!lineBreaking) {
    layoutExtras.load("lineBreaking");
    return true;
  }
  const start = at - (isLowSurrogate(first) ? 2 : 1);
  return new lineBreaking.LineBreaker(text.slice(start, at + 2)).nextBreak()?.position === at - start;
}

/** Fast check for Latin and Cyrillic letters, between which there is never a line break. */
function isLetter(unit: number): boolean {
  return unit > 0xbf ? unit < 0x530 : (unit | 32) >= 97 && (unit | 32) <= 122;
}

function isTabOrLineFeed(unit: number): boolean {
  return unit === 9 || unit === 10;
}

function isLowSurrogate(unit: number): boolean {
  return (unit & 0xfc00) === 0xdc00;
}
