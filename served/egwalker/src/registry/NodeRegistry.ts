import { IdGenerator } from "@zorvy/utils";
import { internalOpId } from "../events/eventIds.ts";
import type { CollectionType } from "../sequences/createSequence.ts";
import { ChangeTracker } from "./ChangeTracker.ts";

/** What a node is from its start. The core reads the kind and the text, and keeps all else for the document. */
export interface NodeMeta {
  readonly isLeaf?: boolean;
  readonly isText?: boolean;
  /** It only marks a place, such as the start of a bookmark, and nobody misses it where all around is gone. */
  readonly isMark?: boolean;
  /** It is the second mark of a pair. */
  readonly isEnd?: boolean;
  /** Its parent always has one of its kind, as a section has a paragraph and a table a row. */
  readonly isNeeded?: boolean;
  /**
   * It goes with its parent also where something beside it stays, as the other rows of a table do where others have
   * written in one.
   */
  readonly goesAlone?: boolean;
  /** What a text node begins with. */
  readonly text?: string;
  readonly [other: string]: unknown;
}

/**
 * A document that is there before its replica, which asks for each part of it once, when an event first needs that
 * part.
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

/** The names of the sentinels in front of the children of a node and behind them. */
export type SentinelIds = Pick<IdGenerator, "head" | "tail" | "isHead" | "isTail" | "parentOfHeadOrTail">;

/** The nodes of a replica by their ids, and what all of them share. */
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

  /** For a node that no event can bring back. */
  forgetNode(node: Node): void {
    this.#nodes.delete(node.id);
  }

  /** The id for what was put somewhere by no event, such as the content of a stored document. */
  nextInternalId(): string {
    return internalOpId(this.#internalIds++);
  }
}
