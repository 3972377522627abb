import { findPagePositions, type PageLayout } from "@zorvy/mapper";
import { type DocumentNode, forwardWalker, type ModelTreeNode, ParagraphIdentity } from "@zorvy/zizove";

/** Finds the targets of links within a document. Each one is the top of the paragraph that contains the bookmark. */
export class BookmarkTargets {
  /** The names of the bookmarks whose paragraphs haven't been found on a page yet. */
  readonly #awaited = new Map<ModelTreeNode, string[]>();

  constructor(document: DocumentNode | undefined) {
    const isInParagraph = ({ effectiveParent }: ModelTreeNode) => ParagraphIdentity.is(effectiveParent);
    for (const bookmark of document?.bookmarks.bookmarksList.values() ?? []) {
      const paragraph = (isInParagraph(bookmark) ? bookmark : forwardWalker(bookmark, isInParagraph))?.effectiveParent;
      if (!paragraph || !bookmark.name) continue;
      this.#awaited.set(paragraph, [...(this.#awaited.get(paragraph) ?? []), bookmark.name]);
    }
  }

  /** Returns the bookmarks on a page. This method must be called for the pages in order. */
  *take(page: PageLayout): Iterable<{ name: string; y: number }> {
    if (!this.#awaited.size) return;
    for (const [paragraph, [line]] of findPagePositions(page).lines) {
      for (const name of this.#awaited.get(paragraph) ?? []) yield { name, y: line!.y };
      this.#awaited.delete(paragraph);
    }
  }
}
