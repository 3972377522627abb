import { type ModelTreeNode, type ParagraphNode, TableIdentity, type TableNode } from "@zorvy/zizove";
import type { Anchored } from "../floats/Anchored.ts";
import { breakAround } from "../floats/breakAround.ts";
import type { BlockLayout } from "../PageLayout.ts";
import type { Line } from "../paragraph/Line.ts";
import type { ParagraphFormat } from "../paragraph/ParagraphFormat.ts";
import { type PendingRow, TableFiller } from "../table/TableFiller.ts";
import { type Block, nextBlock } from "./blocks.ts";
import { beginningOf, type FlowPlace, isTablePlace } from "./FlowPlace.ts";
import type { FilledFlow, FlowRoom, FlowTools } from "./FlowTools.ts";
import { ParagraphFiller } from "./ParagraphFiller.ts";

/** Lengths that differ by less are equal. */
const TOLERANCE = 0.05;

/** A line or a row, the least that text is divided into. */
interface Strip {
  readonly filler: ParagraphFiller | TableFiller;
  readonly content: Line | PendingRow;
  readonly bottom: number;
  /** Whether the text may go on elsewhere behind it. */
  mayEnd: boolean;
}

/** Why a block was the last one. */
type Ending = "full" | "page" | "column" | undefined;

/** Puts paragraphs and tables below each other until the room is full, then looks for the best place to divide them. */
export class FlowFiller {
  readonly #strips: Strip[] = [];
  #y = 0;
  /** The paragraph that ends at `#y`. */
  #above: ParagraphFiller | undefined;
  #lastRead: Block | undefined;

  constructor(
    private readonly tools: FlowTools,
    private readonly room: FlowRoom,
  ) {}

  fill(from: FlowPlace | undefined): FilledFlow {
    let place = from;
    while (place) {
      this.#lastRead = place.block;
      const ending: Ending = TableIdentity.is(place.block) ? this.#addTable(place) : this.#addParagraph(place);
      if (ending) return this.#finish(ending, from);
      const block = nextBlock(place.block);
      place = block && beginningOf(block);
    }
    return this.#finish(undefined, from);
  }

  #addParagraph(place: FlowPlace): Ending {
    const { height, isColumn, followsText } = this.room;
    const paragraph = place.block as ParagraphNode;
    const start = "at" in place ? place.at : 0;
    const text = this.tools.paragraphs.read(paragraph);
    const { pageBreakBefore, keepNext } = text.format;
    if (isColumn && pageBreakBefore && start === 0 && (this.#strips.length || followsText)) return "page";

    const above = this.#above;
    const y = this.#y + (above || start > 0 ? 0 : this.#spaceBefore(text.format));
    const filler = new ParagraphFiller(paragraph, text, y, this.room.width, above);
    this.#y = filler.y;
    this.#above = filler;
    for (let at = start, count = 0; ; count++) {
      const line = this.#findLine(filler, at);
      if (count) this.#strips.at(-1)!.mayEnd = filler.mayEndBefore(line, count, start > 0);
      const bottom = this.#y + line.height + filler.borderBelow;
      if (bottom - line.leading > height + TOLERANCE && !this.#mustTake) return "full";
      this.#strips.push({ filler, content: line, bottom, mayEnd: !keepNext });
      this.#y += line.height;
      if (isColumn && (line.endedBy === "page" || line.endedBy === "column")) return line.endedBy;
      if (line.isLast) return undefined;
      at = line.to;
    }
  }

  /** Whether the next line or row stays here whatever its height, since it would find no more room elsewhere. */
  get #mustTake(): boolean {
    return !this.#strips.length && !this.room.mayStayEmpty;
  }

  #findLine({ node, text }: ParagraphFiller, at: number): Line {
    const { width, obstacles } = this.room;
    const line = this.tools.paragraphs.lineAt(node, at, width);
    if (!obstacles?.touch(this.#y, this.#y + line.height, width)) return line;
    return breakAround(text, at, this.#y, width, obstacles);
  }

  /** The space above a paragraph that follows no other one. */
  #spaceBefore({ before, isBeforeAutomatic }: ParagraphFormat): number {
    return !this.#strips.length && (this.room.isContinued || isBeforeAutomatic) ? 0 : before;
  }

  #addTable(place: FlowPlace): Ending {
    const table = place.block as TableNode;
    const { height } = this.room;
    this.#y += this.#spaceBehindPrevious();
    this.#above = undefined;
    const filler = new TableFiller(
      this.tools,
      table,
      this.#y,
      this.room.width,
      isTablePlace(place) ? place : undefined,
    );
    for (let row = filler.next(); row; row = filler.next()) {
      const left = height - this.#y;
      if (row.height <= left + TOLERANCE) {
        this.#addRow(filler, row);
        continue;
      }
      const part = filler.split(row, left, this.#mustTake);
      if (part) this.#addRow(filler, part);
      return "full";
    }
    return undefined;
  }

  #addRow(filler: TableFiller, row: PendingRow): void {
    this.#y += row.height;
    this.#strips.push({ filler, content: row, bottom: this.#y, mayEnd: row.mayEnd });
  }

  #spaceBehindPrevious(): number {
    const above = this.#above;
    return above ? above.borderBelow + above.format.after : 0;
  }

  #finish(ending: Ending, start: FlowPlace | undefined): FilledFlow {
    let count = this.#strips.length;
    if (ending === "full") {
      const last = this.#strips.findLastIndex(({ mayEnd }) => mayEnd);
      if (last >= 0 || this.room.mayStayEmpty) count = last + 1;
    }
    const blocks: BlockLayout[] = [];
    const anchored: Anchored[] = [];
    let rest: FlowPlace | undefined;
    for (let from = 0; from < count; ) {
      const { filler } = this.#strips[from]!;
      let to = from + 1;
      while (to < count && this.#strips[to]!.filler === filler) to++;
      const content = this.#strips.slice(from, to).map((strip) => strip.content);
      const finished =
        filler instanceof ParagraphFiller
          ? filler.finish(content as Line[], to === count)
          : filler.finish(content as PendingRow[]);
      blocks.push(finished.block);
      anchored.push(...finished.anchored);
      rest = finished.rest;
      from = to;
    }
    const isWhole = ending === undefined;
    return {
      blocks,
      height: isWhole ? this.#y + this.#spaceBehindPrevious() : (this.#strips[count - 1]?.bottom ?? 0),
      rest: isWhole ? undefined : count ? (rest ?? this.#behind(count)) : start,
      endedBy: ending === "full" ? undefined : ending,
      anchored,
      lastRead: this.#lastRead,
    };
  }

  /** Where the text goes on behind a number of strips, the last of which ends its block. */
  #behind(count: number): FlowPlace | undefined {
    const node: ModelTreeNode = this.#strips[count - 1]!.filler.node;
    const next = nextBlock(node);
    return next && beginningOf(next);
  }
}
