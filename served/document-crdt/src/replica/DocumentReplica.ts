import {
  applyDifference,
  convertToSecondHalf,
  type NodeRef,
  renewRevisionIds,
  type TreeInstruction,
  TreeOp,
  toData,
} from "@zorvy/document-editor/editing";
import { type Control, DocumentTree, holderOf, type Replica, type ReplicaNode } from "@zorvy/egwalker";
import { idGenerator } from "@zorvy/signals";
import { deriveId, isPlainObject, nestedDifference, plainCopy, type Task, VError } from "@zorvy/utils";
import { modelNodeRegistry, type Snapshot } from "@zorvy/zizove";
import { checkInstruction, createdNodesOf, type DocumentStructure } from "./checkInstruction.ts";
import type { NodeKind } from "./classifySnapshot.ts";
import { MergedCellRepair } from "./MergedCellRepair.ts";
import { type MergedDocument, ModelUpdate } from "./ModelUpdate.ts";
import { PositionTracker } from "./PositionTracker.ts";
import { isRepair } from "./repairs.ts";
import { referencesToStories, StoredDocument, storiesIn, storiesToReferences } from "./StoredDocument.ts";
import { TableColumnRepair } from "./TableColumnRepair.ts";
import { TextEndRepair } from "./TextEndRepair.ts";

/**
 * Records that only contain formatting. Undoing the creation of such a record keeps formatting that other users have
 * set in it.
 */
const FORMATS: ReadonlySet<string> = new Set([
  "styles",
  "ownStyles",
  "rPr",
  "pPr",
  "tblPr",
  "trPr",
  "tcPr",
  "tcBorders",
  "ind",
  "spacing",
]);

/**
 * The document as events change it. Only contains the parts that events have reached; the model has the others. Equal
 * to the model between commands, except for the last undo step, which may still be extended.
 */
export class DocumentReplica implements Replica<TreeInstruction, never>, MergedDocument {
  readonly stored = new StoredDocument();
  readonly #columns: TableColumnRepair;
  readonly #covered = new MergedCellRepair();
  readonly #ends: TextEndRepair;
  readonly places: PositionTracker;
  readonly #tree: DocumentTree;
  /** Whether the latest event only deletes, without a replacement. */
  #onlyTakes = false;
  /** The parents from which the latest event has deleted. */
  readonly #takenFrom = new Set<ReplicaNode | undefined>();
  readonly #nodes: DocumentStructure = {
    typeOf: (id) => (this.#tree.getNode(id)?.meta as NodeKind | undefined)?.typeName,
    parentOf: (id) => this.#tree.getNode(id)?.parent?.id,
    isThere: (id) => this.#tree.getNode(id)?.deepExists ?? false,
  };
  #isAdopting = false;
  /** The nodes that merges have changed since the last repair. */
  readonly #merged = new Set<NodeRef>();
  /**
   * Headers, footers and comments that the model got after the latest event. The next event has their initial content.
   */
  readonly #newStories = new Set<NodeRef>();

  readonly ordersReplies: boolean;

  constructor(private readonly isRecognizing = false) {
    const { stored } = this;
    // A server that stores commands has put them into a fixed order.
    this.ordersReplies = !isRecognizing;
    this.#tree = new DocumentTree({
      model: stored,
      properties: stored,
      identifier: idGenerator,
      isRecognizing,
      ofPiece: (properties, id) => renewRevisionIds(id, properties as Snapshot | undefined),
      groups: FORMATS,
      ofEnds: ["ins", "del"],
    });
    this.#columns = new TableColumnRepair(this.#tree, stored);
    this.#ends = new TextEndRepair(this.#tree, this);
    this.places = new PositionTracker(this.#tree, (id) => this.#loadNode(id));
  }

  /** Returns the next instructions to give all rows of a table the same columns, and each text a last paragraph. */
  findRepairs(): TreeInstruction[] {
    const misfits = [...this.#columns.findRepairs(), ...this.#ends.findRepairs()];
    if (misfits.length) return misfits;
    const merged = [...this.#merged];
    this.#merged.clear();
    return this.#covered.findRepairs(merged);
  }

  /** Registers texts of the stored document without a last paragraph. */
  noteOpenTexts(texts: readonly NodeRef[]): void {
    this.#ends.noteStored(texts);
  }

  /** Loads the parts from the model that an instruction is about to change. */
  load(instruction: TreeInstruction): void {
    const [op, id, other] = instruction;
    if (typeof id !== "string") return;
    this.#find(instruction);
    this.noteStories(instruction);
    const changed = {
      [TreeOp.Update]: [idGenerator.parentOfHeadOrTail(id)],
      [TreeOp.Split]: [modelNodeRegistry.get(id)?.parent?._id],
      [TreeOp.SplitText]: [id],
      // A join also removes the second node.
      [TreeOp.Union]: [id, other],
    }[op as number] as (NodeRef | undefined)[] | undefined;
    for (const holder of changed ?? []) if (holder && this.#tree.getNode(holder)?.deepExists) this.#tree.load(holder);
  }

  /** Must be called again when the user extends a step after the replica has got its last event. */
  noteStories([op, , , value]: TreeInstruction): void {
    if (op === TreeOp.Update) for (const { _id } of storiesIn(value)) this.#newStories.add(_id);
  }

  /**
   * Must be called before events of other users are applied. They may create nodes with existing ids, which all
   * replicas must detect, whichever parts they have loaded.
   */
  loadNamesakes(instructions: readonly TreeInstruction[]): void {
    this.#newStories.clear();
    for (const { _id } of instructions.flatMap(createdNodesOf))
      if (modelNodeRegistry.get(_id)?.hasRoot) this.#loadNode(_id);
  }

  /** Stores the second of two nodes before they are joined, because it may be restored. */
  storeJoined([op, id]: TreeInstruction): void {
    if (op === TreeOp.Union) this.stored.keep(toData(modelNodeRegistry.get(id)!.nextSibling!));
  }

  /** Stores removed nodes, which may be restored when the model no longer has them. */
  storeRemoved(rollback: TreeInstruction): void {
    if (rollback[0] === TreeOp.Insert) this.stored.keep(rollback[2], true);
    if (rollback[0] === TreeOp.Update) for (const story of storiesIn(rollback[3])) this.stored.keep(story, true);
  }

  begin(opId: string, instructions: readonly TreeInstruction[]): readonly Control[] {
    this.#takenFrom.clear();
    this.#onlyTakes = instructions.every(([op]) => [TreeOp.Delete, TreeOp.Empty].includes(op));
    // Neither means that a user continues working in deleted nodes.
    return this.#isAdopting || isRepair(opId) ? [] : this.#tree.keepShownNodes(opId);
  }

  /**
   * Adds an event that the model already shows. Other replicas lack it, so it doesn't keep nodes that are deleted for
   * them.
   */
  adopt<Result>(work: () => Result): Result {
    this.#isAdopting = true;
    try {
      return work();
    } finally {
      this.#isAdopting = false;
    }
  }

  apply(instruction: TreeInstruction, opId: string): readonly Control[] {
    this.#find(instruction);
    checkInstruction(instruction, this.#nodes);
    this.#columns.note(instruction, opId);
    this.#ends.note(instruction, opId);
    this.#covered.note(instruction);
    const tree = this.#tree;
    switch (instruction[0]) {
      case TreeOp.Insert: {
        const [, target, snapshot] = instruction;
        this.#keepNew(snapshot);
        const node = { id: snapshot._id, meta: this.stored.getMeta(snapshot._id) };
        const closed = node.meta.isEnd && this.isText(target) ? this.#closeText(target, node.id, opId) : [];
        return [...closed, ...tree.insert(opId, target, node, isRepair(opId))];
      }
      case TreeOp.Delete:
        // Recognised insertions restore it without help.
        if (this.#onlyTakes && !this.isRecognizing) this.#takeFromParent(this.#node(instruction[1]));
        return tree.delete(opId, instruction[1]);
      case TreeOp.Move:
        return tree.move(opId, instruction[1], instruction[2]);
      case TreeOp.Update:
        return this.#update(instruction[1], instruction[2], instruction[3], opId);
      case TreeOp.Split: {
        const [, first, id, data] = instruction;
        const parent = tree.getNode(first)?.parent?.id ?? idGenerator.parentOfHeadOrTail(first);
        return tree.split(opId, first, id, this.#secondHalfOf(parent, id, data));
      }
      case TreeOp.SplitText: {
        const [, node, id, offset, data] = instruction;
        return tree.splitText(opId, node, offset, id, this.#secondHalfOf(node, id, data));
      }
      case TreeOp.Union:
        return tree.union(opId, instruction[1], instruction[2]);
      case TreeOp.InsertText:
        return tree.insertText(opId, instruction[1], instruction[2], instruction[3]);
      case TreeOp.DeleteText:
        return tree.deleteText(opId, instruction[1], instruction[2], instruction[3]);
      case TreeOp.DeleteTextAll:
        return tree.deleteAllText(opId, instruction[1]);
      default:
        return [];
    }
  }

  /** Registers what instructions have changed in the model, which may now differ from the replica. */
  noteChanged(instructions: readonly TreeInstruction[]): void {
    const { changes } = this.#tree.registry;
    for (const instruction of instructions) {
      for (const id of [instruction[1], instruction[2], (instruction[2] as Snapshot | undefined)?._id]) {
        const node = typeof id === "string" ? this.#tree.getNode(id) : undefined;
        if (node?.isText) changes.registerText(node.id);
        if (node?.parent) changes.registerNode(node.id);
      }
    }
  }

  /** Must be called when the model already has all changes. */
  commit(): void {
    this.#tree.commit();
  }

  /**
   * Updates the model from the replica. With `isCompared`, compares with the current model instead of the last commit.
   */
  updateModel(handle: (instruction: TreeInstruction) => void, isCompared = false): void {
    const { nodes, texts } = this.#tree.takeChanges();
    const properties = new Map(
      Array.from(this.#tree.changedProperties(), ([id, before, now]) => [
        id,
        [isCompared ? undefined : before, now] as [Snapshot | undefined, Snapshot],
      ]),
    );
    for (const id of [...nodes, ...texts, ...properties.keys()]) this.#merged.add(id);
    new ModelUpdate(this, { nodes, texts, properties }, handle).run();
    this.#tree.commit();
  }

  /** Not used: `updateModel` does this. */
  changes(): never[] {
    return [];
  }

  *commitDeferred(): Task<void> {}

  updateDeferred(): Task<void> {
    this.#newStories.clear();
    return this.#tree.updateDeferred();
  }

  isShown(id: NodeRef): boolean {
    const node = this.#tree.getNode(id);
    if (!node?.deepExists) return false;
    let root = node;
    while (root.parent) root = root.parent;
    return modelNodeRegistry.hasInModel(root.id);
  }

  previousOf(id: NodeRef): NodeRef {
    const node = this.#node(id);
    return node.previousSibling?.id ?? idGenerator.head(node.parent!.id);
  }

  parentOf(id: NodeRef): NodeRef | undefined {
    return this.#node(id).parent?.id;
  }

  holderOf(id: NodeRef): NodeRef | undefined {
    const node = this.#tree.getNode(id);
    return node?.mergedInto && holderOf(node).id;
  }

  /** Whether the replica has a node with this id, deleted or not. */
  knows(id: NodeRef): boolean {
    return this.#tree.getNode(id) !== undefined;
  }

  isText(id: NodeRef): boolean {
    return this.#tree.getNode(id)?.isText ?? false;
  }

  *childrenOf(id: NodeRef): Iterable<NodeRef> {
    for (const child of this.#node(id).children()) yield child.id;
  }

  textOf(id: NodeRef): string {
    return this.#tree.textOf(id);
  }

  propertiesOf(id: NodeRef): Snapshot {
    return this.#tree.propertiesOf(id) as Snapshot;
  }

  withWholeStories(value: unknown): unknown {
    return referencesToStories(value, (story) => this.snapshotOf(story, () => true));
  }

  snapshotOf(id: NodeRef, isIncluded = (child: NodeRef) => !modelNodeRegistry.hasInModel(child)): Snapshot {
    const node = this.#tree.getNode(id);
    if (!node) return this.stored.snapshot(id);
    const wholeOf = (holder: NodeRef) => this.withWholeStories(this.propertiesOf(holder)) as Snapshot;
    const snapshot: Snapshot = { ...wholeOf(id), _id: id };
    if (node.isText) return { ...snapshot, value: this.textOf(id) };
    if (!node.isTree) return snapshot;
    const children = node.hasChildren ? this.childrenOf(id) : this.stored.children(id);
    return {
      ...snapshot,
      head: wholeOf(idGenerator.head(id)),
      tail: wholeOf(idGenerator.tail(id)),
      children: [...children].filter(isIncluded).map((child) => this.snapshotOf(child, isIncluded)),
    };
  }

  /** Stores a new node. Other users may have concurrently created the same one with other properties. */
  #keepNew(snapshot: Snapshot): void {
    const keepOlder = ({ _id, children = [] }: Snapshot) => {
      this.#tree.keepProperties(_id);
      children.forEach(keepOlder);
    };
    keepOlder(snapshot);
    this.stored.keep(snapshot);
  }

  /** Keeps concurrent typing at the end of a text out of a link or comment that ends there. */
  #closeText(id: NodeRef, end: NodeRef, opId: string): readonly Control[] {
    const rest = deriveId(id, end);
    return this.#tree.closeText(opId, id, rest, this.#secondHalfOf(id, rest, undefined));
  }

  #update(id: NodeRef, path: readonly string[], value: unknown, opId: string): Control[] {
    for (const story of storiesIn(value)) this.stored.keep(story);
    const [key, ...above] = [...path].reverse();
    // The value replaces the one at the path.
    const members = key === undefined ? storiesToReferences(value) : { [key]: storiesToReferences(value) };
    above.reverse();
    return this.#tree.update(opId, id, above, members);
  }

  /** Returns the properties in which the second half of a split node differs from the first. */
  #secondHalfOf(id: NodeRef, newId: NodeRef, difference: Snapshot | undefined) {
    const { isTree } = this.#node(id);
    // Revisions always get a new id. That isn't a difference, because a revision may be gone or restored when the split
    // is redone.
    const ofHalf = (holder: NodeRef) => applyDifference(renewRevisionIds(newId, this.propertiesOf(holder))!, undefined);
    const before = ofHalf(id);
    if (isTree) {
      before.head = ofHalf(idGenerator.head(id));
      before.tail = ofHalf(idGenerator.tail(id));
    }
    const after = applyDifference(convertToSecondHalf(plainCopy(before), newId), difference);
    const { head, tail, ...own } = nestedDifference(before, after, isRecord) ?? {};
    return { own, ...(isTree && { head, tail }) };
  }

  /** If one event deletes all children, the last one is kept without its text. */
  #takeFromParent(node: ReplicaNode): void {
    if (!this.#takenFrom.has(node.parent) && isOnlyOne(node)) {
      throw new VError("The only section, paragraph, row or cell stays", { additional: { id: node.id } });
    }
    this.#takenFrom.add(node.parent);
  }

  #node(id: NodeRef): ReplicaNode {
    return this.#tree.getNode(id)!;
  }

  #find([op, id, other]: TreeInstruction): void {
    if (typeof id === "string") this.#loadNode(id);
    if (op === TreeOp.Move || (op === TreeOp.Union && other !== undefined)) this.#loadNode(other as NodeRef);
  }

  /**
   * Loads everything that is needed to find a node. Returns `undefined` for a node of the last step, which the replica
   * doesn't have yet.
   */
  #loadNode(id: NodeRef): ReplicaNode | undefined {
    const tree = this.#tree;
    const way: NodeRef[] = [];
    let known: NodeRef | undefined = idGenerator.parentOfHeadOrTail(id);
    for (; known !== undefined && !tree.getNode(known); known = this.stored.parentOf(known)) way.push(known);
    if (known === undefined) {
      known = way.pop()!;
      if (this.#newStories.has(known)) return undefined;
      tree.addRoot({ id: known, meta: this.stored.getMeta(known) });
    }
    // The last step may have recreated a deleted node.
    while (way.length && tree.getNode(known)?.deepExists) {
      tree.loadContent(known);
      known = way.pop()!;
    }
    // An insertion at the end needs its children.
    if (known !== id && tree.getNode(known)?.deepExists) tree.loadContent(known);
    return tree.getNode(known);
  }
}

/** Whether a node is the last required child of its parent. */
function isOnlyOne(node: ReplicaNode): boolean {
  if (!node.meta.isNeeded) return false;
  for (const way of ["nextSibling", "previousSibling"] as const) {
    for (let other = node[way]; other; other = other[way]) if (other.meta.isNeeded) return false;
  }
  return true;
}

function isRecord(value: unknown): boolean {
  return isPlainObject(value) && !value.__primitive;
}
