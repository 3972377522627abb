import type { CursorLike } from "../../ranges/MapperCursor.ts";
import type { TextNode } from "./TextNode.ts";

/** A misspelt word, from its first character to its last one, where it stood when it was checked. */
export interface SpellingErrorEntry {
  readonly from: CursorLike;
  readonly to: CursorLike;
  readonly word: string;
}

/** A word that the spelling checker has marked. All texts that the word stands in share the record. */
export interface SpellingError {
  readonly entry: SpellingErrorEntry;
  readonly nodes: Set<TextNode>;
  /** The text around the word has changed since it was checked. */
  invalidated: boolean;
  /** The user wants to hear no more of the word at this place. */
  ignored: boolean;
}
