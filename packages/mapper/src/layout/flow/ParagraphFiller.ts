import type { ParagraphNode } from "@zorvy/zizove";
import type { ParagraphLayout } from "../PageLayout.ts";
import type { Line } from "../paragraph/Line.ts";
import type { ParagraphText } from "../paragraph/ParagraphText.ts";
import type { FlowPlace } from "./FlowPlace.ts";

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

  finish(lines: readonly Line[]): { block: ParagraphLayout; rest: FlowPlace | undefined } {
    const { node, y, width } = this;
    let height = 0;
    for (const line of lines) height += line.height;
    const { to, endedBy } = lines.at(-1)!;
    const isWhole = to === this.text.text.length && endedBy !== "textWrapping";
    return {
      block: { kind: "paragraph", node, x: 0, y, width, height, lines, decoration: undefined },
      rest: isWhole ? undefined : { block: node, at: to },
    };
  }
}
