import { holderOf, type ReplicaNode } from "./ReplicaNode.ts";
import { restoreSplit } from "./SplitChange.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor, TreePosition } from "./TreeEditor.ts";

/** Moves a node. If two moves would put two nodes into each other, the later one has no effect. */
export class MoveChange extends TreeChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly place: TreePosition,
  ) {
    super(opId);
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(editor: TreeEditor): void {
    const { node, place } = this;
    restoreSplit(node, editor);
    if (node.mergedInto) return;
    const runs = editor.wholeNodesOf(node, this).flatMap((whole) => {
      const last = editor.consecutivePartsOf(whole, this).at(-1);
      const run = [whole];
      while (run.at(-1) !== last) run.push(run.at(-1)!.next!);
      return [...run, ...partsOf(run)];
    });
    // Parts of a text that the author saw as a whole may be separate now, even with other nodes in between. All are
    // moved, in the order of their characters.
    const texts = editor.textsWithin(node, this);
    const isPart = (piece: ReplicaNode) => texts.includes(piece) || (piece.mergedInto && piece.joinedBy);
    const parts = node.isText ? editor.partsOf(node, this).filter(isPart) : [];
    const moved = [...new Set([...runs, ...parts])];
    const [parent, previous] = editor.findPosition(place, this);
    if (previous && moved.includes(previous)) return;
    for (let above: ReplicaNode | undefined = parent; above; above = above.parent) if (moved.includes(above)) return;
    if (node.isLeftOver) editor.journal.write(node, "isLeftOver", false);
    for (const piece of moved) editor.unlink(piece);
    editor.put(moved, place, this, [parent, previous]);
  }
}

/**
 * Returns the nodes after `run` that are part of it, and have to be moved along. Some replicas have already forgotten
 * them, or the deleted nodes before them.
 */
function partsOf(run: readonly ReplicaNode[]): ReplicaNode[] {
  const parts: ReplicaNode[] = [];
  for (let { next } = run.at(-1)!; next && !next.isKept; { next } = next)
    if (run.includes(holderOf(next))) parts.push(next);
  return parts;
}
