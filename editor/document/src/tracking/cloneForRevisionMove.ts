import {
  AnchorEndNode,
  changedValues,
  DrawingIds,
  FieldLockNode,
  type ModelTreeNode,
  nodesBetween,
  PictureKind,
  type StyleRecord,
  UnsupportedTreeNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { isMark } from "../editing/pairs.ts";

/**
 * The copy that stands for a node at the place to which it is moved as a tracked change: as it shows, without what is
 * deleted in it. Bookmarks, comments and halves of fields stay with the original.
 */
export function cloneForRevisionMove<Node extends ModelTreeNode>(node: Node): Node {
  const clone = node.clone();
  const inner = clone.isLeaf ? [] : [...nodesBetween(clone.head!, clone.tail!), clone.tail!];
  const doomed = inner.filter((part) => (part.del && !part.isSentinel) || (isMark(part) && !isOfWholeField(part)));
  for (const part of [clone, ...inner]) {
    const ownStyles = (part as { styles?: { ownStyles?: StyleRecord } }).styles?.ownStyles;
    for (const holder of [part, ownStyles]) {
      if (holder?.change) holder.update({ ...changedValues(holder, holder.change.diff), change: undefined }, true);
    }
    part.update({ ins: undefined, del: undefined, unsupported: { paraId: undefined, textId: undefined } });
  }
  renewDrawings([clone, ...inner]);
  for (const part of doomed) if (!part.destroyed) part.removeSelf();
  return clone;
}

/** Both the original and the copy are saved, and a file has each id of a drawing once. */
function renewDrawings(parts: readonly ModelTreeNode[]): void {
  const ids = new DrawingIds();
  for (const part of parts) {
    const drawing = PictureKind.is(part) ? part.drawing : undefined;
    if (!drawing && !(part instanceof UnsupportedTreeNode)) continue;
    for (const holder of drawing ? [part, drawing] : [part]) {
      const raw = structuredClone(holder.unsupported);
      ids.renew(raw, commandManager.document);
      holder.unsupported = raw;
    }
  }
}

function isOfWholeField(mark: ModelTreeNode): boolean {
  const start = mark instanceof AnchorEndNode ? mark.start : mark;
  return start instanceof FieldLockNode && start.hasParent && start.end.hasParent;
}
