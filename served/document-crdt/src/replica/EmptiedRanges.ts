import { deletionOf, type NodeRef, REMOVED, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { type DocumentTree, type EditEvent, eventOf, type ReplicaNode } from "@zorvy/egwalker";
import { idGenerator } from "@zorvy/signals";
import {
  type AnchorNode,
  type CommentRange,
  CommentRangeIdentity,
  ComplexFieldHyperlinkIdentity,
  modelNodeRegistry,
  nodesBetween,
  ownRunProps,
  type Snapshot,
} from "@zorvy/zizove";
import { TableColumns } from "./TableColumns.ts";

/** Whether the author of the second event had the first. */
type IsKnown = (first: string, second: string) => boolean;

/**
 * Sees to it that a link or a comment goes when several users have deleted a part of its text each, and none is left, and that the earlier of
 * two links goes that several have put around the same word. It comes back as soon as one of them undoes that. All pages that have the same
 * events come to the same.
 */
export class EmptiedRanges {
  /**
   * By the marks that begin a link, a comment or the like with text: the events that have deleted some of that. Nothing of those that didn't
   * know the mark.
   */
  readonly #deletions = new Map<NodeRef, Set<string>>();
  /** Those that were only deleted as they were empty, or had to give way. */
  readonly #taken = new Set<NodeRef>();
  /** The same by the users' events that have done nothing else. */
  readonly #drops = new Map<string, NodeRef[]>();
  #latest = "";
  /** Those that were found needless. */
  readonly #needless = new Set<string>();
  /** By comments and answers: the events that have written them. */
  readonly #written = new Map<NodeRef, string>();

  constructor(private readonly tree: DocumentTree) {}

  /** Has to be told of each instruction before the replica carries it out. */
  note([op, id, other, value]: TreeInstruction, opId: string): void {
    const node = typeof id === "string" ? this.tree.getNode(id) : undefined;
    const event = eventOf(opId);
    if (event !== this.#latest && !TableColumns.isFitting(opId)) this.#drops.set(event, []);
    this.#latest = event;
    const isEmptyMark = op === TreeOp.Delete && node?.meta.isMark && !hasTextBehind(this.#startOf(node));
    const isOfComment = op === TreeOp.Update && other[0] === "comments" && value === REMOVED;
    if (!isEmptyMark && !isOfComment && !(op === TreeOp.Union && node?.isText)) this.#drops.delete(event);
    if (op === TreeOp.Insert) this.#noteEnd(node, (other as Snapshot)._id);
    else if (op === TreeOp.Union) this.#noteBefore(node?.last, opId);
    else if (op === TreeOp.DeleteText || op === TreeOp.DeleteTextAll) this.#noteBefore(node, opId);
    else if (op === TreeOp.Update) this.#noteComment(other, opId);
    else if (op !== TreeOp.Delete && op !== TreeOp.Move) return;
    else if (!node?.meta.isMark) {
      // What a repair takes away was empty by then.
      if (!TableColumns.isFitting(opId)) this.#noteBefore(node?.previous, opId);
    } else if (isEmptyMark || (op === TreeOp.Delete && TableColumns.isFitting(opId))) {
      this.#taken.add(this.#startOf(node).id);
      this.#drops.get(event)?.push(this.#startOf(node).id);
    }
  }

  #startOf({ id }: ReplicaNode): ReplicaNode {
    return this.tree.getNode(idGenerator.startOfEnd(id))!;
  }

  #noteComment([first, , comment, ...others]: readonly string[], opId: string): void {
    if (first === "comments" && comment !== undefined && !others.length) this.#written.set(comment, eventOf(opId));
  }

  /** A comment can begin without text, and stays then. */
  #noteEnd(previous: ReplicaNode | undefined, id: NodeRef): void {
    const start = idGenerator.startOfEnd(id);
    if (start === id) return;
    let node = previous;
    while (node && node.id !== start && !hasShown(node)) node = node.previous;
    if (node?.id !== start) this.#deletionsIn(start);
  }

  #noteBefore(last: ReplicaNode | undefined, opId: string): void {
    const closed = new Set<NodeRef>();
    for (let node = last; node; node = node.previous) {
      if (!node.meta.isMark || closed.has(node.id)) continue;
      closed.add(idGenerator.startOfEnd(node.id));
      this.#deletionsIn(node.id).add(eventOf(opId));
    }
  }

  #deletionsIn(range: NodeRef): Set<string> {
    const events = this.#deletions.get(range) ?? new Set();
    this.#deletions.set(range, events);
    return events;
  }

  /** Returns what deletes the links and comments that have lost their text. */
  findEmpty(isKnown: IsKnown): TreeInstruction[] {
    return [...this.#deletions].flatMap(([id, events]) => {
      const [range, node] = [modelNodeRegistry.get(id), this.tree.getNode(id)];
      if (!range?.hasRoot || !node || hasTextBehind(node)) return [];
      if (ComplexFieldHyperlinkIdentity.is(range)) return deletionOfRange(range);
      if (!CommentRangeIdentity.is(range)) return [];
      // It stays for its words where nobody knew it who has deleted the text. Whoever has deleted the last of that may be about to write
      // something else there.
      const deletions = [...events];
      const latest = deletions.filter((event) => !deletions.some((other) => other !== event && isKnown(event, other)));
      if (latest.length < 2) return [];
      const isRead = (comment: NodeRef) => {
        const written = this.#written.get(comment);
        return written === undefined || latest.every((event) => isKnown(written, event));
      };
      return [...deletionOfRange(range), ...deletionOfThread(range, isRead)];
    });
  }

  /**
   * Returns what takes away the links whose words another user has made a later one of. A link can't stand in a link, as each word leads to one
   * place. What is only proposed may yet be rejected.
   */
  findOverlaid(): TreeInstruction[] {
    const overlaid = new Map<NodeRef, ReplicaNode>();
    for (const id of this.#deletions.keys()) {
      // An end may have come without its start.
      const later = this.tree.getNode(id);
      if (!later || !isLink(later) || !later.deepExists || isProposed(later)) continue;
      for (const link of this.#linksOver(later)) {
        if (!isProposed(link) && isUnknownAndEarlier(link, later)) overlaid.set(link.id, later);
      }
    }
    return [...overlaid].flatMap(([id, later]) => {
      const [link, other] = [id, later.id].map((node) => modelNodeRegistry.get(node));
      if (!ComplexFieldHyperlinkIdentity.is(link) || !ComplexFieldHyperlinkIdentity.is(other)) return [];
      const kept = new Set(nodesBetween(other, other.end));
      const left = [...nodesBetween(link, link.end)].filter((node) => !kept.has(node) && ownRunProps(node)?.styleId);
      const path = ["styles", "ownStyles", "rPr", "styleId"];
      return [...left.map(({ _id }): TreeInstruction => [TreeOp.Update, _id, path, REMOVED]), ...deletionOfRange(link)];
    });
  }

  /** The links that some of the text of a link has besides, which may be gone itself. */
  #linksOver({ id, parent }: ReplicaNode): Set<ReplicaNode> {
    const [open, found] = [new Set<ReplicaNode>(), new Set<ReplicaNode>()];
    let isIn = false;
    for (let node = parent?.first; node && node.id !== idGenerator.end(id); node = node.next) {
      if (node.id === id) isIn = true;
      else if (isLink(node) && node.exists) open.add(node);
      else if (node.meta.isEnd) open.delete(this.tree.getNode(idGenerator.startOfEnd(node.id))!);
      else if (isIn && node.exists && node.hasContent) for (const link of open) found.add(link);
    }
    return found;
  }

  /** Returns the events that have brought back comments for a text that is gone again. */
  findKept(events: readonly EditEvent<TreeInstruction>[]): string[] {
    return events.flatMap(({ id, undoOf = "" }) => {
      const ranges = TableColumns.isFitting(id) ? this.#drops.get(undoOf) : undefined;
      return ranges?.some((range) => !hasTextBehind(this.tree.getNode(range)!)) ? id : [];
    });
  }

  /** Returns an event that has deleted a link or a comment, which has text again, and no other link there. Each is returned once. */
  findNeedless(): string | undefined {
    for (const id of this.#taken) {
      const node = this.tree.getNode(id);
      const deletions = node?.deletedBy ?? [];
      const isDrop = (opId: string) => TableColumns.isFitting(opId) || this.#drops.has(eventOf(opId));
      if (!node || !deletions.every(({ opId }) => isDrop(opId))) continue;
      const hasPlace = [id, idGenerator.end(id)].every((mark) => this.tree.getNode(mark)?.parent?.deepExists);
      if (!hasPlace || !hasTextBehind(node) || (isLink(node) && this.#linksOver(node).size)) continue;
      const events = deletions.flatMap(({ opId, isPermanent }) => (isPermanent ? [] : eventOf(opId)));
      const needless = events.find((event) => !this.#needless.has(event));
      if (!needless) continue;
      this.#needless.add(needless);
      return needless;
    }
    return undefined;
  }
}

/**
 * Whether there is text between the mark that begins a range and the one that ends it, though both may be deleted. A picture will do, and so
 * will the end of a paragraph.
 */
function hasTextBehind({ id, next: first }: ReplicaNode): boolean {
  for (let next = first; next; next = next.next) {
    if (next.id === idGenerator.end(id)) return false;
    if (hasShown(next)) return true;
  }
  return true;
}

/** Whether there may be something to see of a node in a line. One that is kept raw, such as the number of a note, has no letters. */
function hasShown({ exists, isText, hasContent, meta }: ReplicaNode): boolean {
  return exists && !meta.isMark && (!isText || hasContent);
}

function isLink({ meta }: ReplicaNode): boolean {
  return "typeName" in meta && meta.typeName === ComplexFieldHyperlinkIdentity._typeName;
}

function isProposed({ id }: ReplicaNode): boolean {
  return modelNodeRegistry.get(id)?.ins !== undefined;
}

function isUnknownAndEarlier({ insertedBy: first }: ReplicaNode, { insertedBy: second }: ReplicaNode): boolean {
  return first !== undefined && second !== undefined && first.compareTo(second) < 0 && !second.knows(first);
}

function deletionOfRange(range: AnchorNode): TreeInstruction[] {
  return [range, range.end].map(deletionOf);
}

/** An answer that somebody didn't know who has deleted the text stays. */
function deletionOfThread(range: CommentRange, isRead: (comment: NodeRef) => boolean): TreeInstruction[] {
  if (!range.hasComment) return [];
  const { comment, root } = range;
  const ids = [...[...comment.answerComments.keys()].filter(isRead), comment._id];
  return ids.map((id) => [TreeOp.Update, root._id, ["comments", "collection", id], REMOVED]);
}
