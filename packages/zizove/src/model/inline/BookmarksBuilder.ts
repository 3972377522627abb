import { logger } from "@zorvy/signals";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import { BookmarkEndNode } from "./BookmarkEndNode.ts";
import { BookmarkNode } from "./BookmarkNode.ts";
import { UnsupportedTreeNode } from "./UnsupportedTreeNode.ts";

/** Brings the two ends of bookmarks together while a document is read. That goes backwards, so ends come first. */
export class BookmarksBuilder {
  readonly #open = new Map<number, { node: BookmarkEndNode; element: TypedElement }>();

  openBookmark(element: Typed<"w:CT_MarkupRange">): BookmarkEndNode {
    const { __type, __tag, __prefix, _id, id, ...rest } = element;
    const node = new BookmarkEndNode();
    node.id = id;
    node.unsupported = rest;
    this.#open.set(element.id!, { node, element });
    return node;
  }

  /** The start of a bookmark. One whose end is out of sight, within something kept raw, is kept raw as well. */
  completeBookmark(element: Typed<"w:CT_Bookmark">): BookmarkNode | UnsupportedTreeNode {
    if (!this.#open.delete(element.id!)) {
      logger.warn(`Found no end of the bookmark ${element.id} with the name "${element.name}"`, "model");
      return keepRaw(element);
    }
    const { __type, __tag, __prefix, ...data } = element;
    return BookmarkNode.createFromPayload(data);
  }

  /** Ends the story. Ends without a start belong to something kept raw, and become raw too. */
  cleanupPlaceholders(): void {
    if (!this.#open.size) return;
    logger.warn("Some bookmarks were not closed", "model", { additional: { ids: [...this.#open.keys()] } });
    for (const { node, element } of this.#open.values()) {
      keepRaw(element).prependToTarget(node);
      node.removeSelf();
    }
    this.#open.clear();
  }
}

function keepRaw(element: TypedElement): UnsupportedTreeNode {
  const node = new UnsupportedTreeNode();
  node.unsupported = element;
  return node;
}
