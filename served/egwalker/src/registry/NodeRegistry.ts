import { IdGenerator } from "@zorvy/utils";
import { internalOpId } from "../events/eventIds.ts";
import type { CollectionType } from "../sequences/createSequence.ts";
import { ChangeTracker } from "./ChangeTracker.ts";

/** Fixed properties of a node. The core only reads the members below, and keeps all others for the document. */
export interface NodeMeta {
  readonly isLeaf?: boolean;
  readonly isText?: boolean;
  /**
   * Whether the node only marks a position, such as the start of a bookmark, so that it needn't be kept if everything
   * around it is deleted.
   */
  readonly isMark?: boolean;
  /** Whether the node is an end marker. */
  readonly isEnd?: boolean;
  /**
   * Whether the parent must always have a child of this kind: a section needs a paragraph, and a table needs a row.
   */
  readonly isNeeded?: boolean;
  /**
   * Whether the node is deleted with its parent even if a sibling is kept. For example, only the row into which other
   * users have written is kept of a deleted table.
   */
  readonly goesAlone?: boolean;
  /** The initial text of a text node. */
  readonly text?: string;
  readonly [other: string]: unknown;
}

/**
 * A stored document on which a replica is based. The replica reads each part once, when an event first needs it.
 */
export interface StoredModel {
  children(id: string): readonly string[];
  getMeta(id: string): NodeMeta;
}

export interface NodeRegistryOptions {
  readonly model?: StoredModel;
  readonly collectionType?: CollectionType | undefined;
  readonly identifier?: SentinelIds;
}

/** The ids of the head and tail sentinels of nodes. */
export type SentinelIds = Pick<IdGenerator, "head" | "tail" | "isHead" | "isTail" | "parentOfHeadOrTail">;

/** The nodes of a replica by id, and the settings that they share. */
export class NodeRegistry<Node extends { readonly id: string } = { readonly id: string }> {
  readonly model: StoredModel | undefined;
  readonly collectionType: CollectionType | undefined;
  readonly identifier: SentinelIds;
  readonly changes = new ChangeTracker();
  readonly #nodes = new Map<string, Node>();
  #internalIds = 0;

  constructor({ model, collectionType, identifier = new IdGenerator() }: NodeRegistryOptions = {}) {
    this.model = model;
    this.collectionType = collectionType;
    this.identifier = identifier;
  }

  getNode(id: string): Node | undefined {
    return this.#nodes.get(id);
  }

  registerNode(node: Node): void {
    this.#nodes.set(node.id, node);
  }

  /** Must only be called for a node that no event can restore. */
  forgetNode(node: Node): void {
    this.#nodes.delete(node.id);
  }

  /** Returns an id for an item that doesn't come from an event, such as the content of a stored document. */
  nextInternalId(): string {
    return internalOpId(this.#internalIds++);
  }
}
