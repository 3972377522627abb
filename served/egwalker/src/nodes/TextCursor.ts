import type { TextItem } from "./TextEntry.ts";

/** A place between two characters that stays with one of them, through all that others write. */
export class TextCursor {
  constructor(
    /** The letters that hold the character, or the start of a text. */
    public item: TextItem,
    /** How many of the letters are in front of the place. */
    public offset: number,
    /** Whether it stays with the character behind it. */
    readonly holdsNext: boolean,
  ) {}
}
