import { type DocumentNode, ModelTreeNode, ParagraphNode, type Range } from "@zorvy/zizove";
import { startOf } from "../places/places.ts";
import { caretRange } from "../places/rangeBetween.ts";

/** Finds the styles of a document, and is no part of it. */
class StoryToCome extends ModelTreeNode {
  constructor(private readonly document: DocumentNode) {
    super();
  }

  override get root(): DocumentNode {
    return this.document;
  }

  override get hasRoot(): boolean {
    return true;
  }
}

/** A caret in an empty paragraph that looks as the first one of a new header or footer will. */
export function placeToCome(document: DocumentNode): Range {
  return caretRange(startOf(new StoryToCome(document).append(new ParagraphNode())));
}
