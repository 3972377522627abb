import { runToEnd, type Task } from "@zorvy/utils";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import type { Chunk } from "./Chunk.ts";
import { ChunkBuilder, type ChunkOptions } from "./ChunkBuilder.ts";

/** Serializes a document or a part of it as a single chunk. The nodes must not change until the task has finished. */
export function* writeChunkDeferred(root: ModelTreeNode, options?: ChunkOptions): Task<Chunk> {
  const [chunk] = yield* new ChunkBuilder().serializeDeferred(root, options);
  return chunk!;
}

export function writeChunk(root: ModelTreeNode, options?: ChunkOptions): Chunk {
  return runToEnd(writeChunkDeferred(root, options));
}
