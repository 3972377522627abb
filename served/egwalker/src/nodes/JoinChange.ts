import { nestedDifference } from "@zorvy/utils";
import type { CounterKey } from "../controls/ControlledValue.ts";
import { existedFor } from "./joinedNodes.ts";
import { canJoin, deletedBetween } from "./nodesAround.ts";
import { normalizeProperties } from "./properties.ts";
import { RemovalChange } from "./RemovalChange.ts";
import { holderOf, type NodeEnd, type ReplicaNode } from "./ReplicaNode.ts";
import { restoreSplit, type TextOrigin, textOriginsOf } from "./SplitChange.ts";
import { SplitParentChange } from "./SplitParentChange.ts";
import { Effect } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";
import { UpdateChange } from "./UpdateChange.ts";

/**
 * Moves the content of the next node into this one, as long as there is no concurrent content between them. Texts are
 * joined because of their equal formatting, so they stay separate if only one was formatted since.
 */
export class JoinChange extends RemovalChange {
  /** The differences between the properties of the texts, as the author saw them. */
  readonly #difference: unknown;
  readonly origins: readonly TextOrigin[];
  /**
   * Formatting changes that the author may not have seen. There are very few, while a text may have hundreds of
   * changes.
   */
  readonly #rivals = new Set<UpdateChange>();
  #hasRivals = false;
  /** The splits before the first node, between the two, and after the next one. */
  readonly #cuts: readonly (SplitParentChange | undefined)[] = [];
  #hasFound = false;

  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly next: ReplicaNode,
    /** Both nodes and those joined with them, if they are texts. */
    texts: readonly ReplicaNode[],
  ) {
    super(opId);
    if (texts.length) this.#difference = differenceOf(node, next);
    this.origins = textOriginsOf(texts);
    for (const text of new Set(this.origins.map(([origin]) => origin))) (text.joins ??= []).push(this);
    if (next.isText) return;
    this.#cuts = [node, next, next.rest?.mergedInto ? undefined : next.rest].map(splitOf);
    this.#cuts[1]?.joins.push(this);
  }

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    // Joins with only one of the halves depend on whether this join is in effect.
    const cut = this.#cuts[1];
    if (cut?.effect === Effect.Undone) cut.log?.repeat(cut);
  }

  override get wanted(): Effect {
    const wanted = super.wanted;
    return wanted === Effect.Done && this.#isParted() ? Effect.None : wanted;
  }

  /** Registers a formatting change that was made while this join wasn't in effect. */
  meet(update: UpdateChange): void {
    this.#rivals.add(update);
  }

  #isParted(): boolean {
    if (!this.#hasRivals) {
      this.#hasRivals = true;
      for (const change of this.origins.length ? (this.unknown?.keys() ?? []) : []) {
        if (change instanceof UpdateChange && change.conflictsWith(this)) change.meet(this);
      }
    }
    for (const update of this.#rivals) {
      if (!update.exists) continue;
      if (update.conflictsWith(this)) return true;
      this.#rivals.delete(update);
    }
    return false;
  }

  /**
   * Whether the join has found the two nodes next to each other. Something may have been put between them since.
   */
  get hasJoined(): boolean {
    return this.effect === Effect.Done && this.#hasFound;
  }

  /**
   * Invisible while the nodes are separate: an author who sees them like that doesn't know the join, which may take
   * effect later.
   */
  override get isSeen(): boolean {
    return this.hasJoined && this.next.mergedInto !== undefined;
  }

  override get nodes(): ReplicaNode[] {
    return [this.next];
  }

  override perform(editor: TreeEditor): void {
    const { next } = this;
    this.#hasFound = false;
    // Content that the author saw after a split isn't part of a node that may have been deleted.
    if (!next.isText && holderOf(next) !== holderOf(this.node)) restoreSplit(next, editor);
    if (this.#cuts[2]?.isStartGone) return;
    const node = this.#wholes(editor)
      .flatMap((whole) => editor.consecutivePartsOf(whole, this))
      .filter((piece) => piece.isKept)
      .at(-1);
    if (
      !this.#isThere(next) ||
      !node ||
      this.#keptAfter(node) !== next ||
      this.#hasNewNodeBefore(next) ||
      this.#hasNewNodeAfter(node)
    )
      return;
    if (next.isText && nestedDifference(this.#difference, differenceOf(node, next)) !== undefined) return;
    if (this.#isAcrossNewText(node, next)) return;
    const lostEnd = next.isText ? undefined : editor.properties.endOf(node);
    // Concurrent text in a deleted text or paragraph between the two nodes has to keep its position.
    for (const deleted of deletedBetween(node, next)) {
      // Keeps deleted content hidden.
      for (let child = deleted.first; child; child = child.next) {
        if (child.isText || child.meta.isMark) editor.journal.write(child, "isUndone", true);
      }
      this.#join(deleted, node, lostEnd, editor);
    }
    this.#join(next, node, lostEnd, editor);
    if (lostEnd) editor.properties.setEnd(node, editor.properties.endOf(next));
    this.#hasFound = true;
  }

  /**
   * The parts of the first node as the author saw it. Empty if the node was created by a split at the end of another
   * one and no longer exists.
   */
  #wholes(editor: TreeEditor): ReplicaNode[] {
    const { node } = this;
    if (node.isText) return [node];
    return node.mergedInto && this.#cuts[0]?.isEndGone
      ? editor.wholeNodesOf(node, this).slice(1)
      : editor.wholeNodesOf(editor.holderOfStart(node), this);
  }

  /**
   * Whether the next node exists, or existed for the author: concurrent text in a deleted node belongs to the first
   * one.
   */
  #isThere(next: ReplicaNode): boolean {
    return next.isKept || (next.isTree && next.isPlaced && existedFor(next, this));
  }

  /** The next node that isn't deleted. */
  #keptAfter({ next }: ReplicaNode): ReplicaNode | undefined {
    let node = next;
    while (node && node !== this.next && !node.isKept) node = node.next;
    return node;
  }

  /**
   * Whether other users have written into a deleted table between the two nodes. The table would be shown after both.
   */
  #isAcrossNewText(node: ReplicaNode, next: ReplicaNode): boolean {
    for (let { next: deleted } = node; deleted && deleted !== next; deleted = deleted.next) {
      if (!deleted.isTree || !deleted.isPlaced || deleted.isKept || canJoin(deleted, next)) continue;
      if (this.log!.isWrittenInto(deleted, this)) return true;
    }
    return false;
  }

  /** Whether another user has created a node before all content that the author saw in the next one. */
  #hasNewNodeBefore({ rest: first }: ReplicaNode): boolean {
    for (let rest = first; rest; { rest } = rest) {
      // A node whose split the author saw is a separate node, and so are the nodes split off from it.
      if (!(rest.cutBy instanceof SplitParentChange) || this.knows(rest.cutBy)) return false;
      if (!rest.mergedInto && rest.cutBy.isBeforeAll(this)) return true;
    }
    return false;
  }

  /** Whether another user has created a node after all content that the author saw in the first one. */
  #hasNewNodeAfter({ cutBy }: ReplicaNode): boolean {
    if (!(cutBy instanceof SplitParentChange) || this.knows(cutBy)) return false;
    return cutBy.isBehindAll(this) || this.#hasNewNodeAfter(cutBy.whole);
  }

  #join(next: ReplicaNode, node: ReplicaNode, lostEnd: NodeEnd | undefined, editor: TreeEditor): void {
    if (next.isText) editor.joinTexts(node, next);
    else {
      const content: ReplicaNode[] = [];
      for (let child = next.first; child; child = child.next) content.push(child);
      editor.journal.write(next, "joinedContent", content);
      editor.moveRest(next.first, node);
    }
    editor.journal.write(next, "mergedInto", node);
    editor.journal.write(next, "joinedBy", this);
    // Must be stored now, because a permanent change no longer knows what its author saw.
    editor.journal.write(next, "isJoinedOver", !existedFor(next, this));
    editor.journal.write(next, "lostEnd", lostEnd);
  }
}

function differenceOf({ own: { values: first } }: ReplicaNode, { own: { values: second } }: ReplicaNode): unknown {
  const [before, after] = [normalizeProperties(first), normalizeProperties(second)];
  return [nestedDifference(before, after), nestedDifference(after, before)];
}

/**
 * The split that created a node. `undefined` if it is undone: then something else separates the halves, and some
 * replicas have already forgotten the split.
 */
function splitOf(node: ReplicaNode | undefined): SplitParentChange | undefined {
  return node?.cutBy instanceof SplitParentChange && node.cutBy.effect !== Effect.Undone ? node.cutBy : undefined;
}
