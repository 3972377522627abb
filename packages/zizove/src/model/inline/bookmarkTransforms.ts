/*
 * Connects the bookmark and ignore-range elements of a file with the model, without keeping any
 * state here. Reading goes through the `bookmarksBuilder` of the import context and writing
 * through the `bookmarksTransformer` of the export context, so the two halves of a range can be
 * matched there across separate calls.
 */
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import type {
  SpellingErrorIgnoreRange,
  SpellingErrorIgnoreRangeEnd,
} from "../observations/SpellingErrorIgnoreRange.ts";
import type { BookmarkEndNode } from "./BookmarkEndNode.ts";
import type { BookmarkNode } from "./BookmarkNode.ts";

export function readBookmarkStart(element: Typed<"w:CT_Bookmark">, parent: ModelTreeNode, context: ImportContext) {
  return context.bookmarksBuilder.completeBookmark(element, parent);
}

/**
 * The end element opens the bookmark and the start element completes it, because inline content is
 * read from last to first and prepended.
 */
export function readBookmarkEnd(element: Typed<"w:CT_MarkupRange">, _: unknown, context: ImportContext) {
  return context.bookmarksBuilder.openBookmark(element);
}

export function writeBookmark(node: BookmarkNode, context: ExportContext): TypedElement[] {
  return context.bookmarksTransformer.writeStart(node);
}

export function writeBookmarkEnd(node: BookmarkEndNode, context: ExportContext): TypedElement[] {
  return context.bookmarksTransformer.writeEnd(node);
}

/**
 * Unlike the bookmark writers, which return arrays, this one may return `undefined`.
 */
export function writeIgnoreRange(node: SpellingErrorIgnoreRange, context: ExportContext): TypedElement | undefined {
  return context.bookmarksTransformer.writeIgnoreRange(node);
}

export function writeIgnoreRangeEnd(node: SpellingErrorIgnoreRangeEnd, context: ExportContext) {
  return context.bookmarksTransformer.writeIgnoreRangeEnd(node);
}
