import { logger } from "@zorvy/signals";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import { ParagraphIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { IgnoredWords } from "../observations/ignoredWords.ts";
import { SpellingErrorIgnoreRange } from "../observations/SpellingErrorIgnoreRange.ts";
import { BookmarkEndNode } from "./BookmarkEndNode.ts";
import { BookmarkNode } from "./BookmarkNode.ts";
import { UnsupportedTreeNode } from "./UnsupportedTreeNode.ts";

/**
 * Connects the two markers of bookmarks while a document is read. Text is read backwards, so end markers come first.
 */
export class BookmarksBuilder {
  /** The bookmarks that only mark ignored spelling errors. */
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
   * Reads the start marker of a bookmark. If its end marker is within unsupported content, the start marker is kept as
   * unsupported content, too.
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

  /**
   * Must be called at the end of each separate text, such as a header. End markers without a start marker are kept as
   * unsupported content, because their start marker is within such content.
   */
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
