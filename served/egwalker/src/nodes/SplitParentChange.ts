import { isSplitFrom, isUnknownTo, lastJoinedNode } from "./joinedNodes.ts";
import { type EndProperties, holderOf, type ReplicaNode } from "./ReplicaNode.ts";
import { restoreSplit, SplitChange, type SplitProperties } from "./SplitChange.ts";
import { Effect, type TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/** Splits a node between two children. */
export class SplitParentChange extends SplitChange {
  /** The changes that join the two halves again. */
  readonly joins: TreeChange[] = [];

  constructor(
    opId: string,
    node: ReplicaNode,
    properties: SplitProperties,
    parent: ReplicaNode,
    /** The children before and after the split, if there are any. */
    private readonly previous: ReplicaNode | undefined,
    /** The node directly before the split, which may have been joined with `previous`. */
    private readonly before: ReplicaNode | undefined,
    readonly next: ReplicaNode | undefined,
    /** The properties of the end as the author saw them. The second half gets them. */
    private readonly endMarks: EndProperties,
    /** Whether the author saw no content after the split. */
    private readonly isAtEnd: boolean,
  ) {
    super(opId, node, properties, parent);
  }

  /**
   * Whether all content that the node had for the author of a concurrent change is after the split. Then the split has
   * created a node before the existing one, although the second half got the new id.
   */
  isBeforeAll(change: TreeChange): boolean {
    return !this.previous && this.next !== undefined && !change.knows(this) && !isUnknownTo(change, this.next);
  }

  /**
   * Whether the split has created a node after all content of the first one, concurrently with a join with the next
   * node. The new node is then between the two.
   */
  isBehindAll(join: TreeChange): boolean {
    return this.isAtEnd && !join.knows(this);
  }

  /** Whether the split created an empty node at the end, which no longer exists. */
  get isEndGone(): boolean {
    return this.isAtEnd && this.#isGone;
  }

  /** Whether the split created an empty node at the start, which no longer exists. */
  get isStartGone(): boolean {
    return !this.previous && !this.isAtEnd && this.#isGone;
  }

  get #isGone(): boolean {
    return this.effect === Effect.Undone && !this.joins.some(({ exists }) => exists);
  }

  override perform(editor: TreeEditor): void {
    const { whole, next } = this;
    const { joinedBy, mergedInto } = whole;
    // The new node separates two nodes that another user has joined.
    const isParting = joinedBy && !this.knows(joinedBy) && this.isBeforeAll(joinedBy);
    const joined = holderOf(whole);
    if (mergedInto && isParting && next!.parent === joined) editor.separateNode(whole, this);
    if (this.isAtEnd) editor.separateAfter(whole, this, whole, (join) => this.isBehindAll(join));
    const holder = this.findHolder(editor);
    super.perform(editor);
    // Nodes that other users have joined with the first half, after the split, become part of the second half.
    if (!this.node.mergedInto) editor.passJoinedNodes(this.node, holder);
    // Concurrent changes to the properties of the end don't apply to the new one.
    if (this.node.mergedInto) return;
    editor.properties.setEnd(holder, { name: holder.end, marks: this.endMarks });
    if (this.#hasEmptied(holder)) editor.journal.write(holder, "mergedInto", this.node);
  }

  /**
   * Whether the first half has no children left but needs some, because another user has also started a section there.
   */
  #hasEmptied({ first }: ReplicaNode): boolean {
    if (!this.previous || !this.next?.meta.isNeeded) return false;
    for (let child = first; child; child = child.next) if (child.isPlaced) return false;
    return true;
  }

  override findHolder(editor: TreeEditor): ReplicaNode {
    return this.#findCut(editor)[0];
  }

  protected override lastBefore(holder: ReplicaNode): ReplicaNode {
    return lastJoinedNode(holder, this, this.next);
  }

  override takeContent(editor: TreeEditor, node = this.node): void {
    const [holder, first] = this.#findCut(editor);
    editor.journal.write(node, "end", holder.end);
    editor.journal.write(holder, "end", node.head!.id);
    if (first && first === this.next) this.#partFromPrevious(first, editor);
    editor.moveRest(first, node);
  }

  /** Another user may have joined the child with the previous one, or undone the split between them. */
  #partFromPrevious(first: ReplicaNode, editor: TreeEditor): void {
    if (first.isText) editor.separateTexts(first, this);
    else if (!first.joinedBy) restoreSplit(first, editor);
    else if (!this.knows(first.joinedBy)) editor.separateNode(first, this);
  }

  /** The node to split, and the first child of the second half. Other users may have moved the children since. */
  #findCut(editor: TreeEditor): [holder: ReplicaNode, first: ReplicaNode | undefined] {
    const { whole, previous, next } = this;
    const holder = editor.holderOfStart(whole);
    const pieces = editor.partsOf(holder, this).filter((piece) => piece !== this.node);
    const has = ({ parent }: ReplicaNode) =>
      parent !== undefined &&
      (pieces.includes(parent) ||
        editor.partsOf(whole, this).includes(parent) ||
        isSplitFrom(parent, holder, whole.joinedBy));
    // A node that is created where two nodes were joined goes between them once they are separated.
    const parent = next?.parent;
    const at = parent && parent !== (this.before && holderOf(this.before).parent) ? pieces.indexOf(parent) : -1;
    if (at > 0 && this.joined?.get(whole)?.includes(parent!)) {
      const before = pieces.slice(0, at).findLast(({ isPlaced }) => isPlaced);
      if (before) return [before, undefined];
    }
    if (next && has(next)) return [next.parent!, next];
    if (next && previous && has(previous)) {
      return [previous.parent!, editor.lastPartOf(previous, this).next];
    }
    return [pieces.at(-1)!, undefined];
  }
}
