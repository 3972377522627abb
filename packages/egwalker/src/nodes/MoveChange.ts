import type { CounterKey } from "../controls/ControlledValue.ts";
import { eventOf, pageOf } from "../events/eventIds.ts";
import { restoreCut } from "./CutChange.ts";
import type { DeleteChange } from "./DeleteChange.ts";
import { joinedBehind } from "./joinedNodes.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TreeChange } from "./TreeChange.ts";
import type { TreeEditor, TreePlace } from "./TreeEditor.ts";

/** Moves a node. Of moves that would put two nodes into each other, the later one does nothing. */
export class MoveChange extends TreeChange {
  /** What had cut the node out before. */
  readonly #cut: DeleteChange | undefined;

  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly place: TreePlace,
    /** Whether the node was cut out before, and is only back to go there. It parts nothing that others have joined meanwhile. */
    isPaste = false,
  ) {
    super(opId);
    if (!isPaste) return;
    (node.pastes ??= []).push(this);
    this.#cut = node.deletions?.findLast((cut) => pageOf(cut.opId) === pageOf(opId));
  }

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    if (this.node.pastes?.includes(this)) for (const join of this.node.joinedOver ?? []) join.log?.repeat(join);
  }

  override get nodes(): ReplicaNode[] {
    return [];
  }

  /** Whether a node stays where it is that others have joined with this one meanwhile, as it wasn't cut out. */
  leaves(next: ReplicaNode): boolean {
    const cut = this.#cut;
    return (
      cut !== undefined &&
      !cut.nodes.includes(next) &&
      !next.deletions?.some((other) => eventOf(other.opId) === eventOf(cut.opId))
    );
  }

  override perform(editor: TreeEditor): void {
    const { node, place } = this;
    restoreCut(node, editor);
    if (node.mergedInto) return;
    const wholes = editor.wholesOf(node, this).filter((whole) => whole === node || !this.leaves(whole));
    const moved = wholes.flatMap((whole) => {
      const last = editor.chainOf(whole, this).at(-1);
      const run = [whole];
      while (run.at(-1) !== last) run.push(run.at(-1)!.next!);
      // What was joined with it goes along, as not every copy still has that.
      return [...run, ...joinedBehind(run.at(-1)!, whole)];
    });
    const [parent, previous] = editor.findPlace(place, this);
    if (previous && moved.includes(previous)) return;
    for (let above: ReplicaNode | undefined = parent; above; above = above.parent) if (moved.includes(above)) return;
    if (node.isLeftOver) editor.journal.write(node, "isLeftOver", false);
    for (const piece of moved) editor.unlink(piece);
    editor.put(moved, place, this, [parent, previous]);
  }
}
