import { measured } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import type { Control } from "../controls/Control.ts";
import { pageIdOf } from "../events/eventIds.ts";
import type { NodeMeta } from "../registry/NodeRegistry.ts";
import { DeleteChange } from "./DeleteChange.ts";
import { InsertChange } from "./InsertChange.ts";
import { JoinChange } from "./JoinChange.ts";
import { MoveChange } from "./MoveChange.ts";
import type { NewNode } from "./NodeStore.ts";
import {
  deletedBetween,
  firstChildOf,
  lastChildOf,
  lastLeafBefore,
  originOf,
  previousExistingByItself,
  replacedText,
  splitOffNodesAt,
  unjoinableAncestorsOf,
} from "./nodesAround.ts";
import { applyUpdate, checkUpdate, type PropertyUpdate, recordTypesOn } from "./properties.ts";
import { existsByItselfInTree, holderOf, placedNamesakeOf, type ReplicaNode } from "./ReplicaNode.ts";
import { RestoreChange } from "./RestoreChange.ts";
import type { SplitChange, SplitProperties } from "./SplitChange.ts";
import { SplitParentChange } from "./SplitParentChange.ts";
import { SplitTextChange } from "./SplitTextChange.ts";
import { TextRank } from "./TextEntry.ts";
import type { TreeChange } from "./TreeChange.ts";
import { isNonNegativeInteger, refuse, TreeContent } from "./TreeContent.ts";
import type { TreePosition } from "./TreeEditor.ts";
import { TypingChange } from "./TypingChange.ts";
import { UpdateChange } from "./UpdateChange.ts";

/**
 * A replica of a document that several users edit concurrently. Replicas that have applied the same events are equal.
 *
 * Each operation is applied in the version that its author saw, and returns the controls that undo it. An invalid
 * operation throws before it changes anything. Nodes are addressed by id, and so are the head and tail sentinels of a
 * node.
 */
export class DocumentTree extends TreeContent {
  /**
   * Must be called before the first operation of each event. Restores deleted nodes that are still shown, because they
   * have content or because their parent needs a child: a user who loads the document now can't tell them from other
   * nodes. They stay while any event is in effect whose author saw them.
   */
  keepShownNodes(opId: string): Control[] {
    this.log.update();
    const { known, made } = this.shown.keep(opId);
    return [...known.map((change) => change.keepInEffect()), ...made.map((change) => this.#apply(change))];
  }

  /** Adds a root that is part of the stored document. */
  addRoot(root: NewNode): ReplicaNode {
    if (this.registry.getNode(root.id)) refuse("Root node already exists", root.id);
    const node = this.nodes.make(root);
    node.isRoot = true;
    return node;
  }

  /**
   * Inserts a node after `placeId`, or as the first child if `placeId` is a head sentinel. Moves an existing node, and
   * restores a deleted one. A lent node (`isLent`) still counts as deleted until a user edits it.
   */
  @measured("dtm-create")
  insert(opId: string, placeId: string, newNode: NewNode, isLent = false): Control[] {
    const place = this.findPlace(placeId);
    if (this.#has(newNode.id)) return this.move(opId, newNode.id, placeId);
    this.#checkNew(newNode);
    const replaced = newNode.meta.isText && replacedText(place, opId);
    return this.#put(opId, replaced ? { ...place, previous: replaced, next: undefined } : place, newNode, isLent);
  }

  #put(opId: string, place: TreePosition, newNode: NewNode, isLent = false): Control[] {
    const latest = this.registry.getNode(newNode.id);
    const deleted = latest && placedNamesakeOf(latest);
    if (deleted && isSameKind(deleted.meta, newNode.meta)) return this.#restore(opId, deleted, place, newNode, isLent);
    const node = this.nodes.make(newNode);
    const leaves = this.nodes.contentOf(node).filter(({ isTree }) => !isTree);
    const letters = leaves.flatMap((leaf) => (leaf.isText ? this.texts.loadTyped(leaf, opId) : []));
    // A link or comment starts with the text that was split off for it.
    const isStart = node.meta.isMark && !node.meta.isEnd;
    const cutOff = isStart ? this.#splitOffNodesBefore(place.previous) : [];
    const next = cutOff.find((text) => text === place.previous?.nextSibling);
    const change = new InsertChange(opId, node, next ? { ...place, next } : place, leaves);
    if (leaves.some(({ isText, meta }) => (isText ? meta.text : !meta.isMark))) {
      change.writtenInto = unjoinableAncestorsOf(place.parent);
    }
    return [...letters, this.#place(place, change, isLent)];
  }

  /** Restores a deleted node, and keeps what other users have written into it since. */
  #restore(opId: string, node: ReplicaNode, place: TreePosition, newNode: NewNode, isLent: boolean): Control[] {
    this.nodes.loadProperties(node);
    const isInPlace =
      node.parent === place.parent && [node.previousSibling, previousExistingByItself(node)].includes(place.previous);
    const properties = this.nodes.newPropertiesOf(newNode);
    const change = new RestoreChange(opId, node, properties, isInPlace ? undefined : place, isLent);
    if (newNode.meta.text) change.writtenInto = unjoinableAncestorsOf(place.parent);
    const controls = [this.#place(place, change, isLent)];
    if (node.isText) return [...controls, ...this.texts.replaceText(node, newNode.meta.text ?? "", opId)];
    if (!node.isTree) return controls;
    const others = new Set(node.children());
    let previous: ReplicaNode | undefined;
    for (const child of this.nodes.newChildrenOf(newNode)) {
      controls.push(...this.#put(opId, { previous, parent: node, next: previous ? undefined : node.first }, child));
      previous = this.getNode(child.id)!;
      others.delete(previous);
    }
    // A deleted child that was only shown as the last one may have disappeared by now.
    for (const { id, exists } of others) if (exists) controls.push(...this.delete(opId, id));
    return controls;
  }

  move(opId: string, id: string, placeId: string): Control[] {
    const node = this.findChild(id);
    const place = this.findPlace(placeId);
    for (let above: ReplicaNode | undefined = place.parent; above; above = above.parent) {
      if (above === node) refuse("A node can't be moved into itself", id);
    }
    return place.previous === node ? [] : [this.#applyAt(place, new MoveChange(opId, node, place), [node])];
  }

  @measured("dtm-delete")
  delete(opId: string, id: string): Control[] {
    const node = this.findChild(id);
    const content = this.nodes.contentOf(node);
    const inner = [...content, ...[node, ...content].flatMap((part) => this.nodes.concurrentNamesakesOf(part))];
    const change = new DeleteChange(opId, node, inner, this.#cutFrom(node));
    const letters = inner.flatMap((leaf) => (leaf.isText ? this.texts.delete(leaf, 0, Number.POSITIVE_INFINITY) : []));
    return [...letters, this.#apply(change, [node, ...inner])];
  }

  insertText(opId: string, id: string, index: number, text: string): Control[] {
    const node = this.findText(id, index);
    if (typeof text !== "string") refuse("There is no text to insert", id);
    if (!text) return [];
    const letters = [this.texts.insert(node, index, text, opId)];
    const [parted, around] = [this.#separatedNodesAt(node, pageIdOf(opId)), unjoinableAncestorsOf(node)];
    const newText = isNew(node) ? node.texts! : [];
    if (!parted.length && !around.length && !newText.length) return letters;
    return [...letters, this.#apply(new TypingChange(opId, parted, around, newText))];
  }

  deleteText(opId: string, id: string, index: number, length: number): Control[] {
    if (!isNonNegativeInteger(length)) refuse("This is no length of a text", id);
    const node = this.findText(id, index);
    return this.texts.delete(node, index, length, opId);
  }

  deleteAllText(opId: string, id: string): Control[] {
    return this.texts.delete(this.findText(id, 0), 0, Number.POSITIVE_INFINITY, opId);
  }

  /**
   * Splits a text at its end, so that concurrent typing there goes into the new node. The new node is only shown once
   * it has characters.
   */
  closeText(opId: string, id: string, newId: string, properties: SplitProperties = {}): Control[] {
    const { length } = this.textOf(id);
    if (this.getNode(newId)?.deepExists) return [];
    const controls = this.splitText(opId, id, length, newId, properties, TextRank.MarkEnd);
    // If the text was closed before, the new node may already contain text.
    return this.getNode(newId)?.deepExists ? [...controls, ...this.delete(opId, newId)] : controls;
  }

  /**
   * Splits a text node. The new node gets the text from `index` on. `rank` decides whether concurrent typing at the
   * split goes into the first node. By default, it does only if the split is at the end of the text.
   */
  @measured("dtm-split-text")
  splitText(
    opId: string,
    id: string,
    index: number,
    newId: string,
    properties: SplitProperties = {},
    rank?: TextRank,
  ): Control[] {
    const node = this.findText(id, index);
    this.#checkSplit(node, newId, properties);
    const text = this.texts.textOf(node);
    const reopened = this.#reopen(opId, node, newId, properties);
    if (reopened) {
      return [
        ...reopened,
        ...this.texts.updateText(node, text.slice(0, index), opId),
        ...this.texts.updateText(this.getNode(newId)!, text.slice(index), opId),
      ];
    }
    const change = new SplitTextChange(opId, this.nodes.makeHalf(node, newId), properties, node);
    change.cut = this.texts.cut(node, index, change, rank);
    return [this.#apply(change, [node])];
  }

  /**
   * Splits the parent of a child before that child. A tail sentinel as `nextId` creates an empty node after the
   * sentinel's node.
   */
  @measured("dtm-split")
  split(opId: string, nextId: string, newId: string, properties: SplitProperties = {}): Control[] {
    const { identifier } = this.registry;
    const next = identifier.isTail(nextId) ? undefined : this.findChild(nextId);
    const parent = next ? next.parent! : this.findTree(identifier.parentOfHeadOrTail(nextId));
    if (parent.isRoot) refuse("A root can't be split", nextId);
    this.#checkSplit(parent, newId, properties);
    this.nodes.loadContent(parent);
    const content = [...parent.children()];
    const reopened = this.#reopen(opId, parent, newId, properties);
    if (reopened) {
      const first = next ? content.indexOf(next) : content.length;
      const place = (id: string, nodes: readonly ReplicaNode[]) =>
        nodes.flatMap((child, at) => this.move(opId, child.id, nodes[at - 1]?.id ?? identifier.head(id)));
      return [...reopened, ...place(parent.id, content.slice(0, first)), ...place(newId, content.slice(first))];
    }
    const previous = next ? next.previousSibling : lastChildOf(parent);
    const isAtEnd = !next || !content.slice(content.indexOf(next)).some(({ hasContent }) => hasContent);
    const half = this.nodes.makeHalf(parent, newId);
    const { marks } = this.editor.properties.endOf(parent);
    const before = previous?.isText ? this.texts.lastOwnerOf(previous) : previous;
    const change = new SplitParentChange(opId, half, properties, parent, previous, before, next, marks, isAtEnd);
    return [this.#applyAt({ previous, parent }, change, [parent])];
  }

  /**
   * Without explicit undo, a split can restore a node that was joined or deleted before. The restored node is then put
   * after the first half. Returns `undefined` if the node is new.
   */
  #reopen(opId: string, holder: ReplicaNode, id: string, difference: SplitProperties): Control[] | undefined {
    const latest = this.options.isRecognizing ? this.registry.getNode(id) : undefined;
    if (latest?.mergedInto && latest.joinedBy && !latest.joinedBy.isPermanent) {
      latest.joinedBy.discard();
      this.log.update();
      if (latest.deepExists) return holder.nextSibling === latest ? [] : this.move(opId, id, holder.id);
    }
    const deleted = latest && placedNamesakeOf(latest);
    if (!deleted) return undefined;
    for (const node of [holder, deleted]) this.nodes.loadProperties(node);
    const place = { previous: holder, parent: holder.parent!, next: undefined };
    return [this.#apply(new RestoreChange(opId, deleted, withDifference(holder, difference), place), [holder])];
  }

  /** Joins a node with its next sibling. */
  @measured("dtm-union")
  union(opId: string, id: string, nextId?: string): Control[] {
    const node = this.findChild(id);
    const next = node.nextSibling;
    if (!next) refuse("There is no next node to join", id);
    if (nextId !== undefined && next.id !== nextId) refuse("Another node follows this one", id);
    if (node.isText !== next.isText || node.isTree !== next.isTree || !(node.isText || node.isTree)) {
      refuse("These nodes can't be joined", id);
    }
    for (const half of [node, next]) {
      this.nodes.loadContent(half);
      if (half.isText) this.nodes.loadProperties(half);
    }
    const before = [node, ...deletedBetween(node, next)];
    const texts = [...before, next].flatMap((half) => this.#textsIn(half));
    const change = new JoinChange(opId, node, next, texts);
    if (node.isText) this.texts.recordJoin(before, change);
    return [this.#apply(change, [node])];
  }

  @measured("dtm-update")
  update(opId: string, id: string, path: readonly string[], value: unknown, merge = false): Control[] {
    const update: PropertyUpdate = { path, value, merge };
    checkUpdate(update);
    const [node, part] = this.findHolder(id);
    this.nodes.loadProperties(node);
    const { values } = node[part]!;
    const { ofEnds = [], groups } = this.options;
    const records = recordTypesOn(values, path.slice(0, path.findLastIndex((key) => !groups?.has(key)) + 1), false);
    const isOfEnd =
      part === "tail" && (path[0] ? [path[0]] : Object.keys(value as object)).every((key) => ofEnds.includes(key));
    const end = isOfEnd ? node.end : undefined;
    const texts = this.#textsIn(node);
    const [cutOff, gone] = [this.#cutFrom(node), this.texts.deletedNodesIn(node)];
    return [this.#apply(new UpdateChange(opId, node, part, update, records, texts, cutOff, gone, end), [node])];
  }

  /** A lent node doesn't keep the text before it split, so that the author of the split can still undo it. */
  #place(place: TreePosition, change: TreeChange, isLent: boolean): Control {
    return isLent ? this.#apply(change, [place.previous]) : this.#applyAt(place, change);
  }

  /** Applies a change that puts a node after `previous`. */
  #applyAt(
    { previous, parent }: Pick<TreePosition, "previous" | "parent">,
    change: TreeChange,
    named: readonly ReplicaNode[] = [],
  ): Control {
    const parted = previous
      ? this.#separatedNodesAt(previous, change instanceof SplitParentChange ? undefined : pageIdOf(change.opId))
      : [];
    const next = previous?.isTree ? previous.nextSibling : previous ? undefined : firstChildOf(parent);
    change.parted = [
      ...this.#splitOffNodesBefore(previous ?? lastLeafBefore(parent)),
      ...splitOffNodesAt(next),
      ...parted,
    ];
    return this.#apply(change, [...named, previous]);
  }

  /**
   * Returns the nodes that were split off from the text before a position. Skips markers, such as the start of a
   * comment, because the text was split for them.
   */
  #splitOffNodesBefore(previous: ReplicaNode | undefined): ReplicaNode[] {
    let text = previous;
    while (text?.meta.isMark) text = text.previous;
    if (!text?.isTree) return this.#cutFrom(text);
    const { nextSibling: next } = text;
    return next?.cutBy ? [...this.#splitOffNodesBefore(lastChildOf(text)), next] : [];
  }

  /**
   * Returns the nodes that were split off where other users have inserted nodes. They stay separate even if these
   * insertions are undone. Undoing an insertion also undoes later insertions of the same user there, but no split that
   * another user relies on.
   */
  #separatedNodesAt(node: ReplicaNode, page?: string): ReplicaNode[] {
    const parted = new Set<ReplicaNode>();
    const between: TreeChange[] = [];
    let isOfOthers = false;
    for (let sibling: ReplicaNode | undefined = node; sibling; sibling = sibling.previousSibling) {
      const { insertedBy } = originOf(sibling);
      if (!insertedBy) break;
      between.push(insertedBy);
      isOfOthers ||= pageIdOf(insertedBy.opId) !== page;
      if (!isOfOthers) continue;
      // The split-off node may be in the previous paragraph, or deleted for now. Nodes that existed before the split
      // don't count, because their author is unknown.
      for (const next of insertedBy.parted) {
        const { cutBy } = next;
        if (cutBy?.stable === false && between.every((change) => change.knows(cutBy))) parted.add(next);
      }
    }
    for (let next = isOfOthers ? node.nextSibling : undefined; next; next = next.nextSibling) {
      if (next.cutBy?.stable === false && isPartedByOthers(node, next, next.cutBy, page)) parted.add(next);
    }
    return [...parted];
  }

  /** Applies a change, and records the state in which its author sees the nodes in `named`. */
  #apply(change: TreeChange, named: readonly (ReplicaNode | undefined)[] = []): Control {
    const joined = new Map<ReplicaNode, readonly ReplicaNode[]>();
    for (const node of named) {
      const others = node ? this.#joinedWith(node) : [];
      if (others.length) joined.set(node!, others);
    }
    if (joined.size) change.joined = joined;
    const texts = named.filter((node) => node?.isText) as ReplicaNode[];
    for (const text of texts) this.nodes.loadContent(text);
    if (texts.length) change.texts = new Map(texts.map((text) => [text, this.texts.rangesOf(text)]));
    this.log.add(change);
    const control = change.increment();
    this.log.update();
    return control;
  }

  #has(id: string): boolean {
    const node = this.getNode(id);
    return node !== undefined && existsByItselfInTree(node);
  }

  #checkNew({ id, meta, own, head, tail, children = [] }: NewNode): void {
    if (typeof id !== "string" || !id) throw new VError("String node id is required");
    if (this.#has(id)) refuse("Node already exists", id);
    if (typeof meta !== "object" || meta === null) refuse("The node says nothing of its kind", id);
    for (const value of [own, head, tail]) checkUpdate({ path: [], value });
    for (const child of children) this.#checkNew(child);
  }

  #checkSplit(node: ReplicaNode, newId: string, { own, head, tail }: SplitProperties): void {
    this.#checkNew({ id: newId, meta: node.meta, own, head, tail });
    this.nodes.loadProperties(node);
  }

  /** The nodes that begin where the pieces of a text end. */
  #cutFrom(node: ReplicaNode | undefined): ReplicaNode[] {
    return node ? this.texts.nodesAfterPieces(node) : [];
  }

  #textsIn(node: ReplicaNode): ReplicaNode[] {
    return node.isText ? [node, ...this.texts.joinedWith(node)] : [];
  }

  #joinedWith(node: ReplicaNode): ReplicaNode[] {
    if (node.isText) return this.texts.joinedWith(node);
    const joined: ReplicaNode[] = [];
    for (let next = node.next; next && !next.exists; next = next.next) if (holderOf(next) === node) joined.push(next);
    return joined;
  }
}

/**
 * Whether all nodes between a text and `cutOff`, which was split off from it, were inserted after the split and by more
 * than one user. Ignores nodes from before the split, because a user who opened the document later doesn't know their
 * author.
 */
function isPartedByOthers(node: ReplicaNode, cutOff: ReplicaNode, cut: SplitChange, page?: string): boolean {
  let isOfOthers = false;
  for (let sibling: ReplicaNode | undefined = node; sibling; sibling = sibling.previousSibling) {
    const origin = originOf(sibling);
    if (origin === originOf(cutOff)) return isOfOthers;
    if (!origin.insertedBy?.knows(cut)) return false;
    isOfOthers ||= pageIdOf(origin.insertedBy.opId) !== page;
  }
  return false;
}

function withDifference(holder: ReplicaNode, difference: SplitProperties): SplitProperties {
  const valuesOf = (part: "own" | "head" | "tail") =>
    applyUpdate(holder[part]?.values, { path: [], value: difference[part] ?? {}, merge: true });
  return { own: valuesOf("own"), head: valuesOf("head"), tail: valuesOf("tail") };
}

function isSameKind(first: NodeMeta, second: NodeMeta): boolean {
  return Boolean(first.isText) === Boolean(second.isText) && Boolean(first.isLeaf) === Boolean(second.isLeaf);
}

/** Whether another user can have created the same node concurrently. */
function isNew(node: ReplicaNode): boolean {
  for (let above: ReplicaNode | undefined = node; above; above = above.parent) {
    if (above.insertedBy && !above.insertedBy.isPermanent) return true;
  }
  return false;
}
