import { type DocumentNode, ModelTreeNode, ParagraphNode, type Range } from "@zorvy/zizove";
import { startOf } from "../positions/positions.ts";
import { caretRange } from "../positions/rangeBetween.ts";

/** A detached header that uses the styles of a document. */
class FutureStory extends ModelTreeNode {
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

/** Returns a caret in an empty paragraph with the formatting of a new header or footer. */
export function futureHeaderRange(document: DocumentNode): Range {
  return caretRange(startOf(new FutureStory(document).append(new ParagraphNode())));
}
