import { runToEnd, stopCounter, type Task } from "@zorvy/utils";
import { TableRowIdentity, TextIdentity } from "../common/identities.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { extractSharedBodies, type SnapshotOptions } from "../common/SnapshotOptions.ts";
import type { TextNode } from "../model/inline/TextNode.ts";
import { isTextNodeBase } from "../model/inline/TextNodeBase.ts";
import { makeContinuations } from "../model/tables/makeContinuations.ts";
import { type Chunk, CLOSE, OPEN } from "./Chunk.ts";

export interface ChunkOptions {
  /** Gives every node its id, so that all who read the chunk name the same node alike. */
  readonly isShared?: boolean;
}

/**
 * Writes a document, or a part of one, for another process. With a limit it begins a new stream whenever one holds so
 * many characters, within a text if need be: whoever reads them joins them first.
 */
export class ChunkBuilder {
  #streams: Chunk[] = [];
  #stream: Chunk = [];
  #length = 0;

  /** 0 is no limit. */
  constructor(readonly limit = 0) {}

  serialize(root: ModelTreeNode, options?: ChunkOptions): Chunk[] {
    return runToEnd(this.serializeDeferred(root, options));
  }

  /** The nodes must not change until the task has ended. */
  *serializeDeferred(root: ModelTreeNode, options: ChunkOptions = {}): Task<Chunk[]> {
    const counter = stopCounter();
    const forNodes: SnapshotOptions = {
      withRefs: true,
      withId: true,
      withChildren: false,
      withChildrenInsideProps: true,
      // What is still data has no ids.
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
      this.#makeRoom(isText ? 0 : placesOf(node));
      this.#stream.push(record);
      // What was written before through another node's member has its children there.
      const isReference = record._ref !== undefined;
      if (isText && !isReference) this.#writeText((node as TextNode).value);
      const firstChild = isReference ? undefined : node.head?.nextSibling;
      if (firstChild) this.#makeRoom(placesOf(node.tail!));
      if (firstChild && firstChild !== node.tail) {
        this.#stream.push(OPEN);
        node = firstChild;
        continue;
      }
      while (node !== root && node.nextSibling === node.parent!.tail) {
        this.#stream.push(CLOSE);
        node = node.parent!;
        if (node !== root) this.#writeCompactGridSpan(node, options);
      }
      if (node === root) break;
      node = node.nextSibling!;
    }
    const bodies = extractSharedBodies(forNodes.rootRefs!);
    if (bodies.length) this.#streams[0] = [OPEN, ...bodies, CLOSE, ...this.#streams[0]!];
    return this.#streams;
  }

  /** Lets all that follows stand in a stream of its own. */
  nextStream(): void {
    this.#stream = [];
    this.#streams.push(this.#stream);
    this.#length = 0;
  }

  /** Begins a new stream if this one is full, and counts what comes next. */
  #makeRoom(length: number): void {
    if (this.limit && this.#length >= this.limit) this.nextStream();
    this.#length += length;
  }

  #writeText(text: string): void {
    this.#stream.push(OPEN);
    let rest = text;
    while (this.limit && this.#length + rest.length > this.limit) {
      const room = this.limit - this.#length;
      this.#stream.push(rest.slice(0, room));
      rest = rest.slice(room);
      this.nextStream();
    }
    this.#stream.push(rest, CLOSE);
    this.#length += rest.length;
  }

  /** Writes the cells that a row has done without, behind the cell that they continue. */
  #writeCompactGridSpan(node: ModelTreeNode, options: ChunkOptions): void {
    const { parent } = node;
    const span = TableRowIdentity.is(parent) ? parent.compactGridSpanFor(node) : undefined;
    if (!span) return;
    for (const cell of makeContinuations(span)) {
      this.#makeRoom(1);
      this.#stream.push(...new ChunkBuilder().serialize(cell, options).flat());
      cell.destroy();
    }
  }
}

/** The places that a node takes in its paragraph, and that no text tells. */
function placesOf(node: ModelTreeNode): number {
  return isTextNodeBase(node) ? node.length : 0;
}
