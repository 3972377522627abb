import { LineBreaker } from "linebreak";
import { textMeasurer } from "../../text/LayoutTextMeasurer.ts";
import type { Inline } from "./Inline.ts";

export const TAB = "\t";
export const BREAK = "\n";
export const PICTURE = "\uFFFC";
export const SOFT_HYPHEN = "\u00AD";

/** A stretch of text that stays on one line, with the spaces behind it, which may hang over the line's end. */
export interface Word {
  readonly from: number;
  readonly to: number;
  readonly width: number;
  /** Where the spaces begin, and how wide they are. */
  readonly spaceFrom: number;
  readonly space: number;
}

/** Text in which lines only end at spaces: finding that out is quicker than the rules for everything else. */
const plainText = /^[\p{Script=Cyrillic}\p{Script=Latin}\d .,:;]*$/u;

/** Divides a paragraph's text at every place where a line may end, and measures the parts. */
export function findWords(text: string, inlines: readonly Inline[]): Word[] {
  const words: Word[] = [];
  const measure = measureAlong(inlines);
  let from = 0;
  for (const to of findBreaks(text)) {
    let spaceFrom = to;
    while (spaceFrom > from && text.charCodeAt(spaceFrom - 1) === 32) spaceFrom--;
    words.push({ from, to, width: measure(text, from, spaceFrom), spaceFrom, space: measure(text, spaceFrom, to) });
    from = to;
  }
  return words;
}

/** The places where a line may end, the text's own end among them. Tabs and breaks stand alone between two of them. */
function findBreaks(text: string): number[] {
  const places: number[] = [];
  if (plainText.test(text)) {
    for (let at = text.indexOf(" "); at >= 0; at = text.indexOf(" ", at)) {
      while (text.charCodeAt(++at) === 32);
      places.push(at);
    }
  } else {
    const breaker = new LineBreaker(text);
    let from = 0;
    for (let found = breaker.nextBreak(); found; found = breaker.nextBreak()) {
      for (; from < found.position; from++) {
        if (standsAlone(text.charCodeAt(from))) places.push(from, from + 1);
      }
      places.push(found.position);
    }
  }
  if (text.length) places.push(text.length);
  return places.filter((place, index) => place > (places[index - 1] ?? 0));
}

function standsAlone(unit: number): boolean {
  return unit === 9 || unit === 10;
}

/** Measures ranges of a text, each of which begins where the one before it ended or later. */
function measureAlong(inlines: readonly Inline[]): (text: string, from: number, to: number) => number {
  let current = 0;
  return (text, from, to) => {
    if (from === to) return 0;
    while (inlines[current]!.to <= from) current++;
    let width = 0;
    for (let index = current; index < inlines.length && inlines[index]!.from < to; index++) {
      width += widthWithin(inlines[index]!, text, from, to);
    }
    return width;
  };
}

/** How wide the part of an inline is that lies in a range of the text. */
export function widthWithin(inline: Inline, text: string, from: number, to: number): number {
  if (inline.kind === "picture") return inline.width;
  if (inline.kind !== "text") return 0;
  return widthOfText(text.slice(Math.max(from, inline.from), Math.min(to, inline.to)), inline);
}

function widthOfText(text: string, { look }: Inline): number {
  return textMeasurer.widthOf(text.includes(SOFT_HYPHEN) ? text.replaceAll(SOFT_HYPHEN, "") : text, look);
}
