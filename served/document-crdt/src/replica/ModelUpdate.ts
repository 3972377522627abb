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
import { findCommonText } from "./findCommonText.ts";

/** The document to which the model is updated. Nodes are addressed by id. */
export interface MergedDocument {
  /** Whether replies to a comment are in the order of their events, not of their arrival. */
  readonly ordersReplies: boolean;
  /** Whether the node is part of the document. */
  isShown(id: NodeRef): boolean;
  /** The previous sibling, or the head of the parent. */
  previousOf(id: NodeRef): NodeRef;
  parentOf(id: NodeRef): NodeRef | undefined;
  /** The node that has the content of this one after a join. */
  holderOf(id: NodeRef): NodeRef | undefined;
  childrenOf(id: NodeRef): Iterable<NodeRef>;
  isText(id: NodeRef): boolean;
  textOf(id: NodeRef): string;
  /** The properties of the node itself, without its head and tail. */
  propertiesOf(id: NodeRef): Snapshot;
  /** The node with its content, except for nodes that the model already has. */
  snapshotOf(id: NodeRef): Snapshot;
  /** A property value as the model holds it, with complete headers, footers and comments. */
  withWholeStories(value: unknown): unknown;
}

/** Includes everything that differs from the model, and possibly more. */
export interface MergedChanges {
  /** Nodes that were inserted, moved or deleted. */
  readonly nodes: ReadonlySet<NodeRef>;
  readonly texts: ReadonlySet<NodeRef>;
  /** The previous and current properties of nodes. */
  readonly properties: ReadonlyMap<NodeRef, readonly [before: Snapshot | undefined, after: Snapshot]>;
}

/** Updates the model after a merge, with few instructions. Existing nodes are kept, with their carets. */
export class ModelUpdate {
  readonly #gone = new Set<NodeRef>();
  readonly #new = new Set<NodeRef>();
  readonly #placed = new Set<NodeRef>();
  /** Texts that were split or joined here. */
  readonly #cut = new Set<NodeRef>();
  /** New nodes that can't be split off from others in the current model. */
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
    // Carets move from deleted nodes to the following ones, which must still exist, and may then be joined with the
    // previous node.
    for (const id of this.#gone) if (this.#isAllGone(attachedNodeOf(id))) this.#remove(id);
    // The texts of two paragraphs are only siblings after the paragraphs were joined, and before they are split.
    const gone = [...this.#gone];
    for (const id of gone) if (!TextIdentity.is(attachedNodeOf(id))) this.#joinWithPrevious(id);
    for (const id of gone) this.#joinWithPrevious(id);
    for (const id of shown) if (this.merged.isText(id)) this.#cutFromPrevious(id);
    for (const id of shown) this.#cutFromPrevious(id);
    for (const id of shown) this.#place(id);
    for (const id of this.#gone) this.#remove(id);
    for (const id of new Set([...texts, ...this.#cut])) this.#write(id);
    for (const [id, [before, after]] of properties) if (!this.#new.has(id)) this.#update(id, before, after);
  }

  /** Whether nothing from a node is shown elsewhere now. */
  #isAllGone(node: ModelTreeNode | undefined): boolean {
    if (!node || this.merged.isShown(node._id) || this.merged.holderOf(node._id)) return false;
    return node.isLeaf || Array.from(node.children).every((child) => child.isSentinel || this.#isAllGone(child));
  }

  /** Joins a node with the previous one if that has its content now. */
  #joinWithPrevious(id: NodeRef): void {
    const node = attachedNodeOf(id);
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

  /** Creates a node by splitting the previous one, if that still has its content. The first split comes first. */
  #cutFromPrevious(id: NodeRef): void {
    const waiting: (readonly [id: NodeRef, before: NodeRef | undefined])[] = [];
    for (let next: NodeRef | undefined = id; next !== undefined && !attachedNodeOf(next) && !this.#uncut.has(next); ) {
      const before = this.#beforeCut(next);
      waiting.push([next, before]);
      this.#uncut.add(next);
      next = before !== undefined && this.changes.nodes.has(before) ? before : undefined;
    }
    for (const [next, before] of waiting.reverse()) this.#cutOff(next, before);
  }

  #cutOff(id: NodeRef, before: NodeRef | undefined): void {
    const previous = before === undefined ? undefined : attachedNodeOf(before);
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
      this.#update(part, propertiesOf(attachedNodeOf(part)!), this.merged.propertiesOf(part));
  }

  /** The previous sibling. For the first text of a new paragraph, the last text of the previous paragraph. */
  #beforeCut(id: NodeRef): NodeRef | undefined {
    const previous = this.merged.previousOf(id);
    if (!idGenerator.isHead(previous) || !this.merged.isText(id)) return previous;
    const parent = idGenerator.parentOfHeadOrTail(previous);
    if (attachedNodeOf(parent) || !this.changes.nodes.has(parent)) return undefined;
    const above = this.merged.previousOf(parent);
    return idGenerator.isHead(above) ? undefined : [...this.merged.childrenOf(above)].at(-1);
  }

  #firstIn(id: NodeRef, parent: ModelTreeNode): ModelTreeNode | undefined {
    for (const child of this.merged.childrenOf(id)) {
      const node = attachedNodeOf(child);
      if (node) return node.parent === parent ? node : undefined;
    }
    return undefined;
  }

  /** Whether a node and its next siblings are all in `parent` now, apart from deleted ones. */
  #areAllIn(parent: NodeRef, first: ModelTreeNode): boolean {
    let isAny = false;
    for (let node = first; !node.isSentinel; node = node.nextSibling!) {
      if (!this.merged.isShown(node._id)) continue;
      if (this.merged.parentOf(node._id) !== parent) return false;
      isAny = true;
    }
    return isAny;
  }

  /** Deleted nodes that move to another parent must be removed explicitly. */
  #noteGone(first: ModelTreeNode | undefined): void {
    for (let node = first; node && !node.isSentinel; node = node.nextSibling) {
      if (!this.merged.isShown(node._id)) this.#gone.add(node._id);
    }
  }

  /** Puts a node after its sibling, which must exist first, like the parent. */
  #place(id: NodeRef): void {
    const waiting = [id];
    for (let at = 0; at < waiting.length; at++) {
      const previous = this.merged.previousOf(waiting[at]!);
      const needed = idGenerator.parentOfHeadOrTail(previous);
      if (!this.#placed.has(needed) && (this.changes.nodes.has(needed) || !attachedNodeOf(needed)))
        waiting.push(needed);
    }
    for (const next of waiting.reverse()) {
      if (this.#placed.has(next)) continue;
      this.#placed.add(next);
      this.#placeBehind(next, this.merged.previousOf(next));
    }
  }

  #placeBehind(id: NodeRef, previous: NodeRef): void {
    const node = attachedNodeOf(id);
    if (!node) {
      this.#new.add(id);
      this.handle([TreeOp.Insert, previous, this.merged.snapshotOf(id)]);
    } else if (shownBefore(node, (before) => this.merged.isShown(before))?._id !== previous) {
      this.handle([TreeOp.Move, id, previous]);
    }
  }

  #remove(id: NodeRef): void {
    const node = attachedNodeOf(id);
    // Removed together with its parent otherwise.
    if (node && this.merged.isShown(node.parent!._id)) this.handle(createDeletion(node));
  }

  /** Writes only the differences, so that carets stay in the rest of the text. */
  #write(id: NodeRef): void {
    const node = attachedNodeOf(id);
    if (!TextIdentity.is(node) || !this.merged.isShown(id)) return;
    const [before, after] = [node.value, this.merged.textOf(id)];
    if (before === after) return;
    const start = commonPrefixLength(before, after);
    const end = commonEnd(before.slice(start), after.slice(start));
    const pieces = findCommonText(after.slice(start, after.length - end), before.slice(start, before.length - end));
    let rest = before.length - end;
    // Backwards, so that the offsets stay valid.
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
    const node = attachedNodeOf(id);
    if (!node) return;
    for (const [path, value] of changesBetween(before ?? propertiesOf(node), after)) {
      this.handle([TreeOp.Update, id, path, this.merged.withWholeStories(value)]);
    }
    if (node instanceof CommentNode && this.merged.ordersReplies) this.#orderAnswers(node, after);
  }

  /** New replies were added at the end of the model. */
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
 * Returns where to split a text that has become two, possibly with small changes, or `undefined` if they aren't its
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

/** Returns the node with this id if it is in the document. */
export function attachedNodeOf(id: NodeRef): ModelTreeNode | undefined {
  const node = modelNodeRegistry.get(id);
  return node?.hasRoot ? node : undefined;
}

function endsOf(id: NodeRef): NodeRef[] {
  return attachedNodeOf(id)!.isLeaf ? [] : [idGenerator.head(id), idGenerator.tail(id)];
}

/** Returns the nearest previous sibling that is kept. */
function shownBefore(node: ModelTreeNode, isShown: (id: NodeRef) => boolean): ModelTreeNode | undefined {
  let before = node.prevSibling;
  while (before && !before.isSentinel && !isShown(before._id)) before = before.prevSibling;
  return before;
}
