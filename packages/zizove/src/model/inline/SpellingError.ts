import type { TextNode } from "./TextNode.ts";

/** A word that the spelling checker has marked. All texts that the word stands in share the record. */
export interface SpellingError {
  readonly nodes: Set<TextNode>;
  /** The text around the word has changed since it was checked. */
  invalidated: boolean;
  /** The user wants to hear no more of the word at this place. */
  ignored: boolean;
}
