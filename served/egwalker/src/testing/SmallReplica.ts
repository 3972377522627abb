/*
 * Keeps a document tree beside a small document: operations change the tree, and the difference
 * between the two then becomes a list of steps for the document. The tree is filled from the
 * document at construction. After that, the methods here only read the document to compare it with
 * the tree, so the caller has to carry out the steps, in their order, before it asks for the next
 * ones. Snapshots are taken from the tree and thus don't depend on whether the document has caught
 * up.
 */
import { type Task, VError } from "@zorvy/utils";
import type { Control } from "../controls/Control.ts";
import { type Op, OpKind } from "../events/EditEvent.ts";
import type { Replica } from "../executor/CommandExecutor.ts";
import { DocumentTree } from "../nodes/DocumentTree.ts";
import type { ReplicaNode } from "../nodes/ReplicaNode.ts";
import type { CollectionType } from "../sequences/createSequence.ts";
import type { SmallDocument } from "./SmallDocument.ts";
import { makeSnapshot, type NodeSnapshot, type NodeType, type Properties } from "./SmallNode.ts";

const operations = [
  "insert",
  "move",
  "delete",
  "insertText",
  "deleteText",
  "deleteAllText",
  "splitText",
  "split",
  "union",
  "update",
] as const;

type Operations = Pick<DocumentTree, (typeof operations)[number]>;

/** The name of an operation and its arguments, such as `["insertText", "qix:…", 3, "abc"]`. */
export type DocumentOp = {
  /**
   * Takes the parameters of each tree method without the leading `opId`, which `apply` supplies
   * itself. A method of another shape becomes `never` and so drops out of the union.
   */
  [Name in keyof Operations]: Operations[Name] extends (opId: string, ...rest: infer Rest) => Control[]
    ? readonly [Name, ...Rest]
    : never;
}[keyof Operations];

/** Applies events to the tree of a small document, and reports how to update the document. */
export class SmallReplica implements Replica<DocumentOp> {
  readonly tree: DocumentTree;

  constructor(
    private readonly document: SmallDocument,
    collectionType?: CollectionType,
  ) {
    this.tree = new DocumentTree({ model: document, properties: document, collectionType });
    const { id } = document.root;
    this.tree.addRoot({ id, meta: document.getMeta(id) });
    const ids = [id];
    // The array grows while the loop runs over it, so the children that one node adds are visited
    // later in the same loop, until every level of the document is loaded.
    for (const known of ids) ids.push(...Array.from(this.tree.load(known).children(), (child) => child.id));
  }

  begin(opId: string): Control[] {
    return this.tree.keepShownNodes(opId);
  }

  apply([name, ...values]: DocumentOp, opId: string): Control[] {
    // The type isn't enough here, because events can arrive as parsed JSON. Without this check,
    // any other member name of the tree would be looked up and called.
    if (!operations.includes(name)) throw new VError("Unknown operation", { additional: { name } });
    return (this.tree[name] as (opId: string, ...values: unknown[]) => Control[])(opId, ...values);
  }

  updateDeferred(): Task<void> {
    return this.tree.updateDeferred();
  }

  /**
   * Returns the steps that update the document: first inserted and moved nodes, parents first and each after the
   * sibling or head that it names, then deleted nodes, and last text and properties.
   */
  changes(): Op[] {
    const { nodes, texts } = this.tree.takeChanges();
    const steps: Op[] = [];
    const inserted = new Set<string>();
    for (const parent of this.#parentsOf(nodes)) this.#placeChildren(parent, nodes, steps, inserted);
    // Deletions come after the moves, so a node that was moved out of a deleted parent has already
    // left it when the parent goes.
    for (const id of nodes) if (this.#isTopmostGone(id)) steps.push([OpKind.Delete, id]);
    for (const id of new Set([...inserted, ...texts])) {
      const node = this.tree.getNode(id);
      if (!node?.isText || !node.deepExists) continue;
      const text = this.tree.textOf(id);
      // The document doesn't have an inserted node yet, so its text is compared with the empty
      // string instead of being looked up.
      if (text !== (inserted.has(id) ? "" : this.document.getNode(id).text)) steps.push([OpKind.SetText, id, text]);
    }
    for (const id of inserted) steps.push(...this.#propertiesOf(id));
    for (const [id, , now] of this.tree.changedProperties()) {
      const nodeId = this.tree.registry.identifier.parentOfHeadOrTail(id);
      // Inserted nodes are skipped because the loop above has already reported all their
      // properties. The id may be that of a head or tail, so the check is made on the node it
      // belongs to.
      if (!inserted.has(nodeId) && this.tree.getNode(nodeId)?.deepExists) steps.push([OpKind.Update, id, now]);
    }
    return steps;
  }

  /** Returns the document as the replica has it. */
  snap(id = this.document.root.id): NodeSnapshot {
    const node = this.tree.getNode(id)!;
    const [properties, head, tail] = [node.own, node.head, node.tail].map(
      (holder) => holder && (this.tree.propertiesOf(holder.id) as Properties),
    );
    const children = Array.from(node.children(), (child) => this.snap(child.id));
    const text = node.isText ? this.tree.textOf(id) : "";
    return makeSnapshot(node.meta.type as NodeType, id, { text, children, properties, head, tail });
  }

  /**
   * Runs in two parts: the first resumption stops at the `yield`, and only the next one commits
   * the tree.
   */
  *commitDeferred(): Task<void> {
    yield;
    this.tree.commit();
  }

  /** Returns the nodes whose children may have changed, each after its ancestors. */
  #parentsOf(ids: Iterable<string>): ReplicaNode[] {
    const depths = new Map<ReplicaNode, number>();
    for (const id of ids) {
      const node = this.tree.getNode(id);
      if (node?.parent && node.deepExists) depths.set(node.parent, depthOf(node.parent));
    }
    // Outer parents have to come first: placing their children may insert a whole subtree, and
    // `#placeChildren` then skips the parents inside it.
    return [...depths.keys()].sort((a, b) => depths.get(a)! - depths.get(b)!);
  }

  /**
   * Walks the children in their new order, with `next` as the first shown place not yet passed. If
   * the document shows a, b, c and the tree has c, a, b with c changed, then c is at place 2,
   * beyond 0, and is moved to the head, while a and b match 0 and 1 and stay. Had c been kept,
   * `next` would be 3, and both a and b would need a move.
   */
  #placeChildren(parent: ReplicaNode, changed: ReadonlySet<string>, steps: Op[], inserted: Set<string>): void {
    if (inserted.has(parent.id)) return;
    const children = [...parent.children()];
    const here = new Set(children.map((child) => child.id));
    // Children that have left this parent are filtered out first, so that they leave no gaps in
    // the places.
    const shown = this.document.children(parent.id).filter((id) => here.has(id));
    const places = new Map(shown.map((id, place) => [id, place]));
    let next = 0;
    let previous = this.tree.registry.identifier.head(parent.id);
    for (const child of children) {
      const place = places.get(child.id);
      // Unchanged children keep their position, so only the children between them are moved.
      if (place !== undefined && (place === next || (place > next && !changed.has(child.id)))) next = place + 1;
      else this.#place(child, previous, steps, inserted);
      previous = child.id;
    }
  }

  /** Reports the move of a node, or its insertion with all its content. */
  #place(node: ReplicaNode, previous: string, steps: Op[], inserted: Set<string>): void {
    if (this.document.has(node.id)) {
      steps.push([OpKind.Move, node.id, previous]);
      return;
    }
    // The insertion is reported before the walk through the children, as they name this node or
    // its head. A child that the document already shows elsewhere becomes a move into the new
    // node.
    steps.push([OpKind.Insert, node.id, previous, node.meta]);
    inserted.add(node.id);
    let before = this.tree.registry.identifier.head(node.id);
    for (const child of this.tree.load(node.id).children()) {
      this.#place(child, before, steps, inserted);
      before = child.id;
    }
  }

  #isTopmostGone(id: string): boolean {
    if (!this.document.has(id) || this.tree.getNode(id)?.deepExists) return false;
    const { parent } = this.document.getNode(id);
    // A node whose shown parent is gone too gets no step of its own. A parent that the tree
    // doesn't know counts as present here, because `undefined` differs from `false`.
    return !parent || this.tree.getNode(parent.id)?.deepExists !== false;
  }

  #propertiesOf(id: string): Op[] {
    const { own, head, tail } = this.tree.getNode(id)!;
    return [own, head, tail].flatMap((holder): Op[] => {
      const values = holder && this.tree.propertiesOf(holder.id);
      return values && Object.keys(values).length ? [[OpKind.Update, holder.id, values]] : [];
    });
  }
}

function depthOf(node: ReplicaNode): number {
  let depth = 0;
  for (let parent = node.parent; parent; parent = parent.parent) depth++;
  return depth;
}
