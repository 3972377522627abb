import { runToEnd, stopCounter, type Task } from "@zorvy/utils";
import { TableRowIdentity, TextIdentity } from "../common/identities.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { extractSharedBodies, type SnapshotOptions } from "../common/SnapshotOptions.ts";
import type { TextNode } from "../model/inline/TextNode.ts";
import { isTextNodeBase } from "../model/inline/TextNodeBase.ts";
import { createContinuationCells } from "../model/tables/createContinuationCells.ts";
import { type Chunk, CLOSE_GROUP, OPEN_GROUP } from "./Chunk.ts";

export interface ChunkOptions {
  /** Gives every node an id, so that all processes that read the chunk use the same ids. */
  readonly isShared?: boolean;
}

/**
 * Serializes a document or a part of it for another process. With a limit, starts a new stream after every `limit`
 * characters, even within a text. The reader joins the streams first.
 */
export class ChunkBuilder {
  #streams: Chunk[] = [];
  #stream: Chunk = [];
  #length = 0;

  /** Maximum number of characters per stream; 0 for no limit. */
  constructor(readonly limit = 0) {}

  serialize(root: ModelTreeNode, options?: ChunkOptions): Chunk[] {
    return runToEnd(this.serializeDeferred(root, options));
  }

  /** The nodes must not change until the task has finished. */
  *serializeDeferred(root: ModelTreeNode, options: ChunkOptions = {}): Task<Chunk[]> {
    const counter = stopCounter();
    const forNodes: SnapshotOptions = {
      withRefs: true,
      withId: true,
      withChildren: false,
      withChildrenInsideProps: true,
      // Data whose nodes haven't been created yet has no ids.
      withWaitingData: !options.isShared,
      drawsIds: options.isShared,
      refs: new Map(),
      rootRefs: [],
    };
    const forTexts = { ...forNodes, excludeKeys: new Set(["value"]) };
    this.#streams = [];
    this.nextStream();
    let node = root;
    for (;;) {
      if (counter.incStopCounter()) yield;
      const isText = TextIdentity.is(node);
      const record = node.serialize(isText ? forTexts : forNodes)!;
      this.#startStreamIfFull(isText ? 0 : textLengthOf(node));
      this.#stream.push(record);
      // A node that was already written as a member of another node has its children there.
      const isReference = record._ref !== undefined;
      if (isText && !isReference) this.#writeText((node as TextNode).value);
      const firstChild = isReference ? undefined : node.head?.nextSibling;
      if (firstChild) this.#startStreamIfFull(textLengthOf(node.tail!));
      if (firstChild && firstChild !== node.tail) {
        this.#stream.push(OPEN_GROUP);
        node = firstChild;
        continue;
      }
      while (node !== root && node.nextSibling === node.parent!.tail) {
        this.#stream.push(CLOSE_GROUP);
        node = node.parent!;
        if (node !== root) this.#writeCompactGridSpan(node, options);
      }
      if (node === root) break;
      node = node.nextSibling!;
    }
    const bodies = extractSharedBodies(forNodes.rootRefs!);
    if (bodies.length) this.#streams[0] = [OPEN_GROUP, ...bodies, CLOSE_GROUP, ...this.#streams[0]!];
    return this.#streams;
  }

  /** Writes everything that follows to a new stream. */
  nextStream(): void {
    this.#stream = [];
    this.#streams.push(this.#stream);
    this.#length = 0;
  }

  /** Starts a new stream if the current one is full, and adds `length` to its size. */
  #startStreamIfFull(length: number): void {
    if (this.limit && this.#length >= this.limit) this.nextStream();
    this.#length += length;
  }

  #writeText(text: string): void {
    this.#stream.push(OPEN_GROUP);
    let rest = text;
    while (this.limit && this.#length + rest.length > this.limit) {
      const space = this.limit - this.#length;
      this.#stream.push(rest.slice(0, space));
      rest = rest.slice(space);
      this.nextStream();
    }
    this.#stream.push(rest, CLOSE_GROUP);
    this.#length += rest.length;
  }

  /** Writes the merged cells that a row doesn't create as nodes, after the cell that they continue. */
  #writeCompactGridSpan(node: ModelTreeNode, options: ChunkOptions): void {
    const { parent } = node;
    const span = TableRowIdentity.is(parent) ? parent.compactGridSpanFor(node) : undefined;
    if (!span) return;
    for (const cell of createContinuationCells(span)) {
      this.#startStreamIfFull(1);
      this.#stream.push(...new ChunkBuilder().serialize(cell, options).flat());
      cell.destroy();
    }
  }
}

/** Returns the length of a node in its paragraph. Text is counted separately. */
function textLengthOf(node: ModelTreeNode): number {
  return isTextNodeBase(node) ? node.length : 0;
}
