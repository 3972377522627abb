import { type Task, VError } from "@zorvy/utils";
import type { ChangedIds } from "../registry/ChangeTracker.ts";
import { NodeRegistry, type NodeRegistryOptions } from "../registry/NodeRegistry.ts";
import { ChangedParts, type PropertyChange } from "./ChangedParts.ts";
import { ChangeLog } from "./ChangeLog.ts";
import { Journal } from "./Journal.ts";
import { NodeStore, type StoredProperties } from "./NodeStore.ts";
import { type AdjustSplitProperties, PropertyEditor } from "./PropertyEditor.ts";
import { PropertyHolder } from "./PropertyHolder.ts";
import { ReplicaNode } from "./ReplicaNode.ts";
import { ShownDeletedNodes } from "./ShownDeletedNodes.ts";
import type { TextSpan } from "./TextSpan.ts";
import { TextStore } from "./TextStore.ts";
import { TreeEditor, type TreePosition } from "./TreeEditor.ts";

export interface DocumentTreeOptions extends NodeRegistryOptions {
  readonly properties?: StoredProperties;
  /**
   * Whether inserting a node with the id of a deleted one restores that node. Needed if operations don't say what they
   * undo. Such an insertion can't be undone separately.
   */
  readonly isRecognizing?: boolean | undefined;
  /**
   * Adjusts the properties that a split-off node gets from the original, because some of them must be unique. The
   * result must be the same on all replicas.
   */
  readonly ofPiece?: AdjustSplitProperties;
  /**
   * The keys of records that only group values. Setting a value in such a record creates the record if necessary.
   */
  readonly groups?: ReadonlySet<string>;
  /**
   * The properties of a tail sentinel that describe the end of its node. After a split, the second half keeps them, and
   * the first half gets new ones.
   */
  readonly ofEnds?: readonly string[];
}

export interface KeptCursor {
  /** The current position. If the text node was deleted, the position where it would be. */
  getPlace(): { readonly id: string; readonly index: number; readonly exists: boolean };
  release(): void;
}

/** The content of a replica, and the methods that read it. */
export abstract class TreeContent {
  readonly registry: NodeRegistry<ReplicaNode>;
  protected readonly texts: TextStore;
  protected readonly nodes: NodeStore;
  protected readonly editor: TreeEditor;
  protected readonly log: ChangeLog;
  protected readonly shown = new ShownDeletedNodes((letters) => this.texts.ownerOf(letters));
  readonly #changes: ChangedParts;

  constructor(protected readonly options: DocumentTreeOptions = {}) {
    this.registry = new NodeRegistry(options);
    const onChange = (letters: TextSpan) => this.shown.touch(letters);
    this.texts = new TextStore(this.registry, onChange);
    this.nodes = new NodeStore(this.registry, this.texts, options.properties);
    this.#changes = new ChangedParts(this.registry, this.nodes, this.texts);
    const journal = new Journal((target, key) => this.#noteWrite(target, key));
    const { ofPiece, ofEnds } = options;
    const properties = new PropertyEditor(journal, this.nodes, ofPiece, ofEnds);
    this.editor = new TreeEditor(journal, this.nodes, properties);
    this.log = new ChangeLog(journal, this.editor, (node) => this.nodes.forget(node));
  }

  /**
   * The node with this id, including deleted ones. A node of the stored document is only found once its parent has been
   * loaded.
   */
  getNode(id: string): ReplicaNode | undefined {
    this.log.update();
    return this.nodes.get(id);
  }

  /** Loads the children or text of a node, and its properties, from the stored document. */
  load(id: string): ReplicaNode {
    const node = this.loadContent(id);
    this.nodes.loadProperties(node);
    return node;
  }

  loadContent(id: string): ReplicaNode {
    const node = this.find(id);
    this.nodes.loadContent(node);
    return node;
  }

  /**
   * Must be called before the stored document changes the properties of a node with this id, because several users may
   * have created the same node concurrently.
   */
  keepProperties(id: string): void {
    const node = this.registry.getNode(id);
    if (node) this.nodes.loadProperties(node);
  }

  propertiesOf(id: string): unknown {
    this.log.update();
    const [node, part] = this.findHolder(id, false);
    this.nodes.loadProperties(node);
    return node[part]!.values;
  }

  /** The nodes and sentinels whose properties have changed since the last commit. */
  changedProperties(): Iterable<PropertyChange> {
    this.log.update();
    return this.#changes.properties();
  }

  /**
   * Updates the tree after events were undone or redone, in steps. Methods that read the tree do the same at once.
   */
  updateDeferred(): Task<void> {
    return this.log.updateDeferred();
  }

  /** The ids of nodes and texts that may have changed since the last call. */
  takeChanges(): ChangedIds {
    this.log.update();
    return this.#changes.take();
  }

  /** Must be called when the document matches the replica. */
  commit(): void {
    this.log.update();
    this.#changes.commit();
  }

  /** Also works for a deleted text. */
  textOf(id: string): string {
    const node = this.getNode(id);
    if (!node?.isText) refuse("This is no text", id);
    this.nodes.loadContent(node);
    return this.texts.textOf(node);
  }

  /**
   * Tracks a position in a text through all changes until it is released. The position stays with the character before
   * it, or with the one after it if `holdsNext` is set.
   */
  keepCursor(id: string, index: number, holdsNext = false): KeptCursor {
    const texts = this.texts;
    const cursor = texts.keepCursor(this.findText(id, index), index, holdsNext);
    return {
      getPlace: () => {
        this.log.update();
        const { node, index } = texts.positionOf(cursor);
        return { id: node.id, index, exists: node.deepExists };
      },
      release: () => texts.releaseCursor(cursor),
    };
  }

  protected find(id: string): ReplicaNode {
    const node = this.getNode(id);
    if (!node?.deepExists) refuse("The document has no such node", id);
    return node;
  }

  protected findChild(id: string): ReplicaNode {
    const node = this.find(id);
    if (node.isRoot) refuse("This can't be done to a root", id);
    return node;
  }

  protected findTree(id: string): ReplicaNode {
    const node = this.find(id);
    if (!node.isTree) refuse("This node has no children", id);
    return node;
  }

  /** An index past the end of the text means the end. */
  protected findText(id: string, index: number): ReplicaNode {
    const node = this.find(id);
    if (!node.isText) refuse("This is no text", id);
    this.nodes.loadContent(node);
    if (!isNonNegativeInteger(index)) refuse("This is no place in a text", id);
    return node;
  }

  protected findPlace(id: string): TreePosition {
    const { identifier } = this.registry;
    if (!identifier.isHead(id)) {
      const previous = this.findChild(id);
      const behindMark = previous.meta.isMark ? previous.nextSibling : undefined;
      return { previous, parent: previous.parent!, next: undefined, behindMark };
    }
    const parent = this.findTree(identifier.parentOfHeadOrTail(id));
    this.nodes.loadContent(parent);
    return { previous: undefined, parent, next: parent.children().next().value };
  }

  protected findHolder(id: string, mustExist = true): [node: ReplicaNode, part: "own" | "head" | "tail"] {
    const { identifier } = this.registry;
    const part = identifier.isHead(id) ? "head" : identifier.isTail(id) ? "tail" : "own";
    const nodeId = part === "own" ? id : identifier.parentOfHeadOrTail(id);
    const node = mustExist ? this.find(nodeId) : this.getNode(nodeId);
    if (!node?.[part]) refuse("The document has no such node", id);
    return [node, part];
  }

  #noteWrite(target: object, key: PropertyKey): void {
    if (target instanceof ReplicaNode) {
      this.shown.touch(target);
      if (key === "parent" && target.parent) this.shown.touch(target.parent);
    }
    // A piece of text has moved to another node.
    if (key === "texts" || !(target instanceof ReplicaNode || target instanceof PropertyHolder))
      this.texts.clearLastPosition();
    this.#changes.note(target, key);
  }
}

export function isNonNegativeInteger(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0;
}

export function refuse(message: string, id: string): never {
  throw new VError(message, { additional: { id } });
}
