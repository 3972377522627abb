import { type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { type DocumentTree, eventOf, holderOf, type ReplicaNode } from "@zorvy/egwalker";
import { idGenerator } from "@zorvy/signals";
import { mixIds } from "@zorvy/utils";
import {
  type CommentNode,
  CommentRangeEndIdentity,
  CommentRangeIdentity,
  type DocumentNode,
  isCovered,
  modelNodeRegistry,
  ParagraphIdentity,
  RevisionCommentIdentity,
  type Snapshot,
} from "@zorvy/zizove";
import { MovedThreads } from "./MovedThreads.ts";
import { TableColumns } from "./TableColumns.ts";

/** Behind a node, or in a text. */
interface Place {
  readonly node: NodeRef;
  readonly offset?: number;
}

/**
 * Sees to it that a comment has a place in the text while others delete the paragraph that it is about, and so has an answer while they
 * delete the comment. All pages that have the same events come to the same.
 */
export class ThreadPlaces {
  /** The marks that begin what comments are about, also those that are gone. */
  readonly #ranges = new Map<NodeRef, NodeRef>();
  /** By the events that have given comments another place: the comments, and the words that they were about, which had gone. */
  readonly #moves = new Map<string, Map<NodeRef, readonly ReplicaNode[]>>();

  readonly #moved: MovedThreads;

  constructor(
    private readonly tree: DocumentTree,
    { commentRanges }: DocumentNode,
  ) {
    this.#moved = new MovedThreads(tree);
    for (const { _id, commentId } of commentRanges) if (commentId !== undefined) this.#ranges.set(commentId, _id);
  }

  /** Has to be told of each instruction before the replica carries it out. */
  note(instruction: TreeInstruction, opId: string): void {
    this.#moved.note(instruction, opId);
    const [op, , snapshot] = instruction;
    if (op === TreeOp.Insert) this.#noteNew(snapshot as Snapshot, opId);
  }

  #noteNew({ _id, _typeName, commentId, children = [] }: Snapshot, opId: string): void {
    for (const child of children) this.#noteNew(child, opId);
    if (_typeName !== CommentRangeIdentity._typeName || commentId === undefined) return;
    this.#ranges.set(commentId, _id);
    if (!TableColumns.isFitting(opId)) return;
    const moved = this.#moves.get(eventOf(opId)) ?? new Map();
    this.#moves.set(eventOf(opId), moved.set(commentId, this.#goneIn(_id)));
  }

  /** What was in the paragraphs where a range begins and ends. */
  #goneIn(range: NodeRef): ReplicaNode[] {
    const gone: ReplicaNode[] = [];
    const marks = [range, idGenerator.end(range)];
    for (const [index, way] of (["next", "previous"] as const).entries()) {
      const mark = this.tree.getNode(marks[index]!);
      for (let node = mark?.[way]; node && !marks.includes(node.id); node = node[way]) {
        if (!node.hasContent) gone.push(node);
      }
    }
    return gone;
  }

  /** Returns what gives a place to the threads that have lost theirs, and before that what puts answers into those that were moved. */
  findMisfits(document: DocumentNode): TreeInstruction[] {
    const moved = this.#moved.findMisfits(document);
    if (moved.length) return moved;
    const { comments } = document;
    return [...comments.collection].flatMap((comment) => {
      const isAnswer = comments.getComment(comment.parentComment) !== undefined;
      return isAnswer || RevisionCommentIdentity.is(comment) || comment.range?.isAlive ? [] : this.#place(comment);
    });
  }

  #place({ _id: commentId, parentComment }: CommentNode): TreeInstruction[] {
    const own = this.#ranges.get(commentId);
    const lost = own ?? this.#ranges.get(parentComment!);
    const [start, end] = [lost, lost && idGenerator.end(lost)].map((mark) => mark && this.tree.getNode(mark));
    if (!start || !end) return [];
    const id = own ?? mixIds(start.id, commentId);
    const isBegun = start.parent?.deepExists === true;
    const [first, last] = [this.#placeOf(start), this.#placeOf(end, isBegun)];
    if (!first || !last) return [];
    const isEmpty = first.node === last.node && first.offset === last.offset;
    const [middle, rest] = [mixIds(id, first.node), mixIds(last.node, id)];
    const isCut = first.offset !== undefined && first.node === last.node;
    const range = { _typeName: CommentRangeIdentity._typeName, _id: id, commentId };
    const rangeEnd = { _typeName: CommentRangeEndIdentity._typeName, _id: idGenerator.end(id) };
    return [
      // From the end, so that the offsets hold.
      ...(isEmpty ? [] : cutAt(last, rest)),
      ...cutAt(first, middle),
      [TreeOp.Insert, first.node, range],
      [TreeOp.Insert, isEmpty ? id : isCut ? middle : last.node, rangeEnd],
    ];
  }

  /** Returns an event that has given a comment another place, and that has its own again. Each is returned once. */
  findNeedless(document: DocumentNode): string | undefined {
    const needless = this.#moved.findNeedless(document);
    if (needless) return needless;
    const { comments } = document;
    for (const [event, moved] of this.#moves) {
      const isBack = ([id, words]: [NodeRef, readonly ReplicaNode[]]) =>
        words.some((node) => node.hasContent && node.deepExists) ||
        comments.getComment(comments.getComment(id)?.parentComment) !== undefined;
      if (![...moved].some(isBack)) continue;
      this.#moves.delete(event);
      return event;
    }
    return undefined;
  }

  /** Where the paragraph of a mark is gone, its place is the start of what follows, or else the end of what was there before, or the reverse. */
  #placeOf(mark: ReplicaNode, isBackward = false): Place | undefined {
    let node = mark;
    while (node.parent && !node.parent.deepExists) node = node.parent;
    if (!node.parent) return undefined;
    if (isParagraph(node.parent)) return this.#placeBefore(node);
    return isBackward
      ? (this.#placeInPrevious(node) ?? this.#placeInNext(node))
      : (this.#placeInNext(node) ?? this.#placeInPrevious(node));
  }

  #placeInNext({ next: first }: ReplicaNode): Place | undefined {
    for (let next = first; next; { next } = next) {
      // It was joined with the one in front.
      const joined = next.mergedInto && next.joinedContent?.[0];
      if (joined && joined.parent === holderOf(next)) return this.#placeBefore(joined);
      const paragraph = this.#paragraphIn(next, (children) => children);
      if (paragraph) return { node: idGenerator.head(paragraph.id) };
    }
    return undefined;
  }

  #placeInPrevious({ previous: last }: ReplicaNode): Place | undefined {
    for (let previous = last; previous; { previous } = previous) {
      const paragraph = this.#paragraphIn(previous, (children) => children.reverse());
      if (paragraph) return { node: this.#childrenOf(paragraph).at(-1)?.id ?? idGenerator.head(paragraph.id) };
    }
    return undefined;
  }

  /** The texts on both sides may be one now. */
  #placeBefore(node: ReplicaNode): Place {
    let next: ReplicaNode | undefined = node;
    while (next?.meta.isMark) next = next.next;
    const { id, index } = (next && this.tree.startInText(next.id)) ?? { id: node.id, index: 0 };
    if (!index) return { node: before(this.tree.getNode(id)!) };
    return index < this.tree.textOf(id).length ? { node: id, offset: index } : { node: id };
  }

  /** The first one in an order that a reader sees. */
  #paragraphIn(node: ReplicaNode, order: (nodes: ReplicaNode[]) => ReplicaNode[]): ReplicaNode | undefined {
    const shown = node.exists && modelNodeRegistry.get(node.id);
    if (!shown || isCovered(shown)) return undefined;
    if (isParagraph(node)) return node;
    for (const child of order(this.#childrenOf(node))) {
      const paragraph = this.#paragraphIn(child, order);
      if (paragraph) return paragraph;
    }
    return undefined;
  }

  #childrenOf({ id }: ReplicaNode): ReplicaNode[] {
    return [...this.tree.knowContent(id).children()];
  }
}

function cutAt({ node, offset }: Place, rest: NodeRef): TreeInstruction[] {
  return offset === undefined ? [] : [[TreeOp.SplitText, node, rest, offset]];
}

/** What stands in front of a node. */
function before({ previousSibling, parent }: ReplicaNode): NodeRef {
  return previousSibling?.id ?? idGenerator.head(parent!.id);
}

function isParagraph({ meta }: ReplicaNode): boolean {
  return "typeName" in meta && meta.typeName === ParagraphIdentity._typeName;
}
