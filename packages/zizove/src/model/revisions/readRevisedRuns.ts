import type { Typed } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";

/** Reads runs that were inserted, deleted or moved, and marks what becomes of them. */
export function readRevisedRuns(
  element: Typed<"w:CT_RunTrackChange">,
  paragraph: ModelTreeNode,
  context: ImportContext,
): void {
  const kind = element.__tag === "ins" || element.__tag === "moveTo" ? "ins" : "del";
  context.revisionsBuilder.pushRunRevision(kind, element);
  context.readInlines(element.children, paragraph);
  context.revisionsBuilder.popRunRevision(kind);
}

export function readMoveStart(element: Typed<"w:CT_MoveBookmark">, _: unknown, context: ImportContext): void {
  context.revisionsBuilder.moves.completeRange(element);
}

export function readMoveEnd(element: Typed<"w:CT_MarkupRange">, _: unknown, context: ImportContext): void {
  context.revisionsBuilder.moves.openRange(element);
}
