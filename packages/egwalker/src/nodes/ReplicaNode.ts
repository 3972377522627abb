import type { NodeMeta } from "../registry/NodeRegistry.ts";
import type { PropertyHolder } from "./PropertyHolder.ts";
import type { TextStart } from "./TextStart.ts";
import type { TreeChange } from "./TreeChange.ts";

/**
 * A node of a replica. Tree changes write its fields through a journal, which can put them back; what is loaded from the stored
 * document writes them directly.
 */
export class ReplicaNode {
  parent: ReplicaNode | undefined;
  previous: ReplicaNode | undefined;
  next: ReplicaNode | undefined;
  /** The ends of the list of children, which also holds those that don't exist: later ones may have been put beside them. */
  first: ReplicaNode | undefined;
  last: ReplicaNode | undefined;
  isRoot = false;
  isDeleted = false;
  /** The event that made it has been undone. */
  isUndone = false;
  /** The node that has its content, because the two were joined, or because the split between them was undone. */
  mergedInto: ReplicaNode | undefined;
  /** The change that cut it off from another node. */
  cutBy: TreeChange | undefined;
  /** The piece that was cut off from its end. */
  rest: ReplicaNode | undefined;
  /** Where its text is, piece by piece. Nothing until it is needed, and for all but text nodes. */
  texts: readonly TextStart[] | undefined;
  /** An older node with the same id, which was deleted, or which another event has made at the same time. */
  namesake: ReplicaNode | undefined;
  /** Whether the children are here. Those of a stored document come when they are needed. */
  hasChildren = false;

  constructor(
    readonly id: string,
    readonly meta: NodeMeta,
    readonly own: PropertyHolder,
    readonly head: PropertyHolder | undefined,
    readonly tail: PropertyHolder | undefined,
  ) {}

  get isText(): boolean {
    return this.meta.isText === true;
  }

  /** Whether it can have children. */
  get isTree(): boolean {
    return !this.meta.isText && !this.meta.isLeaf;
  }

  get exists(): boolean {
    return !this.isDeleted && !this.isUndone && !this.mergedInto && (this.isRoot || this.parent !== undefined);
  }

  /** Whether it is shown: it exists, and so does all that it is in. */
  get deepExists(): boolean {
    let node: ReplicaNode = this;
    while (node.exists) {
      if (node.isRoot) return true;
      node = node.parent!;
    }
    return false;
  }

  get previousSibling(): ReplicaNode | undefined {
    let node = this.previous;
    while (node && !node.exists) node = node.previous;
    return node;
  }

  get nextSibling(): ReplicaNode | undefined {
    let node = this.next;
    while (node && !node.exists) node = node.next;
    return node;
  }

  /** The children that exist, in their order. */
  *children(): IterableIterator<ReplicaNode> {
    for (let child = this.first; child; child = child.next) if (child.exists) yield child;
  }
}

/** The node that has the content of another one now. */
export function holderOf(node: ReplicaNode): ReplicaNode {
  while (node.mergedInto) node = node.mergedInto;
  return node;
}

/** Returns the node that is shown, of all that have the same id as the latest one. */
export function shownNamesakeOf(latest: ReplicaNode): ReplicaNode | undefined {
  for (let node: ReplicaNode | undefined = latest; node; node = node.namesake) if (node.deepExists) return node;
  return undefined;
}
