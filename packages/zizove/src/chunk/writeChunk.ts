import { runToEnd, type Task } from "@zorvy/utils";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import type { Chunk } from "./Chunk.ts";
import { ChunkBuilder, type ChunkOptions } from "./ChunkBuilder.ts";

/** Writes a document, or a part of one, in one piece. The nodes must not change until the task has ended. */
export function* writeChunkDeferred(root: ModelTreeNode, options?: ChunkOptions): Task<Chunk> {
  const [chunk] = yield* new ChunkBuilder().serializeDeferred(root, options);
  return chunk!;
}

export function writeChunk(root: ModelTreeNode, options?: ChunkOptions): Chunk {
  return runToEnd(writeChunkDeferred(root, options));
}
