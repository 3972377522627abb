import { pointsToPixels } from "@zorvy/graphics";
import type { BorderStyle, ParagraphNode } from "@zorvy/zizove";
import type { ParagraphDecoration, ParagraphLayout } from "../PageLayout.ts";
import { borderExtentOf, haveSharedBorders, leftEdgeOfBorders } from "../paragraph/borders.ts";
import type { Line } from "../paragraph/Line.ts";
import type { ParagraphFormat } from "../paragraph/ParagraphFormat.ts";
import type { ParagraphText } from "../paragraph/ParagraphText.ts";
import type { FinishedBlock } from "./FinishedBlock.ts";

/** Collects the lines of a paragraph in one region. */
export class ParagraphFiller {
  readonly format: ParagraphFormat;
  /** The top of the first line. */
  readonly y: number;
  readonly #topBorder: BorderStyle | undefined;
  /** The next paragraph if both share borders. */
  #joined: ParagraphFiller | undefined;

  /** `y` is the top of the paragraph or, if `above` is given, the bottom of that paragraph. */
  constructor(
    readonly node: ParagraphNode,
    readonly text: ParagraphText,
    y: number,
    private readonly width: number,
    above: ParagraphFiller | undefined,
  ) {
    const format = (this.format = text.format);
    const isJoined = above !== undefined && haveSharedBorders(above.format, format);
    if (isJoined) above.#joined = this;
    if (above) y += (isJoined ? 0 : above.borderBelow) + spaceBetween(above.format, format);
    this.#topBorder = isJoined ? format.borders?.between : format.borders?.top;
    // A border between two paragraphs keeps its distance from both.
    if (isJoined) y += pointsToPixels(this.#topBorder?.space ?? 0);
    this.y = y + borderExtentOf(this.#topBorder);
  }

  /** The space for the border below the last line, which isn't needed if the next paragraph shares the borders. */
  get borderBelow(): number {
    return borderExtentOf(this.format.borders?.bottom);
  }

  /** Whether the text can be divided before a line, after `count` lines of the paragraph in this region. */
  mayEndBefore(line: Line, count: number, hasBegunBefore: boolean): boolean {
    const { keepLines, widowControl } = this.format;
    // Neither the first nor the last line of a paragraph can be alone on a page.
    return !keepLines && !(widowControl && (line.isLast || (count === 1 && !hasBegunBefore)));
  }

  /** `isAtEnd` must be true if no text follows in this region. */
  finish(lines: readonly Line[], isAtEnd: boolean): FinishedBlock<ParagraphLayout> {
    const { node, y, width } = this;
    let height = 0;
    for (const line of lines) height += line.height;
    const { to, isLast } = lines.at(-1)!;
    const decoration = this.#decorate(height, isAtEnd ? undefined : this.#joined);
    return {
      block: { kind: "paragraph", node, x: 0, y, width, height, lines, decoration },
      rest: isLast ? undefined : { block: node, at: to },
    };
  }

  #decorate(textHeight: number, joined: ParagraphFiller | undefined): ParagraphDecoration | undefined {
    const { borders: { left, right, bottom } = {}, borders, fill, end } = this.format;
    if (!borders && !fill) return undefined;
    const x = leftEdgeOfBorders(this.format) - borderExtentOf(left);
    const y = 0 - borderExtentOf(this.#topBorder);
    // The space between two paragraphs with shared borders belongs to the upper one.
    const reachesDown = joined && (borders || joined.format.fill === fill);
    const lowest = reachesDown ? joined.y - borderExtentOf(joined.#topBorder) - this.y : textHeight + this.borderBelow;
    return {
      x,
      y,
      width: this.width - end + borderExtentOf(right) - x,
      height: lowest - y,
      fill,
      borders: { left, right, top: this.#topBorder, bottom: joined ? undefined : bottom },
    };
  }
}

/** Returns the space between two paragraphs: the larger of the two values or, if the file requires it, their sum. */
function spaceBetween(above: ParagraphFormat, below: ParagraphFormat): number {
  const isSameStyle = above.styleId === below.styleId;
  const isSameList = above.listId !== undefined && above.listId === below.listId;
  const after = (isSameStyle && above.contextualSpacing) || (isSameList && above.isAfterAutomatic) ? 0 : above.after;
  // Within a list, automatic space before a paragraph is dropped only if the paragraph above has it as well: a heading
  // below a numbered clause keeps it.
  const isAmongLikes = isSameList && below.isBeforeAutomatic && above.isBeforeAutomatic;
  const before = (isSameStyle && below.contextualSpacing) || isAmongLikes ? 0 : below.before;
  return below.compatibility.addsSpaces ? after + before : Math.max(after, before);
}
