import type { NumberedPage, ParagraphNode } from "@zorvy/zizove";
import type { Changes } from "../Changes.ts";
import { breakLine } from "./breakLine.ts";
import type { Line } from "./Line.ts";
import type { ParagraphText } from "./ParagraphText.ts";
import { readParagraphText } from "./readParagraphText.ts";

interface KeptParagraph {
  readonly seen: number;
  readonly page: NumberedPage | undefined;
  readonly text: ParagraphText;
  /** The lines of the whole paragraph by the width of the column. */
  readonly lines: Map<number, Line[]>;
}

const DEFAULT_TAB_DISTANCE = 48;

/** Keeps what is known of paragraphs and their lines for as long as nothing that they read has changed. */
export class ParagraphStore {
  readonly #kept = new WeakMap<ParagraphNode, KeptParagraph>();
  tabDistance = DEFAULT_TAB_DISTANCE;
  /** The page that is being filled. */
  page: NumberedPage | undefined;

  constructor(private readonly changes: Changes) {}

  read(paragraph: ParagraphNode): ParagraphText {
    return this.#find(paragraph).text;
  }

  /** The lines from a place in the paragraph's text on, as they are where nothing stands beside them. */
  linesFrom(paragraph: ParagraphNode, from: number, width: number): readonly Line[] {
    const { text, lines } = this.#find(paragraph);
    let all = lines.get(width);
    if (!all) lines.set(width, (all = this.#breakAll(text, 0, width)));
    if (from === 0) return all;
    const index = all.findIndex((line) => line.from === from);
    return index > 0 ? all.slice(index) : this.#breakAll(text, from, width);
  }

  #find(paragraph: ParagraphNode): KeptParagraph {
    let kept = this.#kept.get(paragraph);
    const isCurrent =
      kept && this.changes.changedAt(paragraph) <= kept.seen && (!kept.text.isPerPage || kept.page === this.page);
    if (!kept || !isCurrent) {
      const { page } = this;
      const text = readParagraphText(paragraph, page);
      if (text.label) this.changes.followLabel(paragraph);
      kept = { seen: this.changes.now, page, text, lines: new Map() };
      this.#kept.set(paragraph, kept);
    }
    return kept;
  }

  #breakAll(text: ParagraphText, from: number, width: number): Line[] {
    const lines: Line[] = [];
    let line: Line;
    do {
      line = breakLine(text, from, width, this.tabDistance)!;
      lines.push(line);
      from = line.to;
    } while (from < text.text.length || line.endedBy === "textWrapping");
    return lines;
  }
}
