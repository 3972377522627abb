import type { ParagraphNode } from "@zorvy/zizove";
import type { LayoutChanges } from "../document/LayoutChanges.ts";
import { breakLine } from "./breakLine.ts";
import { type CachedLines, findUnchangedLines } from "./findUnchangedLines.ts";
import type { Line } from "./Line.ts";
import type { PageFieldContext } from "./PageFieldContext.ts";
import { gridPitchOf } from "./ParagraphFormat.ts";
import type { ParagraphText } from "./ParagraphText.ts";
import { isEmptyAddedParagraph, readParagraphText } from "./readParagraphText.ts";
import type { UnsupportedContentReader } from "./UnsupportedContentReader.ts";

interface CachedParagraph {
  readonly seen: number;
  readonly page: PageFieldContext | undefined;
  readonly rescale: ParagraphCache["rescale"];
  /**
   * Whether the paragraph takes up no space because it only ends a cell. This depends on its siblings, which can change
   * without a change of the paragraph.
   */
  readonly isOnlyAnEnd: boolean;
  /** The grid of the section, which can change without a change of the paragraph. */
  readonly gridPitch: number;
  readonly text: ParagraphText;
  /** The lines that have been laid out. */
  readonly lines: CachedLines;
}

/**
 * Maximum number of widths for which lines are cached. Columns can have different widths, but dragging a margin would
 * otherwise cache lines for every width.
 */
const MAX_WIDTHS = 4;

/** Caches the text and lines of paragraphs until anything that they depend on changes. */
export class ParagraphCache {
  readonly #cache = new WeakMap<ParagraphNode, CachedParagraph>();
  /** The page that is being laid out. */
  page: PageFieldContext | undefined;
  /** Scales text while a section is fitted to its page. */
  rescale: ((text: ParagraphText) => ParagraphText) | undefined;
  /**
   * The number of reads so far that returned text that differs on each page. Used to detect such text in the text boxes
   * of a paragraph.
   */
  #perPageCount = 0;

  constructor(
    private readonly changes: LayoutChanges,
    private readonly unsupportedContent: UnsupportedContentReader,
  ) {}

  read(paragraph: ParagraphNode): ParagraphText {
    return this.#find(paragraph).text;
  }

  /** Returns the line that starts at a position in the paragraph, ignoring floats. */
  lineAt(paragraph: ParagraphNode, from: number, width: number): Line {
    const kept = this.#find(paragraph);
    let lines = kept.lines.get(width);
    if (!lines) {
      if (kept.lines.size === MAX_WIDTHS) kept.lines.clear();
      kept.lines.set(width, (lines = new Map()));
    }
    let line = lines.get(from);
    if (!line) lines.set(from, (line = breakLine(kept.text, from, width)!));
    return line;
  }

  #find(paragraph: ParagraphNode): CachedParagraph {
    let kept = this.#cache.get(paragraph);
    const isEnd = isEmptyAddedParagraph(paragraph);
    const gridPitch = gridPitchOf(paragraph);
    if (kept?.isOnlyAnEnd !== isEnd || kept.gridPitch !== gridPitch) kept = undefined;
    const changedAt = this.changes.changedAt(paragraph);
    const isCurrent = kept && changedAt <= kept.seen && (!kept.text.isPerPage || kept.page === this.page);
    if (!kept || !isCurrent || kept.rescale !== this.rescale) {
      const { page, rescale } = this;
      const perPageBefore = this.#perPageCount;
      let text = readParagraphText(paragraph, page, this.changes.compatibility, this.unsupportedContent);
      if (this.#perPageCount > perPageBefore) text = { ...text, isPerPage: true };
      if (rescale) text = rescale(text);
      if (text.label) this.changes.trackLabel(paragraph);
      const before = kept && this.changes.changedEverywhereAt <= kept.seen ? kept : undefined;
      const lines = before ? findUnchangedLines(before.text, text, before.lines) : new Map();
      kept = { seen: this.changes.lastCheck, page, rescale, isOnlyAnEnd: isEnd, gridPitch, text, lines };
      this.#cache.set(paragraph, kept);
    }
    if (kept.text.isPerPage) this.#perPageCount++;
    return kept;
  }
}
