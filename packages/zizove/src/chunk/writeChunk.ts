import { runToEnd, stopCounter, type Task } from "@zorvy/utils";
import { TableRowIdentity, TextIdentity } from "../common/identities.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { extractSharedBodies, type SnapshotOptions } from "../common/SnapshotOptions.ts";
import type { TextNode } from "../model/inline/TextNode.ts";
import { makeContinuations } from "../model/tables/makeContinuations.ts";
import { type Chunk, CLOSE, OPEN } from "./Chunk.ts";

/** Writes a document, or a part of one, for another process. The nodes must not change until the task has ended. */
export function* writeChunkDeferred(root: ModelTreeNode): Task<Chunk> {
  const counter = stopCounter();
  const forNodes: SnapshotOptions = {
    withRefs: true,
    withId: true,
    withChildren: false,
    withChildrenInsideProps: true,
    withWaitingData: true,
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
      if (node !== root) writeCompactGridSpan(node, chunk);
    }
    if (node === root) break;
    node = node.nextSibling!;
  }
  const bodies = extractSharedBodies(forNodes.rootRefs!);
  return bodies.length ? [OPEN, ...bodies, CLOSE, ...chunk] : chunk;
}

export function writeChunk(root: ModelTreeNode): Chunk {
  return runToEnd(writeChunkDeferred(root));
}

/** Writes the cells that a row has done without, behind the cell that they continue. */
function writeCompactGridSpan(node: ModelTreeNode, chunk: Chunk): void {
  const { parent } = node;
  const span = TableRowIdentity.is(parent) ? parent.compactGridSpanFor(node) : undefined;
  if (!span) return;
  for (const cell of makeContinuations(span)) {
    chunk.push(...writeChunk(cell));
    cell.destroy();
  }
}
