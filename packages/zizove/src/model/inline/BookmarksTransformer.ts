import type { TypedElement } from "@zorvy/xsd-types";
import { writtenId } from "../../transforms/common/writtenId.ts";
import type { BookmarkEndNode } from "./BookmarkEndNode.ts";
import type { BookmarkNode } from "./BookmarkNode.ts";

/** Writes bookmarks, and sees to it that each has one end. */
export class BookmarksTransformer {
  readonly #ends = new Set<BookmarkEndNode>();

  /** The start of a bookmark; with its end, if it is only a place. */
  writeStart(node: BookmarkNode): TypedElement[] {
    const { id, name, colFirst, colLast, unsupported } = node;
    const start: TypedElement = {
      ...unsupported,
      __type: "w:CT_Bookmark",
      __tag: "bookmarkStart",
      _id: writtenId(node),
      id,
      name,
      colFirst,
      colLast,
    };
    const end = node.root.bookmarks?.endOf(node) as BookmarkEndNode | undefined;
    if (!end) return [start, { __type: "w:CT_MarkupRange", __tag: "bookmarkEnd", id }];
    this.#ends.add(end);
    return [start];
  }

  /** Nothing when the bookmark is gone. */
  writeEnd(node: BookmarkEndNode): TypedElement[] {
    const { id, unsupported } = node;
    return this.#ends.has(node) ? [{ ...unsupported, __type: "w:CT_MarkupRange", __tag: "bookmarkEnd", id }] : [];
  }
}
