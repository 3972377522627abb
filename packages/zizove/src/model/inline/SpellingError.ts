import type { CursorLike } from "../../ranges/MapperCursor.ts";
import type { TextNode } from "./TextNode.ts";

/** A misspelt word, with the positions of its first and last characters at the time of the check. */
export interface SpellingErrorEntry {
  readonly from: CursorLike;
  readonly to: CursorLike;
  readonly word: string;
}

/** A misspelt word in the text. All text nodes that contain a part of the word share this object. */
export interface SpellingError {
  readonly entry: SpellingErrorEntry;
  readonly nodes: Set<TextNode>;
  /** Whether the surrounding text has changed since the check. */
  invalidated: boolean;
  /** Whether the user has chosen to ignore the word at this position. */
  ignored: boolean;
}
