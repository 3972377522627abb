import type { CursorLike, ParagraphNode, Range } from "@zorvy/zizove";
import type { PlainText } from "../positions/PlainText.ts";
import { cursorBefore } from "../positions/positions.ts";

/** A match of a search. Cursors are only created on access, because there can be a hundred thousand matches. */
export class SearchResult {
  constructor(
    readonly source: PlainText,
    readonly start: number,
    readonly end: number,
    /** For a match in a note or text box, which can't be selected or replaced: the paragraph that it belongs to. */
    readonly holder: ParagraphNode | undefined,
  ) {}

  /** The matching text. */
  get text(): string {
    return this.source.text.slice(this.start, this.end);
  }

  get range(): Range {
    return this.source.rangeOf(this.start, this.end);
  }

  /** The position in the main text by which results are ordered. */
  get from(): CursorLike {
    return this.holder ? cursorBefore(this.holder.effectiveGlyphNode) : this.range.from;
  }
}
