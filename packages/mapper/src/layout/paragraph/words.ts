import { textMeasurer } from "@zorvy/graphics";
import type { Inline } from "./Inline.ts";
import { findNextLineBreak, SOFT_HYPHEN } from "./lineBreaks.ts";
import type { ParagraphText } from "./ParagraphText.ts";

/**
 * Text that isn't divided between lines, including the following spaces, which can extend beyond the end of the line.
 */
export interface Word {
  readonly from: number;
  readonly to: number;
  readonly width: number;
  /** The start and width of the spaces. */
  readonly spaceFrom: number;
  readonly space: number;
}

/** Returns the word at a position in the paragraph. A tab or break is a separate word with a width of 0. */
export function findWord(paragraph: ParagraphText, from: number): Word {
  const { text } = paragraph;
  const to = findNextLineBreak(text, from);
  let spaceFrom = to;
  while (spaceFrom > from && text.charCodeAt(spaceFrom - 1) === 32) spaceFrom--;
  const width = textWidthBetween(paragraph, from, spaceFrom);
  return { from, to, width, spaceFrom, space: textWidthBetween(paragraph, spaceFrom, to) };
}

/** Returns the width of a part of the text. Tabs have a width of 0. */
export function textWidthBetween(paragraph: ParagraphText, from: number, to: number): number {
  const { text, inlines } = paragraph;
  let width = 0;
  for (let at = from, index = findInlineIndex(paragraph, from); at < to; index++) {
    const inline = inlines[index]!;
    const end = Math.min(to, inline.to);
    if (inline.kind === "picture") width += inline.width;
    else if (inline.kind === "text") width += widthOfText(inline.displayedText ?? text.slice(at, end), inline);
    else if (inline.kind === "equation") width += inline.equation.width;
    at = end;
  }
  return width;
}

/** Returns the index of the inline that contains a position in the text. */
export function findInlineIndex({ inlines }: ParagraphText, at: number): number {
  let low = 0;
  let high = inlines.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (inlines[middle]!.to <= at) low = middle + 1;
    else high = middle;
  }
  return low;
}

export function findInline(paragraph: ParagraphText, at: number): Inline {
  return paragraph.inlines[findInlineIndex(paragraph, at)]!;
}

function widthOfText(text: string, { formatting }: Inline): number {
  return textMeasurer.widthOf(text.includes(SOFT_HYPHEN) ? text.replaceAll(SOFT_HYPHEN, "") : text, formatting);
}
