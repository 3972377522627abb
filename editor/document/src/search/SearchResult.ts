import type { CursorLike, ParagraphNode, Range } from "@zorvy/zizove";
import type { PlainText } from "../places/PlainText.ts";
import { before } from "../places/places.ts";

/** A match of a search. There may be a hundred thousand, so it makes its cursors only when asked. */
export class SearchResult {
  constructor(
    readonly source: PlainText,
    readonly start: number,
    readonly end: number,
    /** For one in a note or a text box, which can't be selected or replaced: the paragraph which that belongs to. */
    readonly holder: ParagraphNode | undefined,
  ) {}

  /** What the match says. */
  get text(): string {
    return this.source.text.slice(this.start, this.end);
  }

  get range(): Range {
    return this.source.rangeOf(this.start, this.end);
  }

  /** Where it stands among the places that the caret can have. */
  get from(): CursorLike {
    return this.holder ? before(this.holder.effectiveGlyphNode) : this.range.from;
  }
}
