import { type ModelTreeNode, type ParagraphNode, TableIdentity, type TableNode } from "@zorvy/zizove";
import type { Anchored } from "../floats/Anchored.ts";
import { breakAround } from "../floats/breakAround.ts";
import type { BlockLayout } from "../PageLayout.ts";
import type { Line } from "../paragraph/Line.ts";
import { type PendingRow, TableFiller } from "../table/TableFiller.ts";
import { type Block, nextBlock } from "./blocks.ts";
import { beginningOf, type FlowPlace, isTablePlace } from "./FlowPlace.ts";
import type { FilledFlow, FlowRoom, FlowTools } from "./FlowTools.ts";
import { ParagraphFiller } from "./ParagraphFiller.ts";
import { spaceBetween } from "./spaceBetween.ts";

/** Lengths that differ by less are equal. */
const TOLERANCE = 0.05;

/** A line or a row, the least that text is divided into. */
interface Strip {
  readonly filler: ParagraphFiller | TableFiller;
  readonly content: Line | PendingRow;
  readonly bottom: number;
  /** Whether the text may go on elsewhere behind it. */
  readonly mayEnd: boolean;
}

/** Why a block was the last one. */
type Ending = "full" | "page" | "column" | undefined;

/** Puts paragraphs and tables below each other until the room is full, then looks for the best place to divide them. */
export class FlowFiller {
  readonly #strips: Strip[] = [];
  #y = 0;
  #previous: Block | undefined;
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
      if (ending) return this.#finish(ending);
      const block = nextBlock(place.block);
      place = block && beginningOf(block);
    }
    return this.#finish(undefined);
  }

  #addParagraph(place: FlowPlace): Ending {
    const paragraph = place.block as ParagraphNode;
    const at = "at" in place ? place.at : 0;
    const { paragraphs } = this.tools;
    const text = paragraphs.read(paragraph);
    const { width, height, isColumn } = this.room;
    if (isColumn && text.format.pageBreakBefore && at === 0 && this.#strips.length) return "page";

    if (at === 0) this.#y += this.#spaceBefore(paragraph);
    this.#previous = paragraph;
    const lines = this.#breakLines(paragraph, at);
    const filler = new ParagraphFiller(paragraph, text, this.#y, width);
    for (let index = 0; index < lines.length; index++) {
      const line = lines[index]!;
      const bottom = this.#y + line.height;
      if (bottom - line.leading > height + TOLERANCE && this.#strips.length) return "full";
      this.#strips.push({ filler, content: line, bottom, mayEnd: filler.mayEndBehind(index, lines.length, at > 0) });
      this.#y = bottom;
      if (isColumn && (line.endedBy === "page" || line.endedBy === "column")) return line.endedBy;
    }
    return undefined;
  }

  #breakLines(paragraph: ParagraphNode, at: number): readonly Line[] {
    const { paragraphs } = this.tools;
    const { width, obstacles } = this.room;
    const lines = paragraphs.linesFrom(paragraph, at, width);
    if (!obstacles) return lines;
    let bottom = this.#y;
    for (const line of lines) bottom += line.height;
    if (!obstacles.touch(this.#y, bottom, width)) return lines;
    return breakAround(paragraphs.read(paragraph), at, this.#y, width, paragraphs.tabDistance, obstacles);
  }

  #spaceBefore(paragraph: ParagraphNode): number {
    const { paragraphs } = this.tools;
    const { format } = paragraphs.read(paragraph);
    const previous = this.#previous;
    if (!previous) return this.room.isContinued ? 0 : format.before;
    return spaceBetween(TableIdentity.is(previous) ? undefined : paragraphs.read(previous).format, format);
  }

  #addTable(place: FlowPlace): Ending {
    const table = place.block as TableNode;
    const { height } = this.room;
    this.#y += this.#spaceBehindPrevious();
    this.#previous = table;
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
      const part = filler.split(row, left, !this.#strips.length);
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
    const previous = this.#previous;
    return previous && !TableIdentity.is(previous) ? this.tools.paragraphs.read(previous).format.after : 0;
  }

  #finish(ending: Ending): FilledFlow {
    let count = this.#strips.length;
    if (ending === "full") {
      const last = this.#strips.findLastIndex(({ mayEnd }) => mayEnd);
      if (last >= 0) count = last + 1;
    }
    const blocks: BlockLayout[] = [];
    const anchored: Anchored[] = [];
    let rest: FlowPlace | undefined;
    for (let from = 0; from < count; ) {
      const { filler } = this.#strips[from]!;
      let to = from + 1;
      while (to < count && this.#strips[to]!.filler === filler) to++;
      const content = this.#strips.slice(from, to).map((strip) => strip.content);
      const finished = filler.finish(content as any);
      blocks.push(finished.block);
      anchored.push(...finished.anchored);
      rest = finished.rest;
      from = to;
    }
    const isWhole = ending === undefined;
    return {
      blocks,
      height: (this.#strips[count - 1]?.bottom ?? 0) + (isWhole ? this.#spaceBehindPrevious() : 0),
      rest: rest ?? (isWhole ? undefined : this.#behind(count)),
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
