import { logger } from "@zorvy/signals";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import { ParagraphIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { IgnoredWords } from "../observations/ignoredWords.ts";
import { SpellingErrorIgnoreRange } from "../observations/SpellingErrorIgnoreRange.ts";
import { BookmarkEndNode } from "./BookmarkEndNode.ts";
import { BookmarkNode } from "./BookmarkNode.ts";
import { UnsupportedTreeNode } from "./UnsupportedTreeNode.ts";

/** Brings the two ends of bookmarks together while a document is read. That goes backwards, so ends come first. */
export class BookmarksBuilder {
  /** Bookmarks over such words only say that the spelling checker shall ignore them. */
  ignoredWords: IgnoredWords = new Map();
  readonly #open = new Map<number, { node: BookmarkEndNode; element: TypedElement }>();

  openBookmark(element: Typed<"w:CT_MarkupRange">): BookmarkEndNode {
    const { __type, __tag, __prefix, _id, id, ...rest } = element;
    const node = new BookmarkEndNode();
    node.id = id;
    node.unsupported = rest;
    this.#open.set(element.id!, { node, element });
    return node;
  }

  /**
   * The start of a bookmark in a paragraph or among blocks. One whose end is out of sight, within something kept raw,
   * is kept raw as well.
   */
  completeBookmark(element: Typed<"w:CT_Bookmark">, parent: ModelTreeNode): ModelTreeNode {
    const end = this.#open.get(element.id!)?.node;
    if (!end) {
      const { id, name } = element;
      const message = `Skipping bookmarkStart with id ${id} and name "${name}" because there was not matching bookmarkEnd`;
      logger.warn(message, "model");
      return keepRaw(element);
    }
    this.#open.delete(element.id!);
    const { __type, __tag, __prefix, ...data } = element;
    const hashCode = this.ignoredWords.get(element.name!);
    if (hashCode === undefined || !ParagraphIdentity.is(parent)) {
      if (hashCode !== undefined) {
        logger.error(`Unexpected observation bookmarks within ${parent._typeName}`, "model");
      }
      return BookmarkNode.createFromPayload(data);
    }
    const { _id, id, name, ...rest } = data;
    const range = SpellingErrorIgnoreRange.createFromPayload({
      _id,
      name,
      hashCode,
      unsupported: { ...rest, __id: id },
    });
    range.end.prependToTarget(end);
    end.removeSelf();
    return range;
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
