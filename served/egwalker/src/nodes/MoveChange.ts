import { restoreCut } from "./CutChange.ts";
import { holderOf, type ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor, TreePlace } from "./TreeEditor.ts";

/** Moves a node. Of moves that would put two nodes into each other, the later one does nothing. */
export class MoveChange extends TreeChange {
  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly place: TreePlace,
  ) {
    super(opId);
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  override perform(editor: TreeEditor): void {
    const { node, place } = this;
    restoreCut(node, editor);
    if (node.mergedInto) return;
    const runs = editor.wholesOf(node, this).flatMap((whole) => {
      const last = editor.chainOf(whole, this).at(-1);
      const run = [whole];
      while (run.at(-1) !== last) run.push(run.at(-1)!.next!);
      return [...run, ...partsOf(run)];
    });
    // What was one for its author may be apart, and a piece of the first one behind the others: all go along in the
    // order of their letters.
    const texts = editor.textsWithin(node, this);
    const isPart = (piece: ReplicaNode) => texts.includes(piece) || (piece.mergedInto && piece.joinedBy);
    const parts = node.isText ? editor.piecesOf(node, this).filter(isPart) : [];
    const moved = [...new Set([...runs, ...parts])];
    const [parent, previous] = editor.findPlace(place, this);
    if (previous && moved.includes(previous)) return;
    for (let above: ReplicaNode | undefined = parent; above; above = above.parent) if (moved.includes(above)) return;
    if (node.isLeftOver) editor.journal.write(node, "isLeftOver", false);
    for (const piece of moved) editor.unlink(piece);
    editor.put(moved, place, this, [parent, previous]);
  }
}

/**
 * What is a part of nodes beside each other goes along. Not every copy still has that, nor the deleted ones that may
 * stand in front of it.
 */
function partsOf(run: readonly ReplicaNode[]): ReplicaNode[] {
  const parts: ReplicaNode[] = [];
  for (let { next } = run.at(-1)!; next && !next.isKept; { next } = next)
    if (run.includes(holderOf(next))) parts.push(next);
  return parts;
}
