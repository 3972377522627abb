import { nestedDifference } from "@zorvy/utils";
import type { CounterKey } from "../controls/ControlledValue.ts";
import { type Origin, originsOf, restoreCut } from "./CutChange.ts";
import { wasThere } from "./joinedNodes.ts";
import { canJoin, deletedBetween } from "./nodesAround.ts";
import { essenceOf } from "./properties.ts";
import { RemovalChange } from "./RemovalChange.ts";
import { holderOf, type NodeEnd, type ReplicaNode } from "./ReplicaNode.ts";
import { SplitChange } from "./SplitChange.ts";
import { Effect } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";
import { UpdateChange } from "./UpdateChange.ts";

/**
 * Gives a node the content of the next one. It holds for as long as nothing that others did stands between the two.
 * Texts are joined since they look the same, so they stay apart where only one of them has changed its looks.
 */
export class JoinChange extends RemovalChange {
  /** In what the texts differed for the author. */
  readonly #difference: unknown;
  readonly origins: readonly Origin[];
  /** Changes of looks that its author may not have seen. There are hardly any, while a text may have hundreds. */
  readonly #rivals = new Set<UpdateChange>();
  #hasRivals = false;
  /** What had cut its author's first node off, the next one from that, and from the next one what follows. */
  readonly #cuts: readonly (SplitChange | undefined)[] = [];
  #hasFound = false;

  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly next: ReplicaNode,
    /** Both, if they are texts, and those that were joined with them. */
    texts: readonly ReplicaNode[],
  ) {
    super(opId);
    if (texts.length) this.#difference = differenceOf(node, next);
    this.origins = originsOf(texts);
    for (const text of new Set(this.origins.map(([origin]) => origin))) (text.joins ??= []).push(this);
    if (next.isText) return;
    this.#cuts = [node, next, next.rest?.mergedInto ? undefined : next.rest].map(splitOf);
    this.#cuts[1]?.joins.push(this);
  }

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    // What is joined with only one of its halves depends on that.
    const cut = this.#cuts[1];
    if (cut?.effect === Effect.Undone) cut.log?.repeat(cut);
  }

  override get wanted(): Effect {
    const wanted = super.wanted;
    return wanted === Effect.Done && this.#isParted() ? Effect.None : wanted;
  }

  /** Notes a change of looks that was made while this wasn't in effect. */
  meet(update: UpdateChange): void {
    this.#rivals.add(update);
  }

  #isParted(): boolean {
    if (!this.#hasRivals) {
      this.#hasRivals = true;
      for (const change of this.origins.length ? (this.unknown?.keys() ?? []) : []) {
        if (change instanceof UpdateChange && change.partsFrom(this)) change.meet(this);
      }
    }
    for (const update of this.#rivals) {
      if (!update.exists) continue;
      if (update.partsFrom(this)) return true;
      this.#rivals.delete(update);
    }
    return false;
  }

  /** Whether it has found the two beside each other. Something may have come between them since. */
  get hasJoined(): boolean {
    return this.effect === Effect.Done && this.#hasFound;
  }

  /**
   * Who has seen the two apart, or parted again, doesn't know that they belong together, should nothing stand between
   * them later.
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
    // What its author saw behind a cut isn't a part of a node that may have been deleted.
    if (!next.isText && holderOf(next) !== holderOf(this.node)) restoreCut(next, editor);
    if (this.#cuts[2]?.isStartGone) return;
    const node = this.#wholes(editor)
      .flatMap((whole) => editor.chainOf(whole, this))
      .filter((piece) => piece.isKept)
      .at(-1);
    if (
      !this.#isThere(next) ||
      !node ||
      this.#keptAfter(node) !== next ||
      this.#isBegunAnew(next) ||
      this.#isBegunBehind(node)
    )
      return;
    if (next.isText && nestedDifference(this.#difference, differenceOf(node, next)) !== undefined) return;
    if (this.#isOverWords(node, next)) return;
    const lostEnd = next.isText ? undefined : editor.properties.endOf(node);
    // What others write into a deleted text or paragraph between the two has to stay there.
    for (const deleted of deletedBetween(node, next)) {
      // No more of it shows than before.
      for (let child = deleted.first; child; child = child.next) {
        if (child.isText || child.meta.isMark) editor.journal.write(child, "isUndone", true);
      }
      this.#join(deleted, node, lostEnd, editor);
    }
    this.#join(next, node, lostEnd, editor);
    if (lostEnd) editor.properties.giveEnd(node, editor.properties.endOf(next));
    this.#hasFound = true;
  }

  /**
   * What its author saw as the first one. Where that was only begun behind another one, and is gone, nobody has joined
   * the other one.
   */
  #wholes(editor: TreeEditor): ReplicaNode[] {
    const { node } = this;
    if (node.isText) return [node];
    return node.mergedInto && this.#cuts[0]?.isEndGone
      ? editor.wholesOf(node, this).slice(1)
      : editor.wholesOf(editor.holderOfStart(node), this);
  }

  /**
   * Whether the next one is there, or was for the author: what is written where others delete it meanwhile belongs to
   * the first one.
   */
  #isThere(next: ReplicaNode): boolean {
    return next.isKept || (next.isTree && next.isPlaced && wasThere(next, this));
  }

  /** What stands behind a node. */
  #keptAfter({ next }: ReplicaNode): ReplicaNode | undefined {
    let node = next;
    while (node && node !== this.next && !node.isKept) node = node.next;
    return node;
  }

  /** Whether others have written into a table between the two that was deleted. It would show behind both. */
  #isOverWords(node: ReplicaNode, next: ReplicaNode): boolean {
    for (let { next: deleted } = node; deleted && deleted !== next; deleted = deleted.next) {
      if (!deleted.isTree || !deleted.isPlaced || deleted.isKept || canJoin(deleted, next)) continue;
      if (this.log!.isWrittenInto(deleted, this)) return true;
    }
    return false;
  }

  /** Whether somebody has begun a node in front of all that the author saw in this one. */
  #isBegunAnew({ rest: first }: ReplicaNode): boolean {
    for (let rest = first; rest; { rest } = rest) {
      // What the author saw cut off is another node, and so is what others have cut off from that.
      if (!(rest.cutBy instanceof SplitChange) || this.knows(rest.cutBy)) return false;
      if (!rest.mergedInto && rest.cutBy.isBeforeAll(this)) return true;
    }
    return false;
  }

  /** Whether somebody has begun a node behind all that the author saw in the first one. */
  #isBegunBehind({ cutBy }: ReplicaNode): boolean {
    if (!(cutBy instanceof SplitChange) || this.knows(cutBy)) return false;
    return cutBy.isBehindAll(this) || this.#isBegunBehind(cutBy.whole);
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
    // Once the change is permanent, it can't tell any more what its author knew.
    editor.journal.write(next, "isJoinedOver", !wasThere(next, this));
    editor.journal.write(next, "lostEnd", lostEnd);
  }
}

function differenceOf({ own: { values: first } }: ReplicaNode, { own: { values: second } }: ReplicaNode): unknown {
  const [before, after] = [essenceOf(first), essenceOf(second)];
  return [nestedDifference(before, after), nestedDifference(after, before)];
}

/**
 * What has cut a node off. If that is undone by now, something else keeps the halves apart, and not every copy still
 * has the cut.
 */
function splitOf(node: ReplicaNode | undefined): SplitChange | undefined {
  return node?.cutBy instanceof SplitChange && node.cutBy.effect !== Effect.Undone ? node.cutBy : undefined;
}
