import type { TypedElement } from "@zorvy/xsd-types";
import { writtenId } from "../../transforms/common/writtenId.ts";
import type { BookmarkEndNode } from "./BookmarkEndNode.ts";
import type { BookmarkNode } from "./BookmarkNode.ts";

/** Writes bookmarks, and sees to it that each has an end behind its start. */
export class BookmarksTransformer {
  /** The starts without an end so far, and the elements among which each was written. */
  readonly #open = new Map<number, { start: TypedElement; siblings: TypedElement[] }>();

  /** `siblings` is the list that the element is going to stand in, itself or within others. */
  writeStart(node: BookmarkNode, siblings: TypedElement[]): TypedElement {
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
    this.#open.set(id!, { start, siblings });
    return start;
  }

  /** Nothing when the bookmark is gone, or stands behind its end. */
  writeEnd({ id, unsupported }: BookmarkEndNode): TypedElement | undefined {
    return this.#open.delete(id!) ? { ...unsupported, ...endElement(id!) } : undefined;
  }

  /** Ends the story: bookmarks that have lost their end, or never had one, end where they begin. */
  closeStory(): void {
    for (const [id, { start, siblings }] of this.#open) insertBehind(start, endElement(id), siblings);
    this.#open.clear();
  }
}

function endElement(id: number): TypedElement {
  return { __type: "w:CT_MarkupRange", __tag: "bookmarkEnd", id };
}

function insertBehind(target: TypedElement, element: TypedElement, siblings: TypedElement[]): boolean {
  const index = siblings.indexOf(target);
  if (index < 0) return siblings.some(({ children }) => children && insertBehind(target, element, children));
  siblings.splice(index + 1, 0, element);
  return true;
}
