/*
 * Converts the text that was fitted into the free parts of a line into positioned pieces: text,
 * tabs, pictures, equations and marks. A builder serves one line: it adds the label, then the
 * parts from left to right, then the paragraph mark, while a shared position, the collected
 * heights and a flag for visible text advance with each piece. Each part is aligned as soon as its
 * pieces exist. Positions are relative to the column until the last step, which makes them
 * relative to the first piece.
 */
import { textMeasurer } from "@zorvy/graphics";
import { clamp } from "@zorvy/utils";
import type { FontString } from "@zorvy/zizove";
import type { LinePiece } from "../PageLayout.ts";
import { FIT_TOLERANCE, type FittedText, tabWidth } from "./fitLine.ts";
import type { TextInline } from "./Inline.ts";
import type { Line } from "./Line.ts";
import { LineHeights } from "./LineHeights.ts";
import { SOFT_HYPHEN } from "./lineBreaks.ts";
import { measureTextHeights } from "./measureTextHeights.ts";
import type { ListLabel, ParagraphText } from "./ParagraphText.ts";
import { findInline, findInlineIndex, textWidthBetween } from "./words.ts";

/** The label of a list paragraph, and its distance from the text of the first line. */
export interface PlacedLabel {
  readonly label: ListLabel;
  readonly distance: number;
}

/** Creates a line from the text that fits in each of its free parts, aligned according to the paragraph format. */
export function buildLine(paragraph: ParagraphText, parts: readonly FittedText[], label?: PlacedLabel): Line {
  return new LineBuilder(paragraph, parts).build(label);
}

/** A piece of the line whose position can still change. */
type Movable<Piece> = Piece extends unknown ? { -readonly [Key in keyof Piece]: Piece[Key] } : never;

class LineBuilder {
  readonly #pieces: Movable<LinePiece>[] = [];
  readonly #heights = new LineHeights();
  readonly #isLast: boolean;
  /**
   * The position after the latest piece, including trailing spaces. Alignment moves pieces but not
   * this value.
   */
  #x = 0;
  /**
   * Set by equations and by text with anything but spaces. The label, tabs, pictures and marks
   * don't set it.
   */
  #hasLetters = false;

  constructor(
    private readonly paragraph: ParagraphText,
    private readonly parts: readonly FittedText[],
  ) {
    // Needs at least one part. An empty paragraph also has one, whose `from` and `to` are equal.
    const { to, endedBy } = parts.at(-1)!;
    // The paragraph mark remains in the line after a page break. After other breaks, it starts a new line.
    const keepsMark = !endedBy || (endedBy.type === "page" && !paragraph.format.compatibility.movesMarkAfterBreak);
    // With the text "а\n", the first line reaches the end of the text but isn't the last, because
    // the mark moves to an empty line after it.
    this.#isLast = to === paragraph.text.length && keepsMark;
  }

  build(label: PlacedLabel | undefined): Line {
    const { format, mark, markFormatting } = this.paragraph;
    // The label must be the first piece, because the line's `x` is taken from that piece and
    // alignment of the first part starts at index 0.
    if (label) this.#addLabel(label);
    let end = 0;
    for (const part of this.parts) end = this.#addPart(part);
    if (this.#isLast) {
      // Trailing spaces can reach beyond the aligned content, and alignment can move the content
      // beyond `#x`, so the mark goes after whichever is further right.
      this.#pieces.push({ kind: "mark", x: Math.max(end, this.#x), width: 0, node: mark, formatting: markFormatting });
    }
    const { from } = this.parts[0]!;
    const { to, endedBy } = this.parts.at(-1)!;
    // The font size of spaces, tabs and marks only affects the height of a line without other text.
    if (!this.#hasLetters)
      this.#heights.addText(this.#isLast ? markFormatting : findInline(this.paragraph, to - 1).formatting);
    const x = this.#pieces[0]?.x ?? end;
    // In a column of 80 pixels, centred text of 32 pixels starts at 24. The line then gets `x` 24
    // and its first piece 0.
    for (const piece of this.#pieces) piece.x -= x;
    return {
      x,
      width: end - x,
      ...this.#heights.apply(format, !this.#hasLetters),
      pieces: this.#pieces,
      from,
      to,
      isLast: this.#isLast,
      endedBy: endedBy?.type,
    };
  }

  #addLabel({ label: { text, formatting, width }, distance }: PlacedLabel): void {
    // The first span already starts behind the label, so the label's position is found by going
    // back from there.
    const x = this.parts[0]!.span.x - distance;
    const rise = riseOf(formatting);
    this.#pieces.push({
      kind: "text",
      x,
      width,
      node: undefined,
      start: undefined,
      text,
      formatting,
      rise,
      wordSpacing: 0,
    });
    // The label contributes to the height without counting as letters, so an empty list item still
    // includes the height of its mark.
    this.#heights.addText(formatting);
  }

  /** Returns the end of the part's content, without trailing spaces. */
  #addPart(part: FittedText): number {
    const { from, to, span, tabs } = part;
    const { text, inlines } = this.paragraph;
    let contentEnd = to;
    // For "аааа   ", `contentEnd` is 4 although `to` is 7. In a part with nothing but blanks, it
    // stops at `from`.
    while (contentEnd > from && isBlank(text.charCodeAt(contentEnd - 1))) contentEnd--;

    const first = this.#pieces.length;
    let end = (this.#x = span.x);
    let tabIndex = 0;
    for (let index = findInlineIndex(this.paragraph, from); index < inlines.length; index++) {
      const inline = inlines[index]!;
      if (inline.from >= to) break;
      const { node, formatting } = inline;
      if (inline.kind === "text") {
        const start = Math.max(from, inline.from);
        const stop = Math.min(to, inline.to);
        // Divides the inline where the trailing spaces begin, so that these become a separate
        // piece that neither moves `end` nor is widened by justification.
        const middle = clamp(contentEnd, start, stop);
        if (middle > start) {
          this.#addText(inline, start, middle, middle === to && !this.#isLast && endsAtHyphen(this.paragraph, part));
          end = this.#x;
        }
        if (stop > middle) this.#addText(inline, middle, stop, false);
        continue;
      }
      if (inline.kind === "tab") {
        // Relies on `fitLine` having recorded one tab for each tab inline in this range, in the
        // same order.
        const tab = tabs[tabIndex++]!;
        // The text that a tab aligns ends at the next tab, or before the trailing spaces if there
        // is none.
        const width = tabWidth(this.paragraph, tab, tabs[tabIndex]?.at ?? contentEnd);
        this.#pieces.push({ kind: "tab", x: this.#x, width, node, leader: tab.target.leader, formatting });
        end = this.#x += width;
      } else if (inline.kind === "picture") {
        const { height, figure } = inline;
        const share = figure?.node.lineShare;
        // A share applies to what remains of the span: 0.5 with 200 pixels left gives 100. It is 0
        // if the content already exceeds the span.
        const width = share ? share * Math.max(0, span.x + span.width - this.#x) : inline.width;
        this.#pieces.push({ kind: "picture", x: this.#x, width, height, node, figure });
        this.#heights.addPicture(height);
        end = this.#x += width;
      } else if (inline.kind === "equation") {
        const { equation } = inline;
        this.#pieces.push({ kind: "equation", x: this.#x, width: equation.width, node, equation });
        this.#heights.addEquation(equation);
        this.#hasLetters = true;
        end = this.#x += equation.width;
      } else this.#pieces.push({ kind: "mark", x: this.#x, width: 0, node, formatting });
    }
    return end + this.#align(part, first, contentEnd, span.x + span.width - end);
  }

  #addText(inline: TextInline, from: number, to: number, showsHyphen: boolean): void {
    const text = inline.displayedText ?? this.paragraph.text.slice(from, to);
    if (!text.includes(SOFT_HYPHEN)) {
      this.#addPiece(inline, text, from);
      return;
    }
    for (const part of text.split(SOFT_HYPHEN)) {
      if (part) this.#addPiece(inline, part, from);
      from += part.length + 1;
    }
    // The displayed hyphen has no position of its own in the text, hence no start.
    if (showsHyphen) this.#addPiece(inline, "-", undefined);
  }

  #addPiece({ formatting, node, isComputed, from }: TextInline, text: string, at: number | undefined): void {
    const width = textMeasurer.widthOf(text, formatting);
    const start = isComputed || at === undefined ? undefined : at - from;
    this.#pieces.push({
      kind: "text",
      x: this.#x,
      width,
      node,
      start,
      text,
      formatting,
      rise: riseOf(formatting),
      wordSpacing: 0,
    });
    this.#x += width;
    // Spaces advance the position but must not affect the height, so this returns after the piece
    // is added.
    if (!/[^ ]/.test(text)) return;
    this.#heights.addText(formatting);
    this.#hasLetters = true;
  }

  /** Distributes the free space of a part, and returns how far its end moves. */
  #align(part: FittedText, first: number, contentEnd: number, free: number): number {
    const { alignment, compatibility } = this.paragraph.format;
    // The label moves with the text of the first part.
    const start = part === this.parts[0] ? 0 : first;
    // Text that is too wide extends equally on both sides when centred, whereas the next case
    // never moves it to the left.
    if (alignment === "center") return this.#shift(start, free / 2);
    if (alignment === "end") return this.#shift(start, Math.max(0, free));
    if (alignment === "start") return 0;
    const { to, endedBy } = part;
    // A line before a text wrapping break is stretched only if the compatibility settings say so.
    // Other breaks and the end of the paragraph leave it short, but this matters only for the
    // alignment "both".
    const staysShort = endedBy
      ? endedBy.type !== "textWrapping" || !compatibility.justifiesBeforeBreak
      : to === this.paragraph.text.length;
    return staysShort && alignment === "both" ? 0 : this.#justify(part, first, contentEnd, free);
  }

  #shift(first: number, shift: number): number {
    for (let index = first; index < this.#pieces.length; index++) this.#pieces[index]!.x += shift;
    return shift;
  }

  /** Justifies the text by widening its spaces. Text before a tab stays at its position. */
  #justify({ from, tabs }: FittedText, first: number, contentEnd: number, free: number): number {
    const { text } = this.paragraph;
    let spaces = 0;
    // Starts after the last tab, or at `from` without tabs, since widening earlier spaces would
    // move text away from its tab stop.
    for (let at = (tabs.at(-1)?.at ?? from - 1) + 1; at < contentEnd; at++) {
      if (text.charCodeAt(at) === 32) spaces++;
    }
    if (!spaces || free <= 0) return 0;
    // "а б вв" takes 48 of 80 pixels, so each of its two spaces grows by 16.
    const wordSpacing = free / spaces;
    let left = spaces;
    let shift = 0;
    const start = Math.max(first, this.#pieces.findLastIndex((piece) => piece.kind === "tab") + 1);
    for (let index = start; index < this.#pieces.length; index++) {
      const piece = this.#pieces[index]!;
      // A piece first moves by what the pieces before it have gained, and only then adds its own
      // widening to `shift`.
      piece.x += shift;
      if (piece.kind !== "text" || !left) continue;
      const own = countSpaces(piece.text);
      if (!own) continue;
      left -= own;
      piece.wordSpacing = wordSpacing;
      piece.width += own * wordSpacing;
      shift += own * wordSpacing;
    }
    return free;
  }
}

/** Whether a word is divided at a soft hyphen, and there is space to display the hyphen. */
function endsAtHyphen(paragraph: ParagraphText, { from, to, span }: FittedText): boolean {
  if (paragraph.text[to - 1] !== SOFT_HYPHEN) return false;
  const hyphen = textMeasurer.widthOf("-", findInline(paragraph, to - 1).formatting);
  // Uses the same tolerance as `fitLine`. A word part that fills all 80 pixels leaves no room, so
  // its hyphen is omitted.
  return textWidthBetween(paragraph, from, to) + hyphen <= span.width + FIT_TOLERANCE;
}

function riseOf(formatting: FontString): number {
  const { anchorBaselineY, baselineY } = measureTextHeights(formatting);
  return anchorBaselineY - baselineY + formatting.position;
}

/**
 * Covers spaces and line breaks. A tab isn't blank, so spaces before a trailing tab remain part of
 * the content.
 */
function isBlank(unit: number): boolean {
  return unit === 32 || unit === 10;
}

function countSpaces(text: string): number {
  let count = 0;
  for (let at = text.indexOf(" "); at >= 0; at = text.indexOf(" ", at + 1)) count++;
  return count;
}
