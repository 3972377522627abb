/*
 * Connects comment range markers and references in an OOXML file with the nodes of the model.
 * Reading passes the number from each element to the comments builder of the import context and
 * returns the builder's result. Writing creates the markers for a whole thread with the numbers
 * that the export context gives out, then passes them through `removeDuplicateCommentMarks`.
 */
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import type { CommentRange, CommentRangeEnd } from "./CommentRange.ts";
import { commentRangeEndToOoxml, commentRangeStartToOoxml } from "./commentElements.ts";
import { removeDuplicateCommentMarks } from "./unsupportedCommentMarks.ts";

/**
 * `_id` is passed on besides the number, because export writes the saved id of a range to its
 * first start marker.
 */
export function readCommentRangeStart({ id, _id }: Typed<"w:CT_MarkupRange">, _: unknown, context: ImportContext) {
  return context.commentsBuilder.readRangeStart(id!, _id);
}

export function readCommentRangeEnd({ id }: Typed<"w:CT_MarkupRange">, _: unknown, context: ImportContext) {
  return context.commentsBuilder.readRangeEnd(id!);
}

export function readCommentReference(
  { id }: Typed<"w:CT_Markup">,
  _: unknown,
  context: ImportContext,
): ModelTreeNode | undefined {
  return context.commentsBuilder.readReference(id!);
}

/** Returns an empty array for a range that was copied without its comment. */
export function writeCommentRange(range: CommentRange, { commentsTransformer }: ExportContext): TypedElement[] {
  if (!range.hasComment) return [];
  return removeDuplicateCommentMarks(range, commentRangeStartToOoxml(range, commentsTransformer.getCommentId));
}

export function writeCommentRangeEnd(end: CommentRangeEnd, { commentsTransformer }: ExportContext): TypedElement[] {
  const range = end.start as CommentRange | undefined;
  // The end takes its comment from its start, so an end without a start, or whose start has no
  // comment, writes nothing.
  if (!range?.hasComment) return [];
  return removeDuplicateCommentMarks(end, commentRangeEndToOoxml(end, commentsTransformer.getCommentId));
}
