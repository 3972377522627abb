import type { ParagraphNode } from "@zorvy/zizove";
import type { Anchored } from "../floats/Anchored.ts";
import type { ParagraphLayout } from "../PageLayout.ts";
import type { Line } from "../paragraph/Line.ts";
import type { ParagraphText } from "../paragraph/ParagraphText.ts";
import type { FinishedBlock } from "./FinishedBlock.ts";

/** The fewest lines of a paragraph that may stand alone at the end of a page or the beginning of the next. */
const FEWEST_LINES = 2;

/** Gathers the lines of a paragraph that stand in one place. */
export class ParagraphFiller {
  constructor(
    readonly node: ParagraphNode,
    private readonly text: ParagraphText,
    private readonly y: number,
    private readonly width: number,
  ) {}

  /** Whether the text may be divided behind a line, of as many as the paragraph has from here on. */
  mayEndBehind(index: number, count: number, hasBegunBefore: boolean): boolean {
    const { keepNext, keepLines, widowControl } = this.text.format;
    const left = count - 1 - index;
    if (left === 0) return !keepNext;
    if (keepLines) return false;
    return !widowControl || (left >= FEWEST_LINES && (hasBegunBefore || index + 1 >= FEWEST_LINES));
  }

  finish(lines: readonly Line[]): FinishedBlock<ParagraphLayout> {
    const { node, y, width } = this;
    let height = 0;
    for (const line of lines) height += line.height;
    const { to, endedBy } = lines.at(-1)!;
    const isWhole = to === this.text.text.length && endedBy !== "textWrapping";
    return {
      block: { kind: "paragraph", node, x: 0, y, width, height, lines, decoration: undefined },
      rest: isWhole ? undefined : { block: node, at: to },
      anchored: this.text.anchors.length ? this.#findAnchored(lines, isWhole) : [],
    };
  }

  #findAnchored(lines: readonly Line[], isWhole: boolean): Anchored[] {
    const { y, width } = this;
    const anchored: Anchored[] = [];
    let lineY = y;
    for (const line of lines) {
      const isLast = isWhole && line === lines.at(-1);
      for (const { at, node } of this.text.anchors) {
        if (at < line.from || (at >= line.to && !isLast)) continue;
        const piece = line.pieces.find((piece) => piece.kind === "text" && piece.node?.prevSibling === node);
        const characterX = line.x + (piece?.x ?? 0);
        anchored.push({ node, columnX: 0, columnWidth: width, paragraphY: y, lineY, characterX, isInCell: false });
      }
      lineY += line.height;
    }
    return anchored;
  }
}
