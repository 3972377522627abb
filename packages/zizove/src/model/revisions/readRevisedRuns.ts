/*
 * Reads tracked changes around runs: depending on one switch, an element is either handed to
 * `context.keep` or registered with the context's `revisionsBuilder`.
 */
import type { Typed } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { trackedChangesEnabled } from "./revisionSwitches.ts";

/** Reads runs that were inserted, deleted or moved, and adds revisions to their nodes. */
export function readRevisedRuns(
  element: Typed<"w:CT_RunTrackChange">,
  paragraph: ModelTreeNode,
  context: ImportContext,
): ModelTreeNode | void {
  if (!trackedChangesEnabled) return context.keep(element);
  // Moved text is treated as an insertion at `moveTo` and as a deletion at `moveFrom`.
  const kind = element.__tag === "ins" || element.__tag === "moveTo" ? "ins" : "del";
  // The element must be open while its children are read, because their nodes take the innermost
  // open revisions. Without the pop, later runs would be marked too.
  context.revisionsBuilder.pushRunRevision(kind, element);
  context.readInlines(element.children, paragraph);
  context.revisionsBuilder.popRunRevision(kind);
}

export function readMoveStart(
  element: Typed<"w:CT_MoveBookmark">,
  _: unknown,
  context: ImportContext,
): ModelTreeNode | void {
  if (!trackedChangesEnabled) return context.keep(element);
  context.revisionsBuilder.moves.completeRange(element);
}

export function readMoveEnd(
  element: Typed<"w:CT_MarkupRange">,
  _: unknown,
  context: ImportContext,
): ModelTreeNode | void {
  if (!trackedChangesEnabled) return context.keep(element);
  context.revisionsBuilder.moves.openRange(element);
}
