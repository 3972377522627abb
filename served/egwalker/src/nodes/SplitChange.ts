import { CutChange, type CutProperties, restoreCut } from "./CutChange.ts";
import { isCutFrom, isUnknownTo, lastJoined } from "./joinedNodes.ts";
import { type EndMarks, holderOf, type ReplicaNode } from "./ReplicaNode.ts";
import { Effect, type TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/** Cuts a node between two children. */
export class SplitChange extends CutChange {
  /** What joins the two halves again. */
  readonly joins: TreeChange[] = [];

  constructor(
    opId: string,
    node: ReplicaNode,
    properties: CutProperties,
    parent: ReplicaNode,
    /** The children in front of the cut and behind it, if there are any. */
    private readonly previous: ReplicaNode | undefined,
    /** What stands right in front of it, which may have been joined with the previous one. */
    private readonly before: ReplicaNode | undefined,
    readonly next: ReplicaNode | undefined,
    /** What the author has seen said of the end itself, which becomes that of the second half. */
    private readonly endMarks: EndMarks,
    /** Whether its author saw nothing behind the cut. */
    private readonly isAtEnd: boolean,
  ) {
    super(opId, node, properties, parent);
  }

  /**
   * Whether all that the node had for the author of another change, who didn't know of the cut, stands behind it. Then
   * its author has begun a node in front of that one, though the new name went to the second half.
   */
  isBeforeAll(change: TreeChange): boolean {
    return !this.previous && this.next !== undefined && !change.knows(this) && !isUnknownTo(change, this.next);
  }

  /**
   * Whether its author has begun a node behind all that the first one had, unknown to the author of a join with the
   * next. It stands between the two.
   */
  isBehindAll(join: TreeChange): boolean {
    return this.isAtEnd && !join.knows(this);
  }

  /** Whether the node is gone that its author has begun behind another one. */
  get isEndGone(): boolean {
    return this.isAtEnd && this.#isGone;
  }

  /** The same for one in front of all that another one had. */
  get isStartGone(): boolean {
    return !this.previous && !this.isAtEnd && this.#isGone;
  }

  get #isGone(): boolean {
    return this.effect === Effect.Undone && !this.joins.some(({ exists }) => exists);
  }

  override perform(editor: TreeEditor): void {
    const { whole, next } = this;
    const { joinedBy, mergedInto } = whole;
    // The node that begins here parts it from the one before, with which another user has joined it.
    const isParting = joinedBy && !this.knows(joinedBy) && this.isBeforeAll(joinedBy);
    const joined = holderOf(whole);
    if (mergedInto && isParting && next!.parent === joined) editor.partNode(whole, this);
    if (this.isAtEnd) editor.partBehind(whole, this, whole, (join) => this.isBehindAll(join));
    const holder = this.findHolder(editor);
    super.perform(editor);
    // What others have joined with the first half behind the cut goes along.
    if (!this.node.mergedInto) editor.takeJoined(this.node, holder);
    // What others have said of the end meanwhile doesn't hold for the new one.
    if (this.node.mergedInto) return;
    editor.properties.giveEnd(holder, { name: holder.end, marks: this.endMarks });
    if (this.#hasEmptied(holder)) editor.journal.write(holder, "mergedInto", this.node);
  }

  /**
   * Whether nothing is left in front of the cut in a node that can't be without children, as others have begun a
   * section there, too.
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
    return lastJoined(holder, this, this.next);
  }

  override takeContent(editor: TreeEditor, node = this.node): void {
    const [holder, first] = this.#findCut(editor);
    editor.journal.write(node, "end", holder.end);
    editor.journal.write(holder, "end", node.head!.id);
    if (first && first === this.next) this.#partFromPrevious(first, editor);
    editor.moveRest(first, node);
  }

  /** Another user may have joined it with what stands in front of the cut, or undone what had cut it off there. */
  #partFromPrevious(first: ReplicaNode, editor: TreeEditor): void {
    if (first.isText) editor.partTexts(first, this);
    else if (!first.joinedBy) restoreCut(first, editor);
    else if (!this.knows(first.joinedBy)) editor.partNode(first, this);
  }

  /** The node to cut, and the first child of the second half. Others may have moved the children meanwhile. */
  #findCut(editor: TreeEditor): [holder: ReplicaNode, first: ReplicaNode | undefined] {
    const { whole, previous, next } = this;
    const holder = editor.holderOfStart(whole);
    const pieces = editor.piecesOf(holder, this).filter((piece) => piece !== this.node);
    const has = ({ parent }: ReplicaNode) =>
      parent !== undefined &&
      (pieces.includes(parent) ||
        editor.piecesOf(whole, this).includes(parent) ||
        isCutFrom(parent, holder, whole.joinedBy));
    // What somebody begins where two nodes were joined stands between them once they are apart.
    const parent = next?.parent;
    const at = parent && parent !== (this.before && holderOf(this.before).parent) ? pieces.indexOf(parent) : -1;
    if (at > 0 && this.joined?.get(whole)?.includes(parent!)) {
      const before = pieces.slice(0, at).findLast(({ isPlaced }) => isPlaced);
      if (before) return [before, undefined];
    }
    if (next && has(next)) return [next.parent!, next];
    if (next && previous && has(previous)) {
      return [previous.parent!, editor.lastOf(previous, this).next];
    }
    return [pieces.at(-1)!, undefined];
  }
}
