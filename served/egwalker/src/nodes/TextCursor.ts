import type { TextItem } from "./TextEntry.ts";

/** A position between two characters that stays with one of them through all changes. */
export class TextCursor {
  constructor(
    /** The span with the character, or the start of a text. */
    public item: TextItem,
    /** The number of characters of the span before the position. */
    public offset: number,
    /** Whether the position stays with the character after it. */
    readonly holdsNext: boolean,
  ) {}
}
