import { measured } from "@zorvy/signals";
import { isEqual, VError } from "@zorvy/utils";
import type { Control } from "../controls/Control.ts";
import type { Reason } from "../controls/DeltaControl.ts";
import { eventOf, pageOf } from "../events/eventIds.ts";
import type { NodeMeta } from "../registry/NodeRegistry.ts";
import { AcceptChange } from "./AcceptChange.ts";
import type { CutChange, CutProperties } from "./CutChange.ts";
import { DeleteChange } from "./DeleteChange.ts";
import { InsertChange } from "./InsertChange.ts";
import { JoinChange } from "./JoinChange.ts";
import { MoveChange } from "./MoveChange.ts";
import { NeededNodes } from "./NeededNodes.ts";
import type { NewNode } from "./NodeStore.ts";
import {
  cutOffWith,
  deletedBetween,
  firstChildOf,
  lastChildOf,
  lastLeafBefore,
  originOf,
  previousLeft,
  replacedText,
  structuresAround,
} from "./nodesAround.ts";
import { PasteChange } from "./PasteChange.ts";
import type { PropertyHolder } from "./PropertyHolder.ts";
import { checkUpdate, type PropertyUpdate, recordsOn, withUpdate } from "./properties.ts";
import { proposalUpdateOf } from "./proposals.ts";
import type { Verdict } from "./RemovalChange.ts";
import { holderOf, isLeftDeep, placedNamesakeOf, type ReplicaNode } from "./ReplicaNode.ts";
import { ReturnChange } from "./ReturnChange.ts";
import { SplitChange } from "./SplitChange.ts";
import { SplitTextChange } from "./SplitTextChange.ts";
import { TextRank } from "./TextEntry.ts";
import type { TreeChange } from "./TreeChange.ts";
import { isLength, refuse, TreeContent } from "./TreeContent.ts";
import type { TreePlace } from "./TreeEditor.ts";
import { pathOfRecords, UpdateChange } from "./UpdateChange.ts";
import { WriteChange } from "./WriteChange.ts";

/**
 * A copy of a document that several users change at the same time. It is the same on all replicas that have the same events.
 *
 * Each operation is carried out in the version that its author saw, and returns what takes its effect back. One that can't be done
 * throws before it changes anything. Nodes are named by their ids, and so are the sentinels in front of the children of a node and
 * behind them.
 */
export class DocumentTree extends TreeContent {
  /** By nodes and ends: the proposals to remove them that the present event has taken back. Whoever accepts one does so first. */
  readonly #settled = new Map<string, readonly UpdateChange[]>();
  /** By nodes and ends: what has made them a part of a proposal, though they were there already. */
  readonly #proposing = new Map<string, readonly UpdateChange[]>();

  /**
   * To be called before the first operation of each event. Nodes that others have deleted can still show, as there is something in
   * them or nothing else beside them. From here on they are like all others, as they are for whoever loads the document now. They stay so
   * for as long as any event is in effect that knows them like that.
   */
  keepShown(opId: string): Control[] {
    this.#settled.clear();
    this.log.update();
    const { known, made } = this.shown.keep(opId);
    return [...known.map((change) => change.keepOn()), ...made.map((change) => this.#do(change))];
  }

  /** To be called once an event has undone another one. What that brings back counts as written by its author. */
  keepReturned(opId: string, undone: string): Control[] {
    this.log.update();
    const around = new Set([...this.texts.takeReturned()].flatMap(structuresAround));
    return around.size ? [this.#do(new WriteChange(opId, [], [...around], [], undone))] : [];
  }

  /** Adds a root that is part of the document from the start. */
  addRoot(root: NewNode): ReplicaNode {
    if (this.registry.getNode(root.id)) refuse("Root node already exists", root.id);
    const node = this.nodes.make(root);
    node.isRoot = true;
    return node;
  }

  /**
   * Puts a node behind another one, or at the start of a parent whose head is named. One that the document has moves there. A deleted
   * one comes back, also if it shows for lack of others. One that is only lent goes on counting as deleted, until somebody works on with it.
   */
  @measured("dtm-create")
  insert(opId: string, placeId: string, newNode: NewNode, isLent = false): Control[] {
    const place = this.findPlace(placeId);
    if (this.#has(newNode.id)) return this.move(opId, newNode.id, placeId);
    this.#checkNew(newNode);
    const replaced = newNode.meta.isText && replacedText(place, opId);
    return this.#put(opId, replaced ? { ...place, previous: replaced, next: undefined } : place, newNode, isLent);
  }

  #put(opId: string, place: TreePlace, newNode: NewNode, isLent = false): Control[] {
    const latest = this.registry.getNode(newNode.id);
    const deleted = latest && placedNamesakeOf(latest);
    if (deleted && isSameKind(deleted.meta, newNode.meta))
      return this.#bringBack(opId, deleted, place, newNode, isLent);
    const node = this.nodes.make(newNode);
    const leaves = this.nodes.contentOf(node).filter(({ isTree }) => !isTree);
    const letters = leaves.flatMap((leaf) => (leaf.isText ? this.texts.loadTyped(leaf, opId) : []));
    // A link or a comment begins with the text that was cut off for it.
    const isStart = node.meta.isMark && !node.meta.isEnd;
    const cutOff = isStart ? this.#cutBeside(place.previous) : [];
    // What is new and struck out stands for what its author moves away from there, wherever others move the one in front.
    const isCopy = this.marksOf(node, node.tail ? "tail" : "own").strike !== undefined;
    const behind = place.previous?.nextSibling;
    const next = isCopy ? behind : cutOff.find((text) => text === behind);
    const change = new InsertChange(opId, node, next ? { ...place, next } : place, leaves);
    if (leaves.some(({ isText, meta }) => (isText ? meta.text : !meta.isMark))) {
      change.writtenInto = structuresAround(place.parent);
    }
    return [...letters, this.#doAt(place, change)];
  }

  /** What others have written into the node since it was deleted stays there. */
  #bringBack(opId: string, node: ReplicaNode, place: TreePlace, newNode: NewNode, isLent: boolean): Control[] {
    this.nodes.knowProperties(node);
    const isInPlace =
      node.parent === place.parent && [node.previousSibling, previousLeft(node)].includes(place.previous);
    const properties = this.nodes.newPropertiesOf(newNode);
    const change = new ReturnChange(opId, node, properties, isInPlace ? undefined : place, isLent);
    if (newNode.meta.text) change.writtenInto = structuresAround(place.parent);
    const controls = [this.#doAt(place, change)];
    if (node.isText) return [...controls, ...this.texts.rewrite(node, newNode.meta.text ?? "", opId)];
    if (!node.isTree) return controls;
    const others = new Set(node.children());
    let previous: ReplicaNode | undefined;
    for (const child of this.nodes.newChildrenOf(newNode)) {
      controls.push(...this.#put(opId, { previous, parent: node, next: previous ? undefined : node.first }, child));
      previous = this.getNode(child.id)!;
      others.delete(previous);
    }
    // A deleted one that has only shown as the last one left is gone by now.
    for (const { id, exists } of others) if (exists) controls.push(...this.delete(opId, id));
    return controls;
  }

  move(opId: string, id: string, placeId: string): Control[] {
    const node = this.findChild(id);
    const place = this.findPlace(placeId);
    for (let above: ReplicaNode | undefined = place.parent; above; above = above.parent) {
      if (above === node) refuse("A node can't be moved into itself", id);
    }
    return place.previous === node ? [] : [this.#doAt(place, new MoveChange(opId, node, place), [node])];
  }

  /** To be called when a node is back from being cut out, and before it moves to where it was pasted. Others may have joined it meanwhile. */
  paste(opId: string, id: string): Control[] {
    const node = this.getNode(id);
    return node ? [this.#do(new PasteChange(opId, node), [node])] : [];
  }

  /** What is only rejected stays where somebody else accepts it meanwhile, and what was accepted is back once its author has undone it. */
  @measured("dtm-delete")
  delete(opId: string, id: string, verdict?: Verdict): Control[] {
    const node = this.findChild(id);
    const content = this.nodes.contentOf(node);
    const inner = [...content, ...[node, ...content].flatMap((part) => this.nodes.madeAlike(part))];
    const rejected = verdict === "reject" ? [node, ...node.children()] : [];
    // A text shows by itself where letters of it are back.
    const reasons = node.isText ? [] : this.#reasonsFor(verdict, node.id, node.own);
    const change = new DeleteChange(opId, node, inner, rejected, this.#cutFrom(node));
    const letters = inner.flatMap((leaf) =>
      leaf.isText ? this.texts.delete(leaf, 0, Number.POSITIVE_INFINITY, verdict) : [],
    );
    return [...letters, this.#do(change, [node, ...inner], reasons)];
  }

  /** Keeps a node with all in it, or the end that a tail stands for, though others reject that meanwhile. */
  accept(opId: string, id: string): Control[] {
    const [node, part] = this.findHolder(id);
    const inner = part === "own" ? this.nodes.contentOf(node) : [];
    const letters = inner.flatMap((leaf) => (leaf.isText ? this.texts.accept(leaf) : []));
    const accepted = [node, ...inner];
    const cut = part === "tail" && node.end !== undefined ? this.#cutOfEnd(node.end) : undefined;
    const made = [cut, ...accepted.map((one) => originOf(one).insertedBy)].filter((change) => change !== undefined);
    const change = new AcceptChange(opId, accepted, made);
    return [...letters, this.#do(change, [], this.#acceptedBehind(node, part, change))];
  }

  /**
   * Whoever accepts a new paragraph with the words at its start does so for these. Where their author takes them back who doesn't know of that, he only
   * proposes the paragraph again.
   */
  #acceptedBehind(node: ReplicaNode, part: "own" | "head" | "tail", change: TreeChange): Reason[] {
    const next = part === "tail" ? node.nextSibling : undefined;
    if (!next?.isTree) return [];
    this.nodes.knowContent(next);
    const isAccepted = ({ acceptedBy }: ReplicaNode) =>
      acceptedBy.some(({ opId }) => eventOf(opId) === eventOf(change.opId));
    const content = [...next.children()].filter(({ hasContent }) => hasContent);
    const end = content.findIndex((child) => !isAccepted(child));
    const words = end < 0 ? content : content.slice(0, end);
    return words.length ? [new NeededNodes(words, change)] : [];
  }

  insertText(opId: string, id: string, index: number, text: string): Control[] {
    const node = this.findText(id, index);
    if (typeof text !== "string") refuse("There is no text to insert", id);
    if (!text) return [];
    const letters = [this.texts.insert(node, index, text, opId)];
    const [parted, around] = [this.#partedBeside(node, pageOf(opId)), structuresAround(node)];
    const newText = isNew(node) ? node.texts! : [];
    if (!parted.length && !around.length && !newText.length) return letters;
    return [...letters, this.#do(new WriteChange(opId, parted, around, newText))];
  }

  deleteText(opId: string, id: string, index: number, length: number): Control[] {
    if (!isLength(length)) refuse("This is no length of a text", id);
    const node = this.findText(id, index);
    return this.texts.delete(node, index, length, undefined, opId);
  }

  /** Notes that the event deletes some of these letters since the others stand for them. Whoever was writing behind one goes on behind the others. */
  holdText(id: string, index: number, length: number): Control[] {
    if (!isLength(length)) refuse("This is no length of a text", id);
    return this.texts.hold(this.findText(id, index), index, length);
  }

  /** Lets an event name letters, which can be found by that through all that is merged. */
  nameText(id: string, index: number, length: number): Control[] {
    if (!isLength(length)) refuse("This is no length of a text", id);
    return this.texts.hold(this.findText(id, index), index, length, false);
  }

  deleteAllText(opId: string, id: string): Control[] {
    return this.texts.delete(this.findText(id, 0), 0, Number.POSITIVE_INFINITY, undefined, opId);
  }

  /** Parts a text from what others type at its end just now. That goes into the new node, which only shows once it has letters. */
  closeText(opId: string, id: string, newId: string, properties: CutProperties = {}): Control[] {
    const { length } = this.textOf(id);
    if (this.getNode(newId)?.deepExists) return [];
    const controls = this.splitText(opId, id, length, newId, properties, TextRank.MarkEnd);
    // Where the text was closed before, the new node may be a part of it at once.
    return this.getNode(newId)?.deepExists ? [...controls, ...this.delete(opId, newId)] : controls;
  }

  /**
   * Cuts a text node in two; the new one has the text from the index on. The rank tells whether what others type there just now goes into the
   * first one. Unless told otherwise, it only does where nothing is cut off.
   */
  @measured("dtm-split-text")
  splitText(
    opId: string,
    id: string,
    index: number,
    newId: string,
    properties: CutProperties = {},
    rank?: TextRank,
  ): Control[] {
    const node = this.findText(id, index);
    this.#checkCut(node, newId, properties);
    const text = this.texts.textOf(node);
    const reopened = this.#reopen(opId, node, newId, properties);
    if (reopened) {
      return [
        ...reopened,
        ...this.texts.correct(node, text.slice(0, index), opId),
        ...this.texts.correct(this.getNode(newId)!, text.slice(index), opId),
      ];
    }
    const change = new SplitTextChange(opId, this.nodes.makeHalf(node, newId), properties, node);
    change.cut = this.texts.cut(node, index, change, rank);
    return [this.#do(change, [node])];
  }

  /** Cuts the parent of a child in two in front of it. At a tail it makes an empty node behind the one that has the tail. */
  @measured("dtm-split")
  split(opId: string, nextId: string, newId: string, properties: CutProperties = {}): Control[] {
    const { identifier } = this.registry;
    const next = identifier.isTail(nextId) ? undefined : this.findChild(nextId);
    const parent = next ? next.parent! : this.findTree(identifier.parentOfHeadOrTail(nextId));
    if (parent.isRoot) refuse("A root can't be split", nextId);
    this.#checkCut(parent, newId, properties);
    this.nodes.knowContent(parent);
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
    const before = previous?.isText ? this.texts.lastOf(previous) : previous;
    const change = new SplitChange(opId, half, properties, parent, previous, before, next, marks, isAtEnd);
    return [this.#doAt({ previous, parent }, change, [parent])];
  }

  /**
   * A cut can give a node back that was joined or deleted, when operations don't say so. That one then stands behind the first half.
   * Nothing where the node is new.
   */
  #reopen(opId: string, holder: ReplicaNode, id: string, difference: CutProperties): Control[] | undefined {
    const latest = this.options.isRecognizing ? this.registry.getNode(id) : undefined;
    if (latest?.mergedInto && latest.joinedBy && !latest.joinedBy.isPermanent) {
      latest.joinedBy.discard();
      this.log.update();
      if (latest.deepExists) return holder.nextSibling === latest ? [] : this.move(opId, id, holder.id);
    }
    const deleted = latest && placedNamesakeOf(latest);
    if (!deleted) return undefined;
    for (const node of [holder, deleted]) this.nodes.knowProperties(node);
    const place = { previous: holder, parent: holder.parent!, next: undefined };
    return [this.#do(new ReturnChange(opId, deleted, withDifference(holder, difference), place), [holder])];
  }

  /**
   * Lets a node stay cut off for an event that writes there, though its author undoes the cut. What he has only proposed stays a proposal. Where he
   * has undone it already, something else parts the two for now: the cut itself stays undone, as it does where it is permanent.
   */
  keepCut(opId: string, id: string): Control[] {
    const half = this.getNode(id);
    const cut = half?.cutBy;
    if (!cut || cut.isPermanent) return [];
    if (!cut.exists) return [this.#do(new WriteChange(opId, [half], [], []))];
    const proposal = cut instanceof SplitChange ? cut.proposal : undefined;
    return proposal ? [cut.keepOn(), proposal.keepOn()] : [cut.keepOn()];
  }

  /** Joins a node with the next one. Where that settles the end between them, it can stay as it does when a node is deleted. */
  @measured("dtm-union")
  union(opId: string, id: string, nextId?: string, verdict?: Verdict): Control[] {
    const node = this.findChild(id);
    const next = node.nextSibling;
    if (!next) refuse("There is no next node to join", id);
    if (nextId !== undefined && next.id !== nextId) refuse("Another node follows this one", id);
    if (node.isText !== next.isText || node.isTree !== next.isTree || !(node.isText || node.isTree)) {
      refuse("These nodes can't be joined", id);
    }
    for (const half of [node, next]) {
      this.nodes.knowContent(half);
      if (half.isText) this.nodes.knowProperties(half);
    }
    const before = [node, ...deletedBetween(node, next)];
    const texts = [...before, next].flatMap((half) => this.#textsIn(half));
    const rejected = verdict === "reject" && node.isTree ? [node] : [];
    const reasons = node.end === undefined ? [] : this.#reasonsFor(verdict, node.end, node.tail);
    // The end of a copy that was struck out from the start goes with that, and nobody has accepted anything of the one that is there again then.
    const copied = verdict === "accept" && !reasons.length && node.end !== undefined && this.#insertionOf(node.end);
    if (copied) reasons.push(copied);
    const change = new JoinChange(opId, node, next, rejected, texts, verdict !== undefined);
    if (node.isText) this.texts.noteJoin(before, change);
    return [this.#do(change, [node], reasons)];
  }

  @measured("dtm-update")
  update(
    opId: string,
    id: string,
    path: readonly string[],
    value: unknown,
    merge = false,
    verdict?: Verdict,
  ): Control[] {
    const update: PropertyUpdate = { path, value, merge };
    checkUpdate(update);
    const [node, part] = this.findHolder(id);
    this.nodes.knowProperties(node);
    const { values } = node[part]!;
    const { ofEnds = [], proposals = [], groups } = this.options;
    const proposal = proposalUpdateOf(proposals, values, update);
    const needed = pathOfRecords(update, proposal);
    const records = recordsOn(values, needed.slice(0, needed.findLastIndex((key) => !groups?.has(key)) + 1), false);
    const isOfEnd =
      part === "tail" && (path[0] ? [path[0]] : Object.keys(value as object)).every((key) => ofEnds.includes(key));
    const end = isOfEnd ? node.end : undefined;
    const texts = this.#textsIn(node);
    const cutOff = this.#cutFrom(node);
    const gone = this.texts.goneIn(node);
    const proposed = end === undefined ? undefined : this.#proposedCut(opId, end, withUpdate(values, update));
    const change = new UpdateChange(opId, node, part, update, records, texts, cutOff, gone, end, proposal, proposed);
    if (proposed) proposed.proposal = change;
    const before = this.marksOf(node, part);
    const after = this.options.marksIn?.(withUpdate(values, update)) ?? {};
    const strikes = strikesIn(node[part]);
    const reasons: Reason[] = [];
    // An end loses the mark of a deletion before it goes, and has it again when it is back.
    if (verdict === "accept" && after.strike === undefined) reasons.push(...strikes.map(({ agreement }) => agreement));
    if (verdict === "accept" && before.proposal !== undefined && after.proposal === undefined)
      reasons.push(...this.#acceptedBehind(node, part, change));
    const controls = [this.#do(change, [node], reasons)];
    const { proposal: made, strike } = this.marksOf(node, part);
    if (before.proposal === undefined && made !== undefined) {
      controls.push(...this.texts.propose(node, change));
      if (!node.isText && !proposed) this.#noteProposed(end ?? id, change);
    }
    // What is said of a piece of a text may be made anew without a change.
    if (isEqual(strike, before.strike)) return controls;
    if (strike === undefined) {
      this.#settled.set(end ?? id, strikes);
      return [...controls, ...this.texts.unstrike(node)];
    }
    change.strike = strike;
    return [...controls, ...this.texts.strike(node, change, before.strike !== undefined)];
  }

  #noteProposed(id: string, change: UpdateChange): void {
    change.proposes = id;
    const others = this.#proposing.get(id)?.filter(({ isPermanent }) => !isPermanent) ?? [];
    this.#proposing.set(id, [...others, change]);
  }

  /**
   * What lets the removal of a node or an end have its effect only while it exists: the proposals to remove it, for who accepts that, or else those
   * that it is a part of.
   */
  #reasonsFor(verdict: Verdict | undefined, id: string, holder: PropertyHolder | undefined): Reason[] {
    if (verdict === "reject") return this.#proposing.get(id)?.filter(({ exists }) => exists) ?? [];
    if (!verdict) return [];
    return [...strikesIn(holder), ...(this.#settled.get(id) ?? [])].map(({ agreement }) => agreement);
  }

  /** What has made an end, if the same event says now that this is only proposed. */
  #proposedCut(opId: string, end: string, marks: unknown): SplitChange | undefined {
    if (this.options.marksIn?.(marks).proposal === undefined) return undefined;
    const cut = this.#cutOfEnd(end);
    return cut && eventOf(cut.opId) === eventOf(opId) ? cut : undefined;
  }

  /** What has put an end there with its node, if that can still be undone. */
  #insertionOf(end: string): InsertChange | undefined {
    const change = this.nodes.get(this.registry.identifier.parentOfHeadOrTail(end))?.insertedBy;
    return change instanceof InsertChange && !change.isPermanent ? change : undefined;
  }

  /** What has made an end, unless that came with its node. */
  #cutOfEnd(end: string): SplitChange | undefined {
    const cut = this.nodes.get(this.registry.identifier.parentOfHeadOrTail(end))?.cutBy;
    return cut instanceof SplitChange ? cut : undefined;
  }

  /** Does a change that puts something behind a node. */
  #doAt(
    { previous, parent }: Pick<TreePlace, "previous" | "parent">,
    change: TreeChange,
    named: readonly ReplicaNode[] = [],
  ): Control {
    const parted = previous
      ? this.#partedBeside(previous, change instanceof SplitChange ? undefined : pageOf(change.opId))
      : [];
    const next = previous?.isTree ? previous.nextSibling : previous ? undefined : firstChildOf(parent);
    change.parted = [...this.#cutBeside(previous ?? lastLeafBefore(parent)), ...cutOffWith(next), ...parted];
    return this.#do(change, [...named, previous]);
  }

  /** What was cut off from the text in front of a place. Where only marks part the two, such as the start of a comment, that was for these. */
  #cutBeside(previous: ReplicaNode | undefined): ReplicaNode[] {
    let text = previous;
    while (text?.meta.isMark) text = text.previous;
    if (!text?.isTree) return this.#cutFrom(text);
    const { nextSibling: next } = text;
    return next?.cutBy ? [...this.#cutBeside(lastChildOf(text)), next] : [];
  }

  /**
   * What was cut off from the texts in front of nodes that others have put there: it stays cut off, also when they take all that back. Whoever
   * takes back a node of his own has taken back what he has put there since, but not a cut that stays for who has written behind it.
   */
  #partedBeside(node: ReplicaNode, page?: string): ReplicaNode[] {
    const parted = new Set<ReplicaNode>();
    const between: TreeChange[] = [];
    let isOfOthers = false;
    for (let sibling: ReplicaNode | undefined = node; sibling; sibling = sibling.previousSibling) {
      const { insertedBy } = originOf(sibling);
      if (!insertedBy) break;
      between.push(insertedBy);
      isOfOthers ||= pageOf(insertedBy.opId) !== page;
      if (!isOfOthers) continue;
      // That may be in the paragraph in front, or deleted for now. What was there before a cut tells nothing of who has put it there, here as well.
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

  /** The change names these nodes as its author sees them now. It has its effect only while all reasons exist. */
  #do(change: TreeChange, named: readonly (ReplicaNode | undefined)[] = [], reasons?: readonly Reason[]): Control {
    const joined = new Map<ReplicaNode, readonly ReplicaNode[]>();
    for (const node of named) {
      const others = node ? this.#joinedWith(node) : [];
      if (others.length) joined.set(node!, others);
    }
    if (joined.size) change.joined = joined;
    const texts = named.filter((node) => node?.isText) as ReplicaNode[];
    for (const text of texts) this.nodes.knowContent(text);
    if (texts.length) change.texts = new Map(texts.map((text) => [text, this.texts.rangesOf(text)]));
    this.log.add(change);
    const control = change.increment(reasons);
    this.log.update();
    return control;
  }

  #has(id: string): boolean {
    const node = this.getNode(id);
    return node !== undefined && isLeftDeep(node);
  }

  #checkNew({ id, meta, own, head, tail, children = [] }: NewNode): void {
    if (typeof id !== "string" || !id) throw new VError("String node id is required");
    if (this.#has(id)) refuse("Node already exists", id);
    if (typeof meta !== "object" || meta === null) refuse("The node says nothing of its kind", id);
    for (const value of [own, head, tail]) checkUpdate({ path: [], value });
    for (const child of children) this.#checkNew(child);
  }

  #checkCut(node: ReplicaNode, newId: string, { own, head, tail }: CutProperties): void {
    this.#checkNew({ id: newId, meta: node.meta, own, head, tail });
    this.nodes.knowProperties(node);
  }

  /** The nodes that begin where the pieces of a text end. */
  #cutFrom(node: ReplicaNode | undefined): ReplicaNode[] {
    return node ? this.texts.nodesBehind(node) : [];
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
 * Whether all that stands between a text and what was cut off from it, up to a node, was put there since, and not by one user alone. What was there
 * before the cut tells nothing: whoever has opened the document later doesn't know who has put it there.
 */
function isPartedByOthers(node: ReplicaNode, cutOff: ReplicaNode, cut: CutChange, page?: string): boolean {
  let isOfOthers = false;
  for (let sibling: ReplicaNode | undefined = node; sibling; sibling = sibling.previousSibling) {
    const origin = originOf(sibling);
    if (origin === originOf(cutOff)) return isOfOthers;
    if (!origin.insertedBy?.knows(cut)) return false;
    isOfOthers ||= pageOf(origin.insertedBy.opId) !== page;
  }
  return false;
}

function withDifference(holder: ReplicaNode, difference: CutProperties): CutProperties {
  const valuesOf = (part: "own" | "head" | "tail") =>
    withUpdate(holder[part]?.values, { path: [], value: difference[part] ?? {}, merge: true });
  return { own: valuesOf("own"), head: valuesOf("head"), tail: valuesOf("tail") };
}

function isSameKind(first: NodeMeta, second: NodeMeta): boolean {
  return Boolean(first.isText) === Boolean(second.isText) && Boolean(first.isLeaf) === Boolean(second.isLeaf);
}

/** The proposals to remove a node or an end that nobody has taken back, or made anew, who knew of them. */
function strikesIn(holder: PropertyHolder | undefined): UpdateChange[] {
  const proposed = holder?.proposed ?? [];
  return [...new Set(proposed.flatMap(({ by }) => (by instanceof UpdateChange && by.strike !== undefined ? by : [])))];
}

/** Whether others can have made the same node without knowing of this one. */
function isNew(node: ReplicaNode): boolean {
  for (let above: ReplicaNode | undefined = node; above; above = above.parent) {
    if (above.insertedBy && !above.insertedBy.isPermanent) return true;
  }
  return false;
}
