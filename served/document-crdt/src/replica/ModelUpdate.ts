import {
  createDeletion,
  createUnion,
  type NodeRef,
  propertiesOf,
  REMOVED,
  type TreeInstruction,
  TreeOp,
} from "@zorvy/document-editor/editing";
import { idGenerator } from "@zorvy/signals";
import { commonPrefixLength } from "@zorvy/utils";
import {
  CommentNode,
  type ModelTreeNode,
  modelNodeRegistry,
  type Snapshot,
  TextIdentity,
  type TextNode,
} from "@zorvy/zizove";
import { changesBetween } from "./changesBetween.ts";
import { commonLetters } from "./commonLetters.ts";

/** The document as it has to become. Nodes are named by their ids. */
export interface MergedDocument {
  /**
   * Whether the answers to a comment stand in the order of their events, and not in that in which the page has got
   * them.
   */
  readonly ordersAnswers: boolean;
  /** Whether the node is a part of it. */
  isShown(id: NodeRef): boolean;
  /** The sibling in front, or the head of the parent. */
  previousOf(id: NodeRef): NodeRef;
  parentOf(id: NodeRef): NodeRef | undefined;
  /** The node with which it was joined, and which has its content now. */
  holderOf(id: NodeRef): NodeRef | undefined;
  childrenOf(id: NodeRef): Iterable<NodeRef>;
  isText(id: NodeRef): boolean;
  textOf(id: NodeRef): string;
  /** What the node says itself, without its ends. */
  propertiesOf(id: NodeRef): Snapshot;
  /** The node with all in it but those nodes that the model has already. */
  snapshotOf(id: NodeRef): Snapshot;
  /** A value of the properties as the model holds it: with whole headers, footers and comments. */
  wholeOf(value: unknown): unknown;
}

/** Names at least what differs from the model. */
export interface MergedChanges {
  /** Nodes with another place, new ones and those that are gone. */
  readonly nodes: ReadonlySet<NodeRef>;
  readonly texts: ReadonlySet<NodeRef>;
  /** What nodes said themselves, and say now. */
  readonly properties: ReadonlyMap<NodeRef, readonly [before: Snapshot | undefined, after: Snapshot]>;
}

/**
 * Brings the model to where a merge has brought its replica, in few instructions. Nodes that stay are kept, with their
 * carets.
 */
export class ModelUpdate {
  readonly #gone = new Set<NodeRef>();
  readonly #new = new Set<NodeRef>();
  readonly #placed = new Set<NodeRef>();
  /** Texts that were cut or joined here. */
  readonly #cut = new Set<NodeRef>();
  /** New nodes that can't be cut off from others, as the model is now. */
  readonly #uncut = new Set<NodeRef>();

  constructor(
    private readonly merged: MergedDocument,
    private readonly changes: MergedChanges,
    private readonly handle: (instruction: TreeInstruction) => void,
  ) {}

  run(): void {
    const { nodes, texts, properties } = this.changes;
    const ids = [...nodes];
    const shown = ids.filter((id) => this.merged.isShown(id));
    for (const id of ids) if (!this.merged.isShown(id)) this.#gone.add(id);
    // Carets go from what is gone to what follows it, so that has to be there still. It may then be joined with what
    // stood in front.
    for (const id of this.#gone) if (this.#isAllGone(liveNode(id))) this.#remove(id);
    // The texts of two paragraphs stand beside each other once these are one, and before they are cut apart.
    const gone = [...this.#gone];
    for (const id of gone) if (!TextIdentity.is(liveNode(id))) this.#joinWithPrevious(id);
    for (const id of gone) this.#joinWithPrevious(id);
    for (const id of shown) if (this.merged.isText(id)) this.#cutFromPrevious(id);
    for (const id of shown) this.#cutFromPrevious(id);
    for (const id of shown) this.#place(id);
    for (const id of this.#gone) this.#remove(id);
    for (const id of new Set([...texts, ...this.#cut])) this.#write(id);
    for (const [id, [before, after]] of properties) if (!this.#new.has(id)) this.#update(id, before, after);
  }

  /** Whether nothing that was in a node shows elsewhere now. */
  #isAllGone(node: ModelTreeNode | undefined): boolean {
    if (!node || this.merged.isShown(node._id) || this.merged.holderOf(node._id)) return false;
    return node.isLeaf || Array.from(node.children).every((child) => child.isSentinel || this.#isAllGone(child));
  }

  /** Takes back a cut: what the node held shows in the one in front of it. */
  #joinWithPrevious(id: NodeRef): void {
    const node = liveNode(id);
    const previous = node?.prevSibling;
    if (!node || !previous || previous._typeName !== node._typeName || !this.merged.isShown(previous._id)) return;
    const isJoined =
      this.merged.holderOf(id) === previous._id ||
      (TextIdentity.is(node)
        ? node.length > 0 && this.merged.textOf(previous._id).startsWith((previous as TextNode).value + node.value)
        : !node.isLeaf && this.#areAllIn(previous._id, node.head!.nextSibling!));
    if (!isJoined) return;
    this.#noteGone(node.head?.nextSibling);
    this.handle(createUnion(previous));
    if (previous.isLeaf) this.#cut.add(previous._id);
  }

  /**
   * Cuts a new node off the one in front of it, where that one holds the same now. Of several cuts the first comes
   * first.
   */
  #cutFromPrevious(id: NodeRef): void {
    const waiting: (readonly [id: NodeRef, before: NodeRef | undefined])[] = [];
    for (let next: NodeRef | undefined = id; next !== undefined && !liveNode(next) && !this.#uncut.has(next); ) {
      const before = this.#beforeCut(next);
      waiting.push([next, before]);
      this.#uncut.add(next);
      next = before !== undefined && this.changes.nodes.has(before) ? before : undefined;
    }
    for (const [next, before] of waiting.reverse()) this.#cutOff(next, before);
  }

  #cutOff(id: NodeRef, before: NodeRef | undefined): void {
    const previous = before === undefined ? undefined : liveNode(before);
    if (!previous || previous.isSentinel) return;
    if (previous._typeName !== this.merged.propertiesOf(id)._typeName) return;
    if (TextIdentity.is(previous)) {
      const kept = this.merged.textOf(previous._id);
      const text = this.merged.textOf(id);
      const offset = cutBetween(previous.value, kept, text);
      if (!offset) return;
      this.handle([TreeOp.SplitText, previous._id, id, offset]);
      this.#cut.add(previous._id).add(id);
    } else {
      const first = previous.isLeaf ? undefined : this.#firstIn(id, previous);
      if (!first || !this.#areAllIn(id, first)) return;
      this.#noteGone(first);
      this.handle([TreeOp.Split, first._id, id]);
    }
    this.#uncut.clear();
    this.#new.add(id);
    for (const part of [id, ...endsOf(id)])
      this.#update(part, propertiesOf(liveNode(part)!), this.merged.propertiesOf(part));
  }

  /** The sibling in front. For the first text of a new paragraph, the last text of the one before. */
  #beforeCut(id: NodeRef): NodeRef | undefined {
    const previous = this.merged.previousOf(id);
    if (!idGenerator.isHead(previous) || !this.merged.isText(id)) return previous;
    const parent = idGenerator.parentOfHeadOrTail(previous);
    if (liveNode(parent) || !this.changes.nodes.has(parent)) return undefined;
    const above = this.merged.previousOf(parent);
    return idGenerator.isHead(above) ? undefined : [...this.merged.childrenOf(above)].at(-1);
  }

  #firstIn(id: NodeRef, parent: ModelTreeNode): ModelTreeNode | undefined {
    for (const child of this.merged.childrenOf(id)) {
      const node = liveNode(child);
      if (node) return node.parent === parent ? node : undefined;
    }
    return undefined;
  }

  /** Whether a node and all behind it show in the parent, but for those that are gone. */
  #areAllIn(parent: NodeRef, first: ModelTreeNode): boolean {
    let isAny = false;
    for (let node = first; !node.isSentinel; node = node.nextSibling!) {
      if (!this.merged.isShown(node._id)) continue;
      if (this.merged.parentOf(node._id) !== parent) return false;
      isAny = true;
    }
    return isAny;
  }

  /** What would have gone with its parent has to be removed itself, now that it gets another one. */
  #noteGone(first: ModelTreeNode | undefined): void {
    for (let node = first; node && !node.isSentinel; node = node.nextSibling) {
      if (!this.merged.isShown(node._id)) this.#gone.add(node._id);
    }
  }

  /** Puts a node behind its sibling. That one, and the parent, have to be there first. */
  #place(id: NodeRef): void {
    const waiting = [id];
    for (let at = 0; at < waiting.length; at++) {
      const previous = this.merged.previousOf(waiting[at]!);
      const needed = idGenerator.parentOfHeadOrTail(previous);
      if (!this.#placed.has(needed) && (this.changes.nodes.has(needed) || !liveNode(needed))) waiting.push(needed);
    }
    for (const next of waiting.reverse()) {
      if (this.#placed.has(next)) continue;
      this.#placed.add(next);
      this.#placeBehind(next, this.merged.previousOf(next));
    }
  }

  #placeBehind(id: NodeRef, previous: NodeRef): void {
    const node = liveNode(id);
    if (!node) {
      this.#new.add(id);
      this.handle([TreeOp.Insert, previous, this.merged.snapshotOf(id)]);
    } else if (shownBefore(node, (before) => this.merged.isShown(before))?._id !== previous) {
      this.handle([TreeOp.Move, id, previous]);
    }
  }

  #remove(id: NodeRef): void {
    const node = liveNode(id);
    // What goes with its parent needs no deletion of its own.
    if (node && this.merged.isShown(node.parent!._id)) this.handle(createDeletion(node));
  }

  /** Writes only what differs, so that carets stay with the rest. */
  #write(id: NodeRef): void {
    const node = liveNode(id);
    if (!TextIdentity.is(node) || !this.merged.isShown(id)) return;
    const [before, after] = [node.value, this.merged.textOf(id)];
    if (before === after) return;
    const start = commonPrefixLength(before, after);
    const end = commonEnd(before.slice(start), after.slice(start));
    const pieces = commonLetters(after.slice(start, after.length - end), before.slice(start, before.length - end));
    let rest = before.length - end;
    // From the end, so that the offsets hold.
    for (const { text, at } of pieces.reverse()) {
      if (at === undefined) this.handle([TreeOp.InsertText, id, rest, text]);
      else {
        const next = start + at + text.length;
        if (rest > next) this.handle([TreeOp.DeleteText, id, next, rest - next]);
        rest = start + at;
      }
    }
    if (rest > start) this.handle([TreeOp.DeleteText, id, start, rest - start]);
  }

  #update(id: NodeRef, before: Snapshot | undefined, after: Snapshot = {}): void {
    const node = liveNode(id);
    if (!node) return;
    for (const [path, value] of changesBetween(before ?? propertiesOf(node), after)) {
      this.handle([TreeOp.Update, id, path, this.merged.wholeOf(value)]);
    }
    if (node instanceof CommentNode && this.merged.ordersAnswers) this.#orderAnswers(node, after);
  }

  /** Those that the model has just got stand behind all others. */
  #orderAnswers({ _id, answerComments }: CommentNode, after: Snapshot): void {
    const answers = Object.keys(after.answerComments ?? {}).filter((id) => answerComments.has(id));
    const shown = [...answerComments];
    const first = answers.findIndex((id, index) => id !== shown[index]);
    const later = first < 0 ? [] : answers.slice(first);
    for (const id of later) this.handle([TreeOp.Update, _id, ["answerComments", id], REMOVED]);
    for (const id of later) this.handle([TreeOp.Update, _id, ["answerComments", id], id]);
  }
}

/**
 * Where a text is to be cut that has become two, which may have changed a little besides. Nothing where they aren't its
 * halves.
 */
function cutBetween(text: string, first: string, second: string): number | undefined {
  if (!second) return undefined;
  if (text.startsWith(first) && text[first.length] === second[0]) return first.length;
  const end = commonEnd(text, second);
  return end && commonPrefixLength(text, first) + end >= text.length ? text.length - end : undefined;
}

function commonEnd(first: string, second: string): number {
  const shorter = Math.min(first.length, second.length);
  let length = 0;
  while (length < shorter && first.at(-1 - length) === second.at(-1 - length)) length++;
  return length;
}

/** The node of an id, unless it is out of the document. */
export function liveNode(id: NodeRef): ModelTreeNode | undefined {
  const node = modelNodeRegistry.get(id);
  return node?.hasRoot ? node : undefined;
}

function endsOf(id: NodeRef): NodeRef[] {
  return liveNode(id)!.isLeaf ? [] : [idGenerator.head(id), idGenerator.tail(id)];
}

/** The nearest sibling in front that stays. */
function shownBefore(node: ModelTreeNode, isShown: (id: NodeRef) => boolean): ModelTreeNode | undefined {
  let before = node.prevSibling;
  while (before && !before.isSentinel && !isShown(before._id)) before = before.prevSibling;
  return before;
}
