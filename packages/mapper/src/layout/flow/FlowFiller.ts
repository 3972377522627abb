/*
 * Fills one region, such as a column or a table cell, with blocks and returns their layouts
 * together with the position where the next region continues. Blocks are first cut into strips,
 * which are collected until something doesn't fit, a break comes or the blocks end. Only then is
 * it decided how many strips stay, because rules about keeping lines together can send back strips
 * that did fit. Floats are registered with the index of the strip that they belong to, so they
 * stay or go with it. An instance holds the state of one region and is meant for a single call of
 * `fill`.
 */
import { type ModelTreeNode, type ParagraphNode, TableIdentity, type TableNode } from "@zorvy/zizove";
import { type Block, nextBlock } from "../document/blocks.ts";
import type { BlockLayout } from "../PageLayout.ts";
import { adjustToPreviousLine, type Line } from "../paragraph/Line.ts";
import type { ParagraphFormat } from "../paragraph/ParagraphFormat.ts";
import { FlowFloats } from "./FlowFloats.ts";
import { type FlowPosition, isTableFlowPosition, startOfBlock } from "./FlowPosition.ts";
import type { FilledFlow, FlowRegion, FlowTools } from "./FlowTools.ts";
import { ParagraphFiller } from "./ParagraphFiller.ts";
import { type PendingRow, TableFiller } from "./TableFiller.ts";

/** Smaller differences between lengths are ignored. */
const TOLERANCE = 0.05;

/** A line, a row or a floating table: the smallest unit that text is divided into. */
interface Strip {
  readonly filler: ParagraphFiller | TableFiller | { readonly node: Block };
  readonly content?: Line | PendingRow;
  readonly bottom: number;
  /** Whether the region can end after this strip. */
  mayEnd: boolean;
}

/** Why no further block was added. */
type Ending = "full" | "page" | "column" | undefined;

/**
 * Arranges paragraphs and tables from top to bottom until a region is full, then finds the best position to divide
 * them.
 */
export class FlowFiller {
  readonly #strips: Strip[] = [];
  readonly #floats: FlowFloats;
  /**
   * The bottom of the last strip. The space after the paragraph in `#above` isn't included, since
   * it depends on what follows.
   */
  #y = 0;
  /** The paragraph that ends at `#y`. */
  #above: ParagraphFiller | undefined;
  #lastRead: Block | undefined;

  constructor(
    private readonly tools: FlowTools,
    private readonly region: FlowRegion,
  ) {
    this.#floats = new FlowFloats(tools, region);
  }

  fill(from: FlowPosition | undefined): FilledFlow {
    let position = from;
    while (position) {
      this.#lastRead = position.block;
      const ending = this.#addBlock(position);
      if (ending) return this.#finish(ending, from);
      // `#lastRead` can be further on than `position.block`, because a frame can take several
      // blocks at once.
      const block = this.#lastRead === this.region.lastBlock ? undefined : nextBlock(this.#lastRead);
      position = block && startOfBlock(block);
    }
    return this.#finish(undefined, from);
  }

  #addBlock(position: FlowPosition): Ending {
    const { block } = position;
    const isBeginning = "at" in position && position.at === 0;
    // Only the beginning of a block can start a frame or floating table. The result is "full", the
    // last block that was taken out of the flow, or nothing for an ordinary block.
    const last =
      isBeginning && this.#floats.takeBlock(block, this.#y + this.#spaceAfterPrevious(), this.#strips.length);
    if (last === "full") return last;
    if (!last) return TableIdentity.is(block) ? this.#addTable(position) : this.#addParagraph(position);
    this.#lastRead = last;
    // A frame stays with the following paragraph. A table stays on its page even if there is no space for that
    // paragraph.
    if (this.region.isColumn && TableIdentity.is(last)) {
      // This strip has no height and yields no block, but it lets the region end right after the
      // table, so that the next one continues behind it.
      this.#strips.push({ filler: { node: last }, bottom: this.#y, mayEnd: true });
    }
    return undefined;
  }

  #addParagraph(position: FlowPosition): Ending {
    const { height, isColumn, followsText } = this.region;
    const paragraph = position.block as ParagraphNode;
    const start = "at" in position ? position.at : 0;
    const text = this.tools.paragraphs.read(paragraph);
    const { pageBreakBefore, keepNext } = text.format;
    // Without the condition on strips or earlier text, the paragraph would ask for a new page
    // again at the top of each page.
    if (isColumn && pageBreakBefore && start === 0 && (this.#strips.length || followsText)) return "page";

    const above = this.#above;
    const y = this.#y + (above || start > 0 ? 0 : this.#spaceBefore(text.format));
    const filler = new ParagraphFiller(paragraph, text, y, this.region.width, above);
    this.#y = filler.y;
    this.#above = filler;
    this.#floats.enterParagraph({ node: paragraph, at: start, y: this.#y, strip: this.#strips.length });
    for (let at = start, count = 0; ; count++) {
      let line = this.#floats.lineAt(paragraph, at, this.#y, this.#strips.length);
      if (count) line = adjustToPreviousLine(this.#strips.at(-1)!.content as Line, line);
      // Whether the region can end after a line is known only when the next one has been read.
      // This has to happen before the checks below, as `#finish` uses the value if that next line
      // doesn't fit.
      if (count) this.#strips.at(-1)!.mayEnd = filler.mayEndBefore(line, count, start > 0);
      const bottom = this.#y + line.height + filler.borderBelow;
      // In a region of 100, a bottom of 100.04 still fits and 100.06 doesn't. The leading may
      // extend beyond the region.
      if (bottom - line.leading > height + TOLERANCE && !this.#mustTake) return "full";
      // The floats can refuse a line that has enough height, even one that `#mustTake` would
      // force.
      if (!this.#floats.takeLine(line, this.#y, this.#strips.length)) return "full";
      this.#strips.push({ filler, content: line, bottom, mayEnd: !keepNext || this.region.cellDepth !== undefined });
      this.#y += line.height;
      if (isColumn && (line.endedBy === "page" || line.endedBy === "column")) return line.endedBy;
      if (line.isLast) return undefined;
      at = line.to;
    }
  }

  /**
   * Whether the next line or row must be added regardless of its height, because it would have no more space elsewhere.
   */
  get #mustTake(): boolean {
    return !this.#strips.length && !this.region.mayStayEmpty;
  }

  /** Returns the space above a paragraph that doesn't follow another one. */
  #spaceBefore({ before, isBeforeAutomatic, pageBreakBefore }: ParagraphFormat): number {
    // With a space of 12, the first paragraph of a continued region gets 0, but one after a table
    // gets 12.
    const fallsAway = (this.region.isContinued && !pageBreakBefore) || isBeforeAutomatic;
    return fallsAway && !this.#strips.length ? 0 : before;
  }

  #addTable(position: FlowPosition): Ending {
    const { tools, region } = this;
    // The space has to be added before `#above` is cleared. Clearing it gives the paragraph after
    // the table its own full space above.
    this.#y += this.#spaceAfterPrevious();
    this.#above = undefined;
    const start = isTableFlowPosition(position) ? position : undefined;
    const filler = new TableFiller(tools, position.block as TableNode, start, region, this.#floats.surroundings);
    const { rows, ending } = filler.fill(
      this.#y,
      this.#mustTake,
      this.#strips.length > 0 || region.followsText === true,
    );
    for (const row of rows) this.#strips.push({ filler, content: row, bottom: row.bottom, mayEnd: row.mayEnd });
    // No row may have fit, and then the position stays as it was.
    this.#y = rows.at(-1)?.bottom ?? this.#y;
    return ending;
  }

  #spaceAfterPrevious(): number {
    const above = this.#above;
    return above ? above.borderBelow + above.format.after : 0;
  }

  #spaceAtEnd(): number {
    const isDropped = this.region.cellDepth !== undefined && this.#above?.format.isAfterAutomatic;
    return isDropped ? this.#above!.borderBelow : this.#spaceAfterPrevious();
  }

  #finish(ending: Ending, start: FlowPosition | undefined): FilledFlow {
    let count = this.#strips.length;
    if (ending === "full") {
      const last = this.#strips.findLastIndex(({ mayEnd }) => mayEnd);
      // If the strips may end as yes, no, no, one stays and two move on. If none may end, all
      // stay, unless the region may be empty. Otherwise the same text would be sent on without
      // progress.
      if (last >= 0 || this.region.mayStayEmpty) count = last + 1;
    }
    const blocks: BlockLayout[] = [];
    // Without an ending, floats registered after the last strip count too. Otherwise those of
    // strips that move on are left out.
    const floats = this.#floats.ofStrips(ending ? count : Number.POSITIVE_INFINITY);
    let rest: FlowPosition | undefined;
    for (let from = 0; from < count; ) {
      const { filler } = this.#strips[from]!;
      let to = from + 1;
      // Neighboring strips with the same filler are parts of one block and are finished together.
      while (to < count && this.#strips[to]!.filler === filler) to++;
      const content = this.#strips.slice(from, to).map((strip) => strip.content);
      const finished =
        filler instanceof ParagraphFiller
          ? filler.finish(content as Line[], to === count)
          : filler instanceof TableFiller
            ? filler.finish(content as PendingRow[])
            : undefined;
      if (finished) blocks.push(finished.block);
      if (finished?.floats) floats.push(...finished.floats);
      rest = finished?.rest;
      from = to;
    }
    // The height of a divided table can increase because of a merged cell.
    const end = blocks.at(-1);
    const bottom = Math.max(this.#strips[count - 1]?.bottom ?? 0, end ? end.y + end.height : 0);
    const isWhole = ending === undefined;
    // A divided region ends at its last strip, without the space after it. If no strip stayed, the
    // next region starts where this one did. If the last block is complete, it starts with the
    // block after that.
    return {
      blocks,
      height: isWhole ? this.#y + this.#spaceAtEnd() : bottom,
      rest: isWhole ? undefined : count ? (rest ?? this.#positionAfter(count)) : start,
      endedBy: ending === "full" ? undefined : ending,
      floats,
      lastRead: this.#lastRead,
    };
  }

  /** Returns the position after the first `count` strips, the last of which ends its block. */
  #positionAfter(count: number): FlowPosition | undefined {
    const node: ModelTreeNode = this.#strips[count - 1]!.filler.node;
    const next = nextBlock(node);
    return next && startOfBlock(next);
  }
}
