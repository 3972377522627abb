import { toastStore } from "@zorvy/design-system/core";
import { type ModelTreeNode, type Range, type RevisionNode, SectionIdentity } from "@zorvy/zizove";
import { runAndDeleteEmptiedThreads } from "../comments/deleteEmptiedThreads.ts";
import { command } from "../editing/command.ts";
import { splitTextAtRangeEdges } from "../editing/splitText.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { canHoldCaret } from "../positions/positions.ts";
import { leavesIn } from "../positions/selectedNodes.ts";
import type { ReviewDecision } from "../tracking/ReviewDecision.ts";
import { resolveAllRevisions, resolveRevisions } from "../tracking/resolveRevisions.ts";
import { withDiscussionsKept } from "./discussions.ts";
import type { RevisionGroup } from "./groups/RevisionGroup.ts";
import { revisionGroups } from "./groups/RevisionGroups.ts";
import { revisionsOn } from "./groups/revisionsOn.ts";
import { t } from "./messages.ts";

/** Returns a command that resolves revisions. It also deletes the comments whose text is all deleted by that. */
function resolvingCommand<Args extends unknown[], Result>(resolve: (...args: Args) => Result) {
  const run = command({ actionName: "settleRevisions", revisionsDisabled: true }, resolve);
  return (...args: Args) => runAndDeleteEmptiedThreads(() => run(...args));
}

export const resolveGroup = resolvingCommand((group: RevisionGroup, decision: ReviewDecision) =>
  withDiscussionsKept(decision, () => resolveRevisions(group.revisions, decision)),
);

/** Resolves only the selected revisions, which may cover parts of words. */
export const resolveSelection = resolvingCommand((decision: ReviewDecision) =>
  withDiscussionsKept(decision, () => {
    const { kind, first, ranges } = editorSelection;
    // Text is only split if it has revisions, so that otherwise there is nothing to undo.
    const isCut = kind === "text" && !selectedRevisions(ranges).next().done;
    return resolveRevisions([...selectedRevisions(isCut ? [splitTextAtRangeEdges(first)] : ranges)], decision);
  }),
);

/** Resolves all revisions. Notifies the user how many are left in notes and text boxes. */
export function resolveAll(decision: ReviewDecision): void {
  if (!resolveWholeDocument(decision)) return;
  const count = revisionGroups.groups.length;
  toastStore.create({ id: "changes-left", feedback: "warning", title: t("left", { count }), children: t("left_why") });
}

const resolveWholeDocument = resolvingCommand((decision: ReviewDecision) =>
  withDiscussionsKept(decision, () => resolveAllRevisions(decision)),
);

/**
 * Yields the revisions of the selected text, and of each completely selected paragraph, cell, row, table and section.
 */
export function* selectedRevisions(ranges: readonly Range[]): Generator<RevisionNode> {
  const begun = new Set<ModelTreeNode>();
  for (const range of ranges) {
    for (const leaf of leavesIn(range)) {
      yield* revisionsOn(leaf);
      const paragraph = leaf.parent!;
      if (!begun.has(paragraph) && isAtStart(leaf))
        for (const node of edgedBy(paragraph, "prevSibling")) begun.add(node);
      for (const node of leaf.isSentinel ? edgedBy(paragraph, "nextSibling") : []) {
        if (begun.has(node) || node === paragraph) yield* revisionsOn(node);
        if (SectionIdentity.is(node)) yield* revisionsOn(node.tail!);
      }
    }
  }
}

function isAtStart(leaf: ModelTreeNode): boolean {
  let before = leaf.prevSibling;
  while (before && !canHoldCaret(before)) before = before.prevSibling;
  return !before;
}

/** Yields a paragraph and all ancestors that begin or end with it. */
function* edgedBy(paragraph: ModelTreeNode, side: "prevSibling" | "nextSibling"): Generator<ModelTreeNode> {
  for (let node = paragraph; node.parent; node = node.parent) {
    yield node;
    if (!node[side]!.isSentinel) return;
  }
}
