import { type Task, VError } from "@zorvy/utils";
import type { ChangedIds } from "../registry/ChangeTracker.ts";
import { NodeRegistry, type NodeRegistryOptions } from "../registry/NodeRegistry.ts";
import { ChangedParts, type PropertyChange } from "./ChangedParts.ts";
import { ChangeLog } from "./ChangeLog.ts";
import { Journal } from "./Journal.ts";
import { NodeStore, type StoredProperties } from "./NodeStore.ts";
import { type OfPiece, PropertyEditor } from "./PropertyEditor.ts";
import { PropertyHolder } from "./PropertyHolder.ts";
import { ReplicaNode } from "./ReplicaNode.ts";
import { ShownNodes } from "./ShownNodes.ts";
import type { TextSpan } from "./TextSpan.ts";
import { TextStore } from "./TextStore.ts";
import { TreeEditor, type TreePlace } from "./TreeEditor.ts";

export interface DocumentTreeOptions extends NodeRegistryOptions {
  readonly properties?: StoredProperties;
  /**
   * Operations of others don't say what they undo: a node that they bring once more is taken for the one that was
   * deleted there. It can't be taken out of effect then.
   */
  readonly isRecognizing?: boolean | undefined;
  /**
   * Two nodes can't share all properties: it gives a piece that was cut off from another node its own. The same ones in
   * every copy.
   */
  readonly ofPiece?: OfPiece;
  /**
   * The names of records that only hold values together. Whoever sets one of these needs no other: the record comes
   * along.
   */
  readonly groups?: ReadonlySet<string>;
  /**
   * What tails say of the end itself. When a node is cut in two, that is the end of the second half, and the first gets
   * a new one.
   */
  readonly ofEnds?: readonly string[];
}

export interface KeptCursor {
  /** Where it is now. The text node may be gone; then it still tells where it would be. */
  getPlace(): { readonly id: string; readonly index: number; readonly exists: boolean };
  release(): void;
}

/** What a copy of a document has, and what it tells of that. */
export abstract class TreeContent {
  readonly registry: NodeRegistry<ReplicaNode>;
  protected readonly texts: TextStore;
  protected readonly nodes: NodeStore;
  protected readonly editor: TreeEditor;
  protected readonly log: ChangeLog;
  protected readonly shown = new ShownNodes((letters) => this.texts.ownerOf(letters));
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

  /** A node that is in the document, or that was. Those of a stored document are known once their parent is. */
  getNode(id: string): ReplicaNode | undefined {
    this.log.update();
    return this.nodes.get(id);
  }

  /** Gets what the stored document says of a node: its children or its text, and its properties. */
  know(id: string): ReplicaNode {
    const node = this.knowContent(id);
    this.nodes.knowProperties(node);
    return node;
  }

  knowContent(id: string): ReplicaNode {
    const node = this.find(id);
    this.nodes.knowContent(node);
    return node;
  }

  /**
   * To be called before the stored document says something else of a node with this id, as several users may have made
   * it at the same time.
   */
  keepProperties(id: string): void {
    const node = this.registry.getNode(id);
    if (node) this.nodes.knowProperties(node);
  }

  propertiesOf(id: string): unknown {
    this.log.update();
    const [node, part] = this.findHolder(id, false);
    this.nodes.knowProperties(node);
    return node[part]!.values;
  }

  /** Nodes and sentinels that say something else than at the last commit. */
  changedProperties(): Iterable<PropertyChange> {
    this.log.update();
    return this.#changes.properties();
  }

  /** Works out the tree after events were taken out of effect or put back. Whoever reads it has that done at once. */
  updateDeferred(): Task<void> {
    return this.log.updateDeferred();
  }

  /** Nodes and texts that may have changed since the last call. */
  takeChanges(): ChangedIds {
    this.log.update();
    return this.#changes.take();
  }

  /** The document shows all that the replica has. */
  commit(): void {
    this.log.update();
    this.#changes.commit();
  }

  /** Also of a text that is gone. */
  textOf(id: string): string {
    const node = this.getNode(id);
    if (!node?.isText) refuse("This is no text", id);
    this.nodes.knowContent(node);
    return this.texts.textOf(node);
  }

  /**
   * Holds on to a place in a text, through all that is merged, until it is released. It stays with the character in
   * front of it, or with the one behind.
   */
  keepCursor(id: string, index: number, holdsNext = false): KeptCursor {
    const texts = this.texts;
    const cursor = texts.keepCursor(this.findText(id, index), index, holdsNext);
    return {
      getPlace: () => {
        this.log.update();
        const { node, index } = texts.placeOf(cursor);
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

  /** An index past the end of the text stands for the end. */
  protected findText(id: string, index: number): ReplicaNode {
    const node = this.find(id);
    if (!node.isText) refuse("This is no text", id);
    this.nodes.knowContent(node);
    if (!isLength(index)) refuse("This is no place in a text", id);
    return node;
  }

  protected findPlace(id: string): TreePlace {
    const { identifier } = this.registry;
    if (!identifier.isHead(id)) {
      const previous = this.findChild(id);
      const behindMark = previous.meta.isMark ? previous.nextSibling : undefined;
      return { previous, parent: previous.parent!, next: undefined, behindMark };
    }
    const parent = this.findTree(identifier.parentOfHeadOrTail(id));
    this.nodes.knowContent(parent);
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
    // A piece of text has another owner.
    if (key === "texts" || !(target instanceof ReplicaNode || target instanceof PropertyHolder))
      this.texts.forgetPlace();
    this.#changes.note(target, key);
  }
}

export function isLength(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0;
}

export function refuse(message: string, id: string): never {
  throw new VError(message, { additional: { id } });
}
