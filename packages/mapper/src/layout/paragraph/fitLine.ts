import { textMeasurer } from "../../text/LayoutTextMeasurer.ts";
import { type Word, widthWithin } from "./findWords.ts";
import type { BreakInline } from "./Inline.ts";
import type { ParagraphText } from "./ParagraphText.ts";
import { findTabTarget, type TabTarget } from "./tabStops.ts";

const TAB_UNIT = 9;
const BREAK_UNIT = 10;
const SOFT_HYPHEN_UNIT = 0xad;

/** What rounding may add to the width of a text that its author's program fitted into the line. */
const TOLERANCE = 0.01;

/** A stretch of a line that is free for text, from the start of the column. */
export interface Span {
  readonly x: number;
  readonly width: number;
}

export interface FittedTab {
  readonly at: number;
  /** Where the way of the tab begins. */
  readonly x: number;
  readonly target: TabTarget;
}

/** The text that a span takes. */
export interface FittedText {
  readonly span: Span;
  readonly from: number;
  readonly to: number;
  readonly tabs: readonly FittedTab[];
  /** The break that ends the line. */
  readonly endedBy: BreakInline | undefined;
}

/**
 * Finds how much of the paragraph, from a place in its text, goes into a span. A word that is too long for the whole span is
 * cut between two letters, unless the line can go on elsewhere (`mayStayEmpty`): then the span takes nothing.
 */
export function fitLine(paragraph: ParagraphText, from: number, span: Span, mayStayEmpty: boolean): FittedText {
  const { text, words, format } = paragraph;
  const limit = span.x + span.width;
  const tabs: FittedTab[] = [];
  let x = span.x;
  let at = from;
  // Where the line ends if it can't end at the soft hyphen that it has come to.
  let safe = from;
  let safeTabs = 0;
  let endedBy: BreakInline | undefined;

  for (let index = findWordAt(words, from); index < words.length; index++) {
    const word = words[index]!;
    const unit = text.charCodeAt(at);
    if (unit === BREAK_UNIT) {
      endedBy = inlineAt(paragraph, at) as BreakInline;
      at = safe = word.to;
      safeTabs = tabs.length;
      break;
    }
    if (unit === TAB_UNIT) {
      const target = findTabTarget(format, x);
      if (target.kind === "left" && target.position > limit + TOLERANCE && at > from) break;
      tabs.push({ at, x, target });
      if (target.kind === "left") x = target.position;
    } else {
      const tab = tabs.at(-1);
      const width = at === word.from ? word.width : widthBetween(paragraph, at, word.spaceFrom);
      const isAligned = tab !== undefined && tab.target.kind !== "left";
      const end = isAligned ? endBehindTab(paragraph, tab, word.spaceFrom) : x + width;
      const reach = isAligned ? Math.max(limit, tab.target.position) : limit;
      if (end > reach + TOLERANCE) {
        if (at > from) break;
        if (!mayStayEmpty) at = safe = cutWord(paragraph, at, word.spaceFrom, span.width);
        break;
      }
      x = end + word.space;
      const needsHyphen = text.charCodeAt(word.to - 1) === SOFT_HYPHEN_UNIT && index < words.length - 1;
      if (needsHyphen && end + hyphenWidth(paragraph, word) > reach + TOLERANCE) {
        at = word.to;
        continue;
      }
    }
    at = safe = word.to;
    safeTabs = tabs.length;
  }
  if (at < text.length && safe > from) {
    at = safe;
    tabs.length = safeTabs;
  }
  return { span, from, to: at, tabs, endedBy };
}

/** The width of the way that a tab fills when text up to a place follows it. */
export function tabWidth(paragraph: ParagraphText, { at, x, target }: FittedTab, to: number): number {
  const way = target.position - x;
  if (target.kind === "left") return Math.max(0, way);
  const width = widthBetween(paragraph, at + 1, to);
  if (target.kind === "right") return Math.max(0, way - width);
  if (target.kind === "center") return Math.max(0, way - width / 2);
  const point = paragraph.text.slice(at + 1, to).search(/[.,](?=\d*\D*$)/);
  return Math.max(0, way - (point < 0 ? width : widthBetween(paragraph, at + 1, at + 1 + point)));
}

function endBehindTab(paragraph: ParagraphText, tab: FittedTab, to: number): number {
  return tab.x + tabWidth(paragraph, tab, to) + widthBetween(paragraph, tab.at + 1, to);
}

/** The width of a part of the text as it stands in a line. Tabs in it have none. */
export function widthBetween({ text, inlines }: ParagraphText, from: number, to: number): number {
  let width = 0;
  for (const inline of inlines) {
    if (inline.from >= to) break;
    if (inline.to > from) width += widthWithin(inline, text, from, to);
  }
  return width;
}

export function inlineAt({ inlines }: ParagraphText, at: number) {
  return inlines.find((inline) => inline.to > at)!;
}

function hyphenWidth(paragraph: ParagraphText, word: Word): number {
  return textMeasurer.widthOf("-", inlineAt(paragraph, word.to - 1).look);
}

/** The word that a place in the text lies in. */
function findWordAt(words: readonly Word[], at: number): number {
  let low = 0;
  let high = words.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (words[middle]!.to <= at) low = middle + 1;
    else high = middle;
  }
  return low;
}

const graphemes = new Intl.Segmenter();

/** The place after as many whole characters as fit, of which there is at least one. */
function cutWord(paragraph: ParagraphText, from: number, to: number, width: number): number {
  let end = from;
  let used = 0;
  for (const { segment } of graphemes.segment(paragraph.text.slice(from, to))) {
    used += widthBetween(paragraph, end, end + segment.length);
    if (used > width && end > from) break;
    end += segment.length;
  }
  return end;
}
