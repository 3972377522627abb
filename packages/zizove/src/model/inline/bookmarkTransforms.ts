import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import type { BookmarkEndNode } from "./BookmarkEndNode.ts";
import type { BookmarkNode } from "./BookmarkNode.ts";

export function readBookmarkStart(element: Typed<"w:CT_Bookmark">, _: unknown, context: ImportContext) {
  return context.bookmarksBuilder.completeBookmark(element);
}

export function readBookmarkEnd(element: Typed<"w:CT_MarkupRange">, _: unknown, context: ImportContext) {
  return context.bookmarksBuilder.openBookmark(element);
}

export function writeBookmark(node: BookmarkNode, context: ExportContext): TypedElement[] {
  return context.bookmarksTransformer.writeStart(node);
}

export function writeBookmarkEnd(node: BookmarkEndNode, context: ExportContext): TypedElement[] {
  return context.bookmarksTransformer.writeEnd(node);
}
