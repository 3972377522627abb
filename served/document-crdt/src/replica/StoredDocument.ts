import { type NodeRef, propertiesOf, REMOVED, toData } from "@zorvy/document-editor/editing";
import { idGenerator } from "@zorvy/signals";
import { isPlainObject, VError } from "@zorvy/utils";
import { type ModelTreeNode, modelNodeRegistry, type Snapshot, TextIdentity } from "@zorvy/zizove";
import { classifySnapshot, isStory, type NodeKind } from "./classifySnapshot.ts";

/** Refers to a header, footer or comment. */
interface StoryReference {
  readonly _id: NodeRef;
  readonly _typeName: string;
  readonly __primitive: true;
}

/**
 * Provides the stored content of a document when an event first reaches it: from the model if it is unchanged, or else
 * as it was when it was inserted or deleted.
 */
export class StoredDocument {
  /** Each node as it was before the first event in it. */
  readonly #kept = new Map<NodeRef, Snapshot>();
  readonly #parents = new Map<NodeRef, NodeRef>();

  /**
   * Stores a node with its content. A removed node may include edits that the replica doesn't have yet, so an earlier
   * snapshot of it is kept.
   */
  keep(snapshot: Snapshot, isRemoved = false): void {
    const waiting = [snapshot];
    for (let record = waiting.pop(); record; record = waiting.pop()) {
      const { children = [], ...properties } = record;
      if (!isRemoved || !this.#kept.has(record._id)) this.#kept.set(record._id, record);
      for (const child of children) this.#parents.set(child._id, record._id);
      waiting.push(...children, ...storiesIn(Object.values(properties)));
    }
  }

  /** `undefined` for the root of a story. */
  parentOf(id: NodeRef): NodeRef | undefined {
    const isGone = this.#kept.has(id) && !modelNodeRegistry.get(id)?.hasRoot;
    return this.#parents.get(id) ?? (isGone ? undefined : liveNode(id).parent?._id);
  }

  children(id: NodeRef): NodeRef[] {
    const kept = this.#kept.get(id);
    if (kept) return (kept.children ?? []).map((child: Snapshot) => child._id);
    const { head, tail } = liveNode(id);
    const ids: NodeRef[] = [];
    for (let child = head?.nextSibling; child && child !== tail; child = child.nextSibling) ids.push(child._id);
    return ids;
  }

  getMeta(id: NodeRef): NodeKind {
    const kept = this.#kept.get(id);
    if (kept) return classifySnapshot(kept);
    const node = liveNode(id);
    return classifySnapshot({ _typeName: node._typeName, value: TextIdentity.is(node) ? node.value : undefined });
  }

  /** Returns the properties of a node, or of its head or tail. */
  getProperties(id: NodeRef): Snapshot {
    const kept = this.#kept.get(idGenerator.parentOfHeadOrTail(id));
    if (!kept) return withCollections(propertiesOf(liveNode(id)));
    const record = idGenerator.isHead(id) ? kept.head : idGenerator.isTail(id) ? kept.tail : kept;
    const { _id, head, tail, children, value, ...properties } = record ?? {};
    return withCollections(storiesToReferences(properties) as Snapshot);
  }

  /** The node with its content. */
  snapshot(id: NodeRef): Snapshot {
    return this.#kept.get(id) ?? toData(liveNode(id));
  }
}

/**
 * By record type: collections to which users add independent entries. Always present, because undoing the first entry
 * would otherwise remove the collection with the entries of other users.
 */
const collections: Readonly<Record<string, readonly string[]>> = {
  CommentNode: ["answerComments"],
  DocComments: ["collection"],
  DocNumbering: ["abstractNumsCollection", "numsCollection"],
  DocRelationships: ["collection"],
  RootRelationships: ["collection"],
};

function withCollections(properties: Snapshot): Snapshot {
  let result = withOwnCollections(properties);
  for (const [key, value] of Object.entries(properties)) {
    const filled = withOwnCollections(value);
    if (filled !== value) result = { ...result, [key]: filled };
  }
  return result;
}

function withOwnCollections<Value>(value: Value): Value {
  const names = isPlainObject(value) ? collections[value._typeName as string] : undefined;
  return names ? { ...Object.fromEntries(names.map((name) => [name, {}])), ...value } : value;
}

/** Replaces the stories in a value by references. */
export function storiesToReferences(value: unknown): unknown {
  if (isStory(value)) return { _id: value._id, _typeName: value._typeName, __primitive: true } satisfies StoryReference;
  if (Array.isArray(value)) return value.map(storiesToReferences);
  if (!isPlainObject(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, storiesToReferences(member)]));
}

/** Returns a value as the model needs it: without removed members, and with stories instead of references. */
export function referencesToStories(value: unknown, storyOf: (id: NodeRef) => Snapshot): unknown {
  if (Array.isArray(value)) return value.map((entry) => referencesToStories(entry, storyOf));
  if (!isPlainObject(value)) return value;
  if (value.__primitive) return storyOf(value._id as NodeRef);
  const members = Object.entries(value).filter(([, member]) => (member ?? REMOVED) !== REMOVED);
  return Object.fromEntries(members.map(([key, member]) => [key, referencesToStories(member, storyOf)]));
}

/** Returns the complete headers, footers and comments in a value. */
export function storiesIn(value: unknown): Snapshot[] {
  if (isStory(value)) return [value];
  return typeof value === "object" && value !== null ? Object.values(value).flatMap(storiesIn) : [];
}

function liveNode(id: NodeRef): ModelTreeNode {
  const node = modelNodeRegistry.get(id);
  if (!node) throw new VError("Nothing is known of the node", { additional: { id } });
  return node;
}
