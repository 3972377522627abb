import {
  BookmarkEndIdentity,
  BookmarkIdentity,
  DrawingIds,
  type ModelTreeNode,
  nodesBetween,
  PictureKind,
  type StyleRecord,
  valuesChangedByDiff,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";

/**
 * Copies a header or footer as it is displayed, without revisions. Omits bookmarks, because their names must be unique
 * in the document.
 */
export function copyStory(original: ModelTreeNode): ModelTreeNode {
  const copy = original.clone();
  const drawingIds = new DrawingIds();
  for (const node of [...nodesBetween(copy.head!, copy.tail!)]) {
    if (node.destroyed) continue;
    const isBookmark = BookmarkIdentity.is(node) || BookmarkEndIdentity.is(node);
    if (isBookmark || (node.del && !node.isSentinel)) {
      node.removeSelf();
      continue;
    }
    const { ownStyles } = (node as { styles?: { ownStyles?: StyleRecord } }).styles ?? {};
    for (const holder of [node, ownStyles])
      if (holder?.change)
        holder.update({ ...valuesChangedByDiff(holder, holder.change.diff), change: undefined }, true);
    node.update({ ins: undefined, del: undefined, unsupported: { paraId: undefined, textId: undefined } });
    for (const holder of PictureKind.is(node) && node.drawing ? [node, node.drawing] : [node]) {
      const raw = structuredClone(holder.unsupported);
      drawingIds.renew(raw, commandManager.document);
      holder.unsupported = raw;
    }
  }
  return copy;
}
