import type { TypedElement } from "@zorvy/xsd-types";
import type { AnchorEndNode } from "../../common/AnchorNode.ts";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import type { IgnoredWords } from "../observations/ignoredWords.ts";
import type {
  SpellingErrorIgnoreRange,
  SpellingErrorIgnoreRangeEnd,
} from "../observations/SpellingErrorIgnoreRange.ts";
import type { BookmarkEndNode } from "./BookmarkEndNode.ts";
import type { BookmarkNode } from "./BookmarkNode.ts";

/** Writes bookmarks, and ensures that each has exactly one end marker. */
export class BookmarksTransformer {
  readonly #rangeIds = new Map<AnchorEndNode, number>();
  /** The ignored words that have been written so far. */
  readonly ignoredWords: IgnoredWords = new Map();
  readonly #ends = new Set<BookmarkEndNode>();

  /** Returns the start marker of a bookmark, followed by its end marker if the bookmark marks a single position. */
  writeStart(node: BookmarkNode): TypedElement[] {
    const { id, name, colFirst, colLast, unsupported } = node;
    const start: TypedElement = {
      ...unsupported,
      __type: "w:CT_Bookmark",
      __tag: "bookmarkStart",
      _id: savedIdOf(node),
      id,
      name,
      colFirst,
      colLast,
    };
    const end = node.root.bookmarks?.endOf(node) as BookmarkEndNode | undefined;
    if (!end) return [start, endElement(id!)];
    this.#ends.add(end);
    return [start];
  }

  /** Returns an empty array if the bookmark has been deleted. */
  writeEnd(node: BookmarkEndNode): TypedElement[] {
    const { id, unsupported } = node;
    return this.#ends.has(node) ? [{ ...unsupported, ...endElement(id!) }] : [];
  }

  /** Returns the start marker for an ignored word, which files store as a bookmark. */
  writeIgnoreRange(range: SpellingErrorIgnoreRange): TypedElement | undefined {
    const { unsupported, end, hashCode, root } = range;
    if (!range.isAlive || hashCode === undefined) return undefined;
    const isCopy = [...this.#rangeIds.values()].includes(unsupported.__id);
    const id: number = isCopy ? root.bookmarks!.getNextId() : (unsupported.__id ?? root.bookmarks!.getNextId());
    const name = isCopy || !range.name ? `_Int_${range._id}` : range.name;
    this.#rangeIds.set(end, id);
    this.ignoredWords.set(name, hashCode);
    return { ...unsupported, __type: "w:CT_Bookmark", __tag: "bookmarkStart", _id: savedIdOf(range), id, name };
  }

  writeIgnoreRangeEnd(node: SpellingErrorIgnoreRangeEnd): TypedElement | undefined {
    const id = this.#rangeIds.get(node);
    return id === undefined ? undefined : endElement(id);
  }
}

function endElement(id: number): TypedElement {
  return { __type: "w:CT_MarkupRange", __tag: "bookmarkEnd", id };
}
