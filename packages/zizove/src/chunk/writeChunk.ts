import { runToEnd, stopCounter, type Task } from "@zorvy/utils";
import { TableRowIdentity, TextIdentity } from "../common/identities.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { extractSharedBodies, type SnapshotOptions } from "../common/SnapshotOptions.ts";
import type { TextNode } from "../model/inline/TextNode.ts";
import { makeContinuations } from "../model/tables/makeContinuations.ts";
import { type Chunk, CLOSE, OPEN } from "./Chunk.ts";

export interface ChunkOptions {
  /** Gives every node its id, so that all who read the chunk name the same node alike. */
  readonly isShared?: boolean;
}

/** Writes a document, or a part of one, for another process. The nodes must not change until the task has ended. */
export function* writeChunkDeferred(root: ModelTreeNode, options: ChunkOptions = {}): Task<Chunk> {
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
  const chunk: Chunk = [];
  let node = root;
  for (;;) {
    if (counter.incStopCounter()) yield;
    const isText = TextIdentity.is(node);
    const record = node.serialize(isText ? forTexts : forNodes)!;
    chunk.push(record);
    // What was written before through another node's member has its children there.
    const isReference = record._ref !== undefined;
    if (isText && !isReference) chunk.push(OPEN, (node as TextNode).value, CLOSE);
    const firstChild = isReference ? undefined : node.head?.nextSibling;
    if (firstChild && firstChild !== node.tail) {
      chunk.push(OPEN);
      node = firstChild;
      continue;
    }
    while (node !== root && node.nextSibling === node.parent!.tail) {
      chunk.push(CLOSE);
      node = node.parent!;
      if (node !== root) writeCompactGridSpan(node, chunk, options);
    }
    if (node === root) break;
    node = node.nextSibling!;
  }
  const bodies = extractSharedBodies(forNodes.rootRefs!);
  return bodies.length ? [OPEN, ...bodies, CLOSE, ...chunk] : chunk;
}

export function writeChunk(root: ModelTreeNode, options?: ChunkOptions): Chunk {
  return runToEnd(writeChunkDeferred(root, options));
}

/** Writes the cells that a row has done without, behind the cell that they continue. */
function writeCompactGridSpan(node: ModelTreeNode, chunk: Chunk, options: ChunkOptions): void {
  const { parent } = node;
  const span = TableRowIdentity.is(parent) ? parent.compactGridSpanFor(node) : undefined;
  if (!span) return;
  for (const cell of makeContinuations(span)) {
    chunk.push(...writeChunk(cell, options));
    cell.destroy();
  }
}
