import { type NodeRef, propertiesOf, REMOVED, toData } from "@zorvy/document-editor/editing";
import { idGenerator } from "@zorvy/signals";
import { isPlainObject, VError } from "@zorvy/utils";
import { type ModelTreeNode, modelNodeRegistry, type Snapshot, TextIdentity } from "@zorvy/zizove";
import { classifySnapshot, isStory, type NodeKind } from "./classifySnapshot.ts";

/** Stands for a header, a footer or a comment in what refers to it. */
interface StoryReference {
  readonly _id: NodeRef;
  readonly _typeName: string;
  readonly __primitive: true;
}

/**
 * What a replica asks for when an event first reaches a part of the document: the model as long as nothing has changed
 * there, and what has been inserted or deleted since.
 */
export class StoredDocument {
  /** Each as it was before any event reached into it. */
  readonly #kept = new Map<NodeRef, Snapshot>();
  readonly #parents = new Map<NodeRef, NodeRef>();

  /**
   * Keeps a node with all in it. One that is removed may show edits that the replica has yet to see, and stays as it
   * was kept before these.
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

  /** Nothing for the root of a story. */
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

  /** What a node, or an end of its children, says itself. */
  getProperties(id: NodeRef): Snapshot {
    const kept = this.#kept.get(idGenerator.parentOfHeadOrTail(id));
    if (!kept) return withCollections(propertiesOf(liveNode(id)));
    const record = idGenerator.isHead(id) ? kept.head : idGenerator.isTail(id) ? kept.tail : kept;
    const { _id, head, tail, children, value, ...properties } = record ?? {};
    return withCollections(withReferences(properties) as Snapshot);
  }

  /** The node with all in it. */
  snapshot(id: NodeRef): Snapshot {
    return this.#kept.get(id) ?? toData(liveNode(id));
  }
}

/**
 * By the type of a record: where users add entries that have nothing to do with each other. It is there from the start,
 * or undoing the first entry would take it away with all that others have added.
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

/** The value with references in the place of the stories that it holds. */
export function withReferences(value: unknown): unknown {
  if (isStory(value)) return { _id: value._id, _typeName: value._typeName, __primitive: true } satisfies StoryReference;
  if (Array.isArray(value)) return value.map(withReferences);
  if (!isPlainObject(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, withReferences(member)]));
}

/**
 * The value as the model takes it: without what was removed, and with stories in the place of the references to them.
 */
export function withStories(value: unknown, storyOf: (id: NodeRef) => Snapshot): unknown {
  if (Array.isArray(value)) return value.map((entry) => withStories(entry, storyOf));
  if (!isPlainObject(value)) return value;
  if (value.__primitive) return storyOf(value._id as NodeRef);
  const members = Object.entries(value).filter(([, member]) => (member ?? REMOVED) !== REMOVED);
  return Object.fromEntries(members.map(([key, member]) => [key, withStories(member, storyOf)]));
}

/** The headers, footers and comments that a value holds whole. */
export function storiesIn(value: unknown): Snapshot[] {
  if (isStory(value)) return [value];
  return typeof value === "object" && value !== null ? Object.values(value).flatMap(storiesIn) : [];
}

function liveNode(id: NodeRef): ModelTreeNode {
  const node = modelNodeRegistry.get(id);
  if (!node) throw new VError("Nothing is known of the node", { additional: { id } });
  return node;
}
