import type { NodeMeta } from "../registry/NodeRegistry.ts";
import type { JoinChange } from "./JoinChange.ts";
import type { PropertyHolder } from "./PropertyHolder.ts";
import type { SplitChange } from "./SplitChange.ts";
import type { TextStart } from "./TextStart.ts";
import type { TreeChange } from "./TreeChange.ts";

/** Loads the content of nodes on demand. */
export interface ContentSource {
  loadContent(node: ReplicaNode): void;
  hasLetters(node: ReplicaNode): boolean;
}

/** The end of a node and its properties. A join or split can pass it on to another node. */
export interface NodeEnd {
  readonly name: string | undefined;
  readonly marks: EndProperties;
}

/** The properties of a tail sentinel that describe the end of its node. */
export type EndProperties = Readonly<Record<string, unknown>>;

/**
 * A node of a replica. Changes to the tree write its fields through a journal, so that they can be reverted. Loading
 * from the stored document writes them directly.
 */
export class ReplicaNode {
  parent: ReplicaNode | undefined;
  previous: ReplicaNode | undefined;
  next: ReplicaNode | undefined;
  /**
   * The first and last child. The list includes deleted children, because later nodes may have been inserted next to
   * them.
   */
  first: ReplicaNode | undefined;
  last: ReplicaNode | undefined;
  isRoot = false;
  /**
   * The changes that have deleted the node. A deleted node is still shown if other users have concurrently written into
   * it.
   */
  deletedBy: readonly TreeChange[] = [];
  /** The joins of this text. A join has no effect if only one of its texts was concurrently formatted. */
  joins: JoinChange[] | undefined;
  /**
   * Whether the event that created the node was undone. The node is still shown if other users have written into it.
   */
  isUndone = false;
  /**
   * Whether the node was deleted but kept because other users had written into it. It may be restored elsewhere.
   */
  isLeftOver = false;
  /** Whether the node is shown although it is deleted, because other users need it. */
  isLent = false;
  /** Whether another node that was created concurrently has the id of this one. */
  isNameless = false;
  /** Whether a user has typed into the text since it was created. */
  isWritten = false;
  /**
   * The node that has the content of this one, because the two were joined or the split between them was undone.
   */
  mergedInto: ReplicaNode | undefined;
  /** The change that has joined the node with the previous one. */
  joinedBy: JoinChange | undefined;
  /** The start of its text in the node with which it was joined. */
  joinedAt: TextStart | undefined;
  /** Whether the node was already deleted for the author of `joinedBy`, who has joined the nodes around it. */
  isJoinedOver = false;
  /** The children that the node had when it was joined with the previous one. */
  joinedContent: readonly ReplicaNode[] | undefined;
  /**
   * The node that was last inserted at its start while it was part of the node from which it had been split off.
   */
  beginsWith: ReplicaNode | undefined;
  /**
   * The change that has put the node at its position. `undefined` if it was put before the content of a joined node.
   */
  placedBy: TreeChange | undefined;
  /** The change that inserted the node, or `undefined` if it comes from the stored document. */
  insertedBy: TreeChange | undefined;
  /** The change that has split it off from another node. */
  cutBy: SplitChange | undefined;
  /** The same split, made concurrently by other users. */
  alsoCutBy: readonly SplitChange[] = [];
  /** The node that was split off from its end. */
  rest: ReplicaNode | undefined;
  /**
   * The id of the end that the node has now: a join passes on that of the next node, and a split creates a new one.
   * `undefined` for nodes without children.
   */
  end: string | undefined;
  /** The end that the previous node lost when the two were joined. */
  lostEnd: NodeEnd | undefined;
  /** The pieces of the text. `undefined` until they are needed, and for all other nodes. */
  texts: readonly TextStart[] | undefined;
  /** An older node with the same id, which was deleted or created concurrently. */
  namesake: ReplicaNode | undefined;
  /** Whether the children are loaded. Those of a stored document are loaded on demand. */
  hasChildren = false;
  /** The child that `lastChild` last found visible. */
  #shown: ReplicaNode | undefined;

  constructor(
    readonly id: string,
    readonly meta: NodeMeta,
    readonly own: PropertyHolder,
    readonly head: PropertyHolder | undefined,
    readonly tail: PropertyHolder | undefined,
    private readonly source: ContentSource,
  ) {
    this.end = tail?.id;
  }

  get isText(): boolean {
    return this.meta.isText === true;
  }

  /** Whether the node can have children. */
  get isTree(): boolean {
    return !this.meta.isText && !this.meta.isLeaf;
  }

  /** Whether the node is in the tree and not deleted, regardless of any text in it. */
  get isKept(): boolean {
    return this.isWanted && this.isPlaced;
  }

  /** Whether the node isn't deleted, apart from having been joined with another node. */
  get isWanted(): boolean {
    return this.isLent || (!this.deletedBy.length && !this.isUndone);
  }

  get exists(): boolean {
    return this.isKept || (this.isPlaced && (this.hasContent || this.parent?.lastChild === this));
  }

  get isPlaced(): boolean {
    return !this.mergedInto && !this.isNameless && (this.isRoot || this.parent !== undefined);
  }

  /**
   * The child that stays if several users have together deleted all children, because a section needs a paragraph and a
   * table needs a row: the last deleted one, preferably without an undone creation. `undefined` if a child isn't
   * deleted.
   */
  get lastChild(): ReplicaNode | undefined {
    if (this.#shown?.parent === this && this.#shown.existsByItself) return undefined;
    let last: ReplicaNode | undefined;
    for (let child = this.first; child; child = child.next) {
      if (!child.meta.isNeeded || !child.isPlaced) continue;
      if (child.existsByItself) {
        this.#shown = child;
        return undefined;
      }
      if (child.deletedBy.length && (!last || child.#staysBefore(last))) last = child;
    }
    return last;
  }

  get existsByItself(): boolean {
    return this.isKept || (this.isPlaced && this.hasContent);
  }

  /** Whether this deleted node is a better choice for `lastChild` than another deleted node. */
  #staysBefore(other: ReplicaNode): boolean {
    if (this.isUndone !== other.isUndone) return other.isUndone;
    return this.#lastDeletion.compareTo(other.#lastDeletion) > 0;
  }

  get #lastDeletion(): TreeChange {
    return this.deletedBy.reduce((last, change) => (last.compareTo(change) < 0 ? change : last));
  }

  /** Whether the node contains text, or something else that is visible, such as a picture. */
  get hasContent(): boolean {
    if (this.isText) return this.source.hasLetters(this);
    if (!this.isTree) return this.isKept && !this.meta.isMark;
    this.source.loadContent(this);
    for (let child = this.first; child; child = child.next) if (child.isPlaced && child.hasContent) return true;
    return false;
  }

  /** Whether the node and all its ancestors exist, so that it is shown. */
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

  /** The existing children in document order. */
  *children(): IterableIterator<ReplicaNode> {
    for (let child = this.first; child; child = child.next) if (child.exists) yield child;
  }
}

/** The node that has the content of another one now. */
export function holderOf(node: ReplicaNode): ReplicaNode {
  while (node.mergedInto) node = node.mergedInto;
  return node;
}

/** Returns the remaining node of several that were created concurrently with the same id. */
export function remainingNodeOf(node: ReplicaNode): ReplicaNode {
  while (node.mergedInto?.id === node.id) node = node.mergedInto;
  return node;
}

/** Returns the node that is part of the tree among all nodes with the id of `latest`. It may be deleted. */
export function placedNamesakeOf(latest: ReplicaNode): ReplicaNode | undefined {
  for (let node: ReplicaNode | undefined = latest; node; node = node.namesake) if (isPlacedInTree(node)) return node;
  return undefined;
}

/** Whether a node and all its ancestors are part of the tree, deleted or not. */
export function isPlacedInTree(inner: ReplicaNode): boolean {
  let node: ReplicaNode | undefined = inner;
  while (node?.isPlaced && !node.isRoot) node = node.parent;
  return node?.isPlaced === true;
}

/** Whether a node and all its ancestors are shown, and would be even if their parents had other children. */
export function existsByItselfInTree(inner: ReplicaNode): boolean {
  let node: ReplicaNode | undefined = inner;
  while (node?.existsByItself && !node.isRoot) node = node.parent;
  return node?.existsByItself === true;
}

/** Returns the visible node among all nodes with the id of `latest`. */
export function shownNamesakeOf(latest: ReplicaNode): ReplicaNode | undefined {
  for (let node: ReplicaNode | undefined = latest; node; node = node.namesake) if (node.deepExists) return node;
  return undefined;
}
