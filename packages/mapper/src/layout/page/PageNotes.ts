import type { Box } from "@zorvy/graphics";
import type { ModelTreeNode } from "@zorvy/zizove";
import type { NumberedNoteReference } from "../document/NoteMarks.ts";
import type { FlowTools } from "../flow/FlowTools.ts";
import { emptyNoteQueue, fillNotes, type NoteQueue } from "../notes/fillNotes.ts";
import type { ColumnLayout, FloatLayout, FlowLayout, NotesLayout } from "../PageLayout.ts";
import type { PageStart } from "./PageStart.ts";

/** The precision for finding the end of the text, in pixels. */
const PRECISION = 1;

/** The text of a page, as needed for adding notes. */
export interface PageText {
  readonly columns: readonly ColumnLayout[];
  readonly floats: readonly FloatLayout[];
  readonly next: PageStart | undefined;
}

interface TextWithNotes {
  readonly text: PageText;
  readonly footnotes?: NotesLayout;
  readonly endnotes?: NotesLayout;
  /** Notes can require another page after the end of the text. */
  readonly next: PageStart | undefined;
  /** The roots of all notes that were read. */
  readonly notes: readonly ModelTreeNode[];
}

/** The text above `bottom`, with its footnotes. */
interface Attempt {
  readonly text: PageText;
  readonly bottom: number;
  readonly references: readonly NumberedNoteReference[];
  readonly queue: NoteQueue;
}

/** Divides the height of a page between its text and its notes. */
export class PageNotes {
  constructor(
    private readonly tools: FlowTools,
    private readonly pageStart: PageStart,
    private readonly body: Box,
    /** Fills the page with text down to `bottom`. */
    private readonly fillText: (bottom: number) => PageText,
  ) {}

  /** `whole` is the text that would fit on the page without notes. */
  fill(whole: PageText): TextWithNotes {
    const { tools, pageStart: position, body } = this;
    if (!tools.notes.hasNotes) return { text: whole, next: whole.next, notes: [] };
    const bottom = body.y + body.height;
    const fullest = this.#withNotes(whole, bottom);
    const chosen = this.#reserveSpace(fullest);
    const { text, references } = chosen;
    const hasText = position.flow !== undefined;
    const footnotes = this.#fillFootnotes(chosen, !hasText);
    const footnotesY = bottom - (footnotes.layout?.height ?? 0);

    const begun = hasText ? undefined : position.notes?.endnotes;
    const waiting = text.next ? emptyNoteQueue : (begun ?? { notes: tools.notes.endnotes });
    const endnotesY = Math.max(body.y, ...text.columns.map(({ y, height }) => y + height));
    const endnotes = fillNotes(tools, waiting, body.width, footnotesY - endnotesY, !hasText && !footnotes.layout);

    const lastReference = references.at(-1)?.node ?? position.notes?.lastReference;
    const notes = { footnotes: footnotes.rest, endnotes: endnotes.rest, lastReference };
    const isLeft = notes.footnotes.notes.length > 0 || notes.endnotes.notes.length > 0;
    const next = text.next ?? (isLeft ? this.#pageWithoutText(text) : undefined);
    return {
      text,
      footnotes: footnotes.layout && { ...footnotes.layout, x: body.x, y: footnotesY },
      endnotes: endnotes.layout && { ...endnotes.layout, x: body.x, y: endnotesY },
      next: next && { ...next, notes },
      notes: [...fullest.queue.notes, ...(text.next ? [] : [tools.notes.allEndnotes, ...tools.notes.endnotes])],
    };
  }

  /**
   * Finds the longest text whose footnotes still fit below it. Includes the next line if its notes can at least start
   * on the page. This tries out different heights instead of calculating the result, so that all rules for dividing
   * text, tables and columns apply.
   */
  #reserveSpace(fullest: Attempt): Attempt {
    if (!fullest.queue.notes.length) return fullest;
    const attempt = (bottom: number) => this.#withNotes(this.fillText(bottom), bottom);
    let low = attempt(Math.max(this.body.y, fullest.bottom - this.#heightOf(fullest)));
    if (low.references.length === fullest.references.length) return low;
    let high = fullest;
    while (high.bottom - low.bottom > PRECISION) {
      const middle = attempt((low.bottom + high.bottom) / 2);
      if (middle.bottom + this.#heightOf(middle) <= fullest.bottom) low = middle;
      else high = middle;
    }
    // The search can miss a line that fits exactly.
    const lowest = fullest.bottom - this.#heightOf(low);
    const exact = lowest > low.bottom && lowest < high.bottom ? attempt(lowest) : low;
    if (exact.references.length === low.references.length) low = exact;
    if (high.references.length === low.references.length) return low;
    const { notes, from } = this.#fillFootnotes(high, false).rest;
    return notes.length <= (from ? 1 : 0) ? high : low;
  }

  #heightOf({ queue }: Attempt): number {
    return fillNotes(this.tools, queue, this.body.width, Number.POSITIVE_INFINITY).layout?.height ?? 0;
  }

  #fillFootnotes({ text, bottom, queue }: Attempt, mustBegin: boolean) {
    const { y, width, height } = this.body;
    // Floats that extend below the text region have a fixed position, and don't reduce the space for notes.
    const floats = text.floats.map((float) => Math.min(bottom, float.y + float.height));
    const top = Math.max(y, ...text.columns.map(bottomOfText), ...floats);
    return fillNotes(this.tools, queue, width, y + height - top, mustBegin);
  }

  #withNotes(text: PageText, bottom: number): Attempt {
    const references: NumberedNoteReference[] = [];
    for (const column of text.columns) this.#collect(column, references);
    for (const { content } of text.floats) if (content) this.#collect(content, references);
    references.sort((a, b) => a.index - b.index);
    const { notes, from } = this.pageStart.notes?.footnotes ?? emptyNoteQueue;
    return { text, bottom, references, queue: { notes: [...notes, ...references.map(({ note }) => note)], from } };
  }

  #collect({ blocks }: FlowLayout, references: NumberedNoteReference[]): void {
    for (const block of blocks) {
      if (block.kind === "table") {
        const rows = block.rows.filter(({ isRepeated }) => !isRepeated);
        for (const { cells } of rows) for (const { content } of cells) this.#collect(content, references);
        continue;
      }
      for (const { pieces } of block.lines) {
        for (const { node } of pieces) {
          const reference = node && this.tools.notes.referenceAt(node);
          if (reference?.kind === "footnote") references.push(reference);
        }
      }
    }
  }

  #pageWithoutText({ columns }: PageText): PageStart {
    const { section, number } = this.pageStart;
    return { section: columns.at(-1)?.section ?? section, flow: undefined, number: number + 1, cause: "full" };
  }
}

/** Returns the bottom of the last line in a column, without the space below it. */
function bottomOfText({ y, blocks }: FlowLayout): number {
  const block = blocks.at(-1);
  const line = block?.kind === "paragraph" ? block.lines.at(-1) : undefined;
  const space = line ? Math.max(0, line.height - line.baseline - line.descent) : 0;
  return y + (block ? block.y + block.height - space : 0);
}
