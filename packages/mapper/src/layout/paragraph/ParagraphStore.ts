import type { ParagraphNode } from "@zorvy/zizove";
import type { Changes } from "../document/Changes.ts";
import { breakLine } from "./breakLine.ts";
import type { Line } from "./Line.ts";
import { type KeptLines, linesBeforeChange } from "./linesBeforeChange.ts";
import { gridPitchAround } from "./ParagraphFormat.ts";
import type { ParagraphText } from "./ParagraphText.ts";
import type { RawContent } from "./RawContent.ts";
import { isOnlyAnEnd, readParagraphText } from "./readParagraphText.ts";
import type { ShownPage } from "./ShownPage.ts";

interface KeptParagraph {
  readonly seen: number;
  readonly page: ShownPage | undefined;
  readonly rescale: ParagraphStore["rescale"];
  /**
   * Whether the paragraph takes up no space because it only ends a cell. This depends on its siblings, which can change
   * without a change of the paragraph.
   */
  readonly isOnlyAnEnd: boolean;
  /** The grid of the section, which can change without a change of the paragraph. */
  readonly gridPitch: number;
  readonly text: ParagraphText;
  /** The lines that have been laid out. */
  readonly lines: KeptLines;
}

/**
 * Maximum number of widths for which lines are cached. Columns can have different widths, but dragging a margin would
 * otherwise cache lines for every width.
 */
const MOST_WIDTHS = 4;

/** Caches the text and lines of paragraphs until anything that they depend on changes. */
export class ParagraphStore {
  readonly #kept = new WeakMap<ParagraphNode, KeptParagraph>();
  /** The page that is being laid out. */
  page: ShownPage | undefined;
  /** Scales text while a section is fitted to its page. */
  rescale: ((text: ParagraphText) => ParagraphText) | undefined;
  /**
   * The number of reads so far that returned text that differs on each page. Used to detect such text in the text boxes
   * of a paragraph.
   */
  #perPageCount = 0;

  constructor(
    private readonly changes: Changes,
    private readonly raw: RawContent,
  ) {}

  read(paragraph: ParagraphNode): ParagraphText {
    return this.#find(paragraph).text;
  }

  /** Returns the line that starts at a position in the paragraph, ignoring floats. */
  lineAt(paragraph: ParagraphNode, from: number, width: number): Line {
    const kept = this.#find(paragraph);
    let lines = kept.lines.get(width);
    if (!lines) {
      if (kept.lines.size === MOST_WIDTHS) kept.lines.clear();
      kept.lines.set(width, (lines = new Map()));
    }
    let line = lines.get(from);
    if (!line) lines.set(from, (line = breakLine(kept.text, from, width)!));
    return line;
  }

  #find(paragraph: ParagraphNode): KeptParagraph {
    let kept = this.#kept.get(paragraph);
    const isEnd = isOnlyAnEnd(paragraph);
    const gridPitch = gridPitchAround(paragraph);
    if (kept?.isOnlyAnEnd !== isEnd || kept.gridPitch !== gridPitch) kept = undefined;
    const changedAt = this.changes.changedAt(paragraph);
    const isCurrent = kept && changedAt <= kept.seen && (!kept.text.isPerPage || kept.page === this.page);
    if (!kept || !isCurrent || kept.rescale !== this.rescale) {
      const { page, rescale } = this;
      const perPageBefore = this.#perPageCount;
      let text = readParagraphText(paragraph, page, this.changes.compatibility, this.raw);
      if (this.#perPageCount > perPageBefore) text = { ...text, isPerPage: true };
      if (rescale) text = rescale(text);
      if (text.label) this.changes.followLabel(paragraph);
      const before = kept && this.changes.everywhere <= kept.seen ? kept : undefined;
      const lines = before ? linesBeforeChange(before.text, text, before.lines) : new Map();
      kept = { seen: this.changes.now, page, rescale, isOnlyAnEnd: isEnd, gridPitch, text, lines };
      this.#kept.set(paragraph, kept);
    }
    if (kept.text.isPerPage) this.#perPageCount++;
    return kept;
  }
}
