/*
 * Clones a story and then adapts the clone node by node. Unwanted nodes are removed first; those
 * that stay either get new revision ids or lose their revisions, and then have identifiers cleared
 * or renewed that would repeat those of the original.
 */
import {
  BookmarkEndIdentity,
  BookmarkIdentity,
  DrawingIds,
  type ModelTreeNode,
  nodesBetween,
  PictureKind,
  RevisionNode,
  type StyleRecord,
  valuesChangedByDiff,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";

/**
 * Copies a header or footer as it is displayed, without revisions unless `keepsRevisions` is true. Omits bookmarks,
 * because their names must be unique in the document.
 */
export function copyStory(original: ModelTreeNode, keepsRevisions = false): ModelTreeNode {
  const copy = original.clone();
  const drawingIds = new DrawingIds();
  // The nodes are collected before the loop, because it removes some of them from the tree. A node
  // that was destroyed along with an earlier one is skipped.
  for (const node of [...nodesBetween(copy.head!, copy.tail!)]) {
    if (node.destroyed) continue;
    const isBookmark = BookmarkIdentity.is(node) || BookmarkEndIdentity.is(node);
    // A deleted sentinel stays in the copy and loses its deletion mark below.
    if (isBookmark || (node.del && !node.isSentinel && !keepsRevisions)) {
      node.removeSelf();
      continue;
    }
    const { ownStyles } = (node as { styles?: { ownStyles?: StyleRecord } }).styles ?? {};
    if (keepsRevisions) {
      for (const revision of [node.ins, node.del, node.change, ownStyles?.change])
        if (revision) revision.id = RevisionNode.newId();
    } else {
      // The node and its own styles can each carry a change.
      for (const holder of [node, ownStyles])
        if (holder?.change)
          holder.update({ ...valuesChangedByDiff(holder, holder.change.diff), change: undefined }, true);
      node.update({ ins: undefined, del: undefined });
    }
    node.update({ unsupported: { paraId: undefined, textId: undefined } });
    for (const holder of PictureKind.is(node) && node.drawing ? [node, node.drawing] : [node]) {
      const raw = structuredClone(holder.unsupported);
      drawingIds.renew(raw, commandManager.document);
      holder.unsupported = raw;
    }
  }
  return copy;
}
