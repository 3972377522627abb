import { graphemesOf, textMeasurer } from "@zorvy/graphics";
import type { BreakInline, TabInline } from "./Inline.ts";
import type { ParagraphText } from "./ParagraphText.ts";
import { findPositionalTabTarget, findTabTarget, type TabTarget } from "./tabStops.ts";
import { findInline, findWord, textWidthBetween, type Word } from "./words.ts";

const TAB_UNIT = 9;
const BREAK_UNIT = 10;
const SOFT_HYPHEN_UNIT = 0xad;

/** Tolerance for rounding errors, so that text that fitted in a line in the author's program still fits. */
export const FIT_TOLERANCE = 0.01;

/** A free part of a line, relative to the start of the column. */
export interface FreeSpan {
  readonly x: number;
  readonly width: number;
}

export interface FittedTab {
  readonly at: number;
  /** The start of the tab. */
  readonly x: number;
  readonly target: TabTarget;
}

/** The text that fits in a free part of a line. */
export interface FittedText {
  readonly span: FreeSpan;
  readonly from: number;
  readonly to: number;
  readonly tabs: readonly FittedTab[];
  /** The break at the end of the line. */
  readonly endedBy: BreakInline | undefined;
}

/**
 * Determines how much of the paragraph's text fits in a free part of a line. If a word is too long, it is divided
 * between two characters, unless the line can continue elsewhere (`mayStayEmpty`). In that case, the result is empty.
 */
export function fitLine(
  paragraph: ParagraphText,
  from: number,
  span: FreeSpan,
  columnWidth: number,
  mayStayEmpty: boolean,
): FittedText {
  const { text, format } = paragraph;
  const tabs: FittedTab[] = [];
  let limit = span.x + span.width + FIT_TOLERANCE;
  let x = span.x;
  let at = from;
  // The end of the line if there is no space for the current soft hyphen.
  let safe = from;
  let safeTabs = 0;

  while (at < text.length) {
    const unit = text.charCodeAt(at);
    if (unit === BREAK_UNIT) return { span, from, to: at + 1, tabs, endedBy: findInline(paragraph, at) as BreakInline };
    if (unit === TAB_UNIT) {
      const { stop } = findInline(paragraph, at) as TabInline;
      const target = stop ? findPositionalTabTarget(format, stop, columnWidth) : findTabTarget(format, x, columnWidth);
      if (target.isOwn && target.position > limit && !mayStayEmpty) {
        limit = Math.max(columnWidth, target.kind === "left" ? 0 : target.position) + FIT_TOLERANCE;
      }
      if (target.kind === "left" && target.position > limit && at > from) break;
      tabs.push({ at, x, target });
      x = target.kind === "left" ? Math.max(x, target.position) : endAfterTab(paragraph, tabs.at(-1)!, at + 1);
      at++;
    } else {
      const word = findWord(paragraph, at);
      const tab = tabs.at(-1);
      const end = tab && tab.target.kind !== "left" ? endAfterTab(paragraph, tab, word.spaceFrom) : x + word.width;
      if (end > limit && word.width > 0) {
        if (at === from && !mayStayEmpty) at = safe = cutWord(paragraph, word, span.width);
        break;
      }
      x = end + word.space;
      at = word.to;
      const needsHyphen = text.charCodeAt(at - 1) === SOFT_HYPHEN_UNIT && at < text.length;
      if (needsHyphen && end + textMeasurer.widthOf("-", findInline(paragraph, at - 1).formatting) > limit) continue;
    }
    safe = at;
    safeTabs = tabs.length;
  }
  if (at < text.length && safe > from) {
    at = safe;
    tabs.length = safeTabs;
  }
  return { span, from, to: at, tabs, endedBy: undefined };
}

/** Returns the width of a tab, given the text from the tab up to `to`. */
export function tabWidth(paragraph: ParagraphText, { at, x, target }: FittedTab, to: number): number {
  const way = target.position - x;
  if (target.kind === "left") return Math.max(0, way);
  const width = textWidthBetween(paragraph, at + 1, to);
  if (target.kind === "right") return Math.max(0, way - width);
  if (target.kind === "center") return Math.max(0, way - width / 2);
  const point = findDecimalPoint(paragraph.text.slice(at + 1, to));
  return Math.max(0, way - (point < 0 ? width : textWidthBetween(paragraph, at + 1, at + 1 + point)));
}

/**
 * Returns the index of the decimal separator in the first number, either a point or a comma. For an integer, returns
 * the index after its last digit.
 */
function findDecimalPoint(text: string): number {
  const number = /\d+(?:[ \u00A0.,]\d+)*/.exec(text);
  if (!number) return -1;
  const point = number[0].search(/[.,]\d+$/);
  return number.index + (point < 0 ? number[0].length : point);
}

function endAfterTab(paragraph: ParagraphText, tab: FittedTab, to: number): number {
  return tab.x + tabWidth(paragraph, tab, to) + textWidthBetween(paragraph, tab.at + 1, to);
}

/** Returns the position after the last whole character that fits. Includes at least one character. */
function cutWord(paragraph: ParagraphText, { from, to, spaceFrom }: Word, width: number): number {
  let end = from;
  let used = 0;
  for (const { segment } of graphemesOf(paragraph.text.slice(from, spaceFrom))) {
    used += textWidthBetween(paragraph, end, end + segment.length);
    if (used > width && end > from) return end;
    end += segment.length;
  }
  return to;
}
