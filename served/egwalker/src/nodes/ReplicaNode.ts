import type { NodeMeta } from "../registry/NodeRegistry.ts";
import type { CutChange } from "./CutChange.ts";
import type { JoinChange } from "./JoinChange.ts";
import type { PropertyHolder } from "./PropertyHolder.ts";
import type { TextStart } from "./TextStart.ts";
import type { TreeChange } from "./TreeChange.ts";

/** Knows what is in a node. */
export interface ContentSource {
  knowContent(node: ReplicaNode): void;
  hasLetters(node: ReplicaNode): boolean;
}

/** The end of a node, with what is said of it. It can become that of another node. */
export interface NodeEnd {
  readonly name: string | undefined;
  readonly marks: EndMarks;
}

/** What the tail of a node says of the end itself. */
export type EndMarks = Readonly<Record<string, unknown>>;

/**
 * A node of a replica. Tree changes write its fields through a journal, which can put them back; what is loaded from
 * the stored document writes them directly.
 */
export class ReplicaNode {
  parent: ReplicaNode | undefined;
  previous: ReplicaNode | undefined;
  next: ReplicaNode | undefined;
  /**
   * The ends of the list of children, which also holds those that don't exist: later ones may have been put beside
   * them.
   */
  first: ReplicaNode | undefined;
  last: ReplicaNode | undefined;
  isRoot = false;
  /** The changes that have deleted it. It still shows with what others have written there meanwhile. */
  deletedBy: readonly TreeChange[] = [];
  /**
   * The changes that join a text with another one. They have no effect where others change the looks of only one of
   * them.
   */
  joins: JoinChange[] | undefined;
  /** The event that made it has been undone. It still shows with what others have written there. */
  isUndone = false;
  /** It was deleted, and has stayed for what others have written there. It may come back elsewhere. */
  isLeftOver = false;
  /** It shows all the same, as others need it. */
  isLent = false;
  /** It was made at the same time as another node with its id, and that one has the id. */
  isNameless = false;
  /** Somebody has written into its text since it was made. */
  isWritten = false;
  /** The node that has its content, because the two were joined, or because the split between them was undone. */
  mergedInto: ReplicaNode | undefined;
  /** The change that has joined it with the one before. */
  joinedBy: JoinChange | undefined;
  /** Where its text begins in that of the node with which it was joined. */
  joinedAt: TextStart | undefined;
  /** Whether it was gone for the author of that change, who has joined what stands around it. */
  isJoinedOver = false;
  /** The children that it had when it was joined with the one before. */
  joinedContent: readonly ReplicaNode[] | undefined;
  /** What was put at its start last, while it was a part of the node from which it had been cut off. */
  beginsWith: ReplicaNode | undefined;
  /** The change that has put it where it is, unless that was in front of what a joined node had. */
  placedBy: TreeChange | undefined;
  /** The change that has put it into the document, if it wasn't there from the start. */
  insertedBy: TreeChange | undefined;
  /** The change that cut it off from another node. */
  cutBy: CutChange | undefined;
  /** The same cut, as others have made it at the same time. */
  alsoCutBy: readonly CutChange[] = [];
  /** The piece that was cut off from its end. */
  rest: ReplicaNode | undefined;
  /**
   * Names the end that it has now: a join gives it that of the next node, and a cut a new one. Nothing where it has no
   * children.
   */
  end: string | undefined;
  /** The end of the node before, which that lost when the two were joined. */
  lostEnd: NodeEnd | undefined;
  /** Where its text is, piece by piece. Nothing until it is needed, and for all but text nodes. */
  texts: readonly TextStart[] | undefined;
  /** An older node with the same id, which was deleted, or which another event has made at the same time. */
  namesake: ReplicaNode | undefined;
  /** Whether the children are here. Those of a stored document come when they are needed. */
  hasChildren = false;
  /** A child that was there when somebody last asked. */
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

  /** Whether it can have children. */
  get isTree(): boolean {
    return !this.meta.isText && !this.meta.isLeaf;
  }

  /** Whether it is in its place, and nobody has taken it out of the document. That doesn't depend on any text. */
  get isKept(): boolean {
    return this.isWanted && this.isPlaced;
  }

  /** Whether it is kept, or was until it was joined with another one. */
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
   * The child that is left where several users have deleted all together, though each of them has left something: a
   * section always has a paragraph, and a table a row. It is the one that was deleted last, and none that was undone
   * besides if there is another. Nothing where one is left that nobody has deleted.
   */
  get lastChild(): ReplicaNode | undefined {
    if (this.#shown?.parent === this && this.#shown.isLeft) return undefined;
    let last: ReplicaNode | undefined;
    for (let child = this.first; child; child = child.next) {
      if (!child.meta.isNeeded || !child.isPlaced) continue;
      if (child.isLeft) {
        this.#shown = child;
        return undefined;
      }
      if (child.deletedBy.length && (!last || child.#staysBefore(last))) last = child;
    }
    return last;
  }

  get isLeft(): boolean {
    return this.isKept || (this.isPlaced && this.hasContent);
  }

  /** Whether it is left rather than another one, where both were deleted. */
  #staysBefore(other: ReplicaNode): boolean {
    if (this.isUndone !== other.isUndone) return other.isUndone;
    return this.#lastDeletion.compareTo(other.#lastDeletion) > 0;
  }

  get #lastDeletion(): TreeChange {
    return this.deletedBy.reduce((last, change) => (last.compareTo(change) < 0 ? change : last));
  }

  /** Whether there are letters in it, or something else that a reader sees, such as a picture. */
  get hasContent(): boolean {
    if (this.isText) return this.source.hasLetters(this);
    if (!this.isTree) return this.isKept && !this.meta.isMark;
    this.source.knowContent(this);
    for (let child = this.first; child; child = child.next) if (child.isPlaced && child.hasContent) return true;
    return false;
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

/** Several users may have made the same node at once. Returns the one that is left of them. */
export function staying(node: ReplicaNode): ReplicaNode {
  while (node.mergedInto?.id === node.id) node = node.mergedInto;
  return node;
}

/** Returns the node that has a place, of all that have the same id as the latest one. It may have been deleted. */
export function placedNamesakeOf(latest: ReplicaNode): ReplicaNode | undefined {
  for (let node: ReplicaNode | undefined = latest; node; node = node.namesake) if (isPlacedDeep(node)) return node;
  return undefined;
}

/** Whether it has a place in the document, as has all that it is in. Both may have been deleted. */
export function isPlacedDeep(inner: ReplicaNode): boolean {
  let node: ReplicaNode | undefined = inner;
  while (node?.isPlaced && !node.isRoot) node = node.parent;
  return node?.isPlaced === true;
}

/** Whether a node is shown, and would be with others beside it, as would all that it is in. */
export function isLeftDeep(inner: ReplicaNode): boolean {
  let node: ReplicaNode | undefined = inner;
  while (node?.isLeft && !node.isRoot) node = node.parent;
  return node?.isLeft === true;
}

/** Returns the node that is shown, of all that have the same id as the latest one. */
export function shownNamesakeOf(latest: ReplicaNode): ReplicaNode | undefined {
  for (let node: ReplicaNode | undefined = latest; node; node = node.namesake) if (node.deepExists) return node;
  return undefined;
}
