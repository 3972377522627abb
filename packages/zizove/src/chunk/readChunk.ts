import { runToEnd, stopCounter, type Task, VError } from "@zorvy/utils";
import { defineSharedNodes } from "../common/ModelNode.ts";
import { modelRefStore } from "../common/ModelRefStore.ts";
import { ModelTreeNode } from "../common/ModelTreeNode.ts";
import type { Snapshot } from "../common/SnapshotOptions.ts";
import type { TextNode } from "../model/inline/TextNode.ts";
import { type Chunk, CLOSE, OPEN } from "./Chunk.ts";

/** Builds the document that another process has written. */
export function* readChunkDeferred(chunk: Chunk): Task<ModelTreeNode> {
  const counter = stopCounter(200);
  let index = 0;
  try {
    if (chunk[0] === OPEN) {
      const end = chunk.indexOf(CLOSE);
      yield* defineSharedNodes(chunk.slice(1, end) as Snapshot[]);
      index = end + 1;
    }
    const root = readNode(chunk[index++]);
    let parent: ModelTreeNode | undefined;
    let last = root;
    for (; index < chunk.length; index++) {
      if (counter.incStopCounter()) yield;
      const token = chunk[index];
      if (token === OPEN) parent = last;
      else if (token === CLOSE) {
        last = parent!;
        parent = last.parent;
      } else if (typeof token === "string") (parent as TextNode).value = token;
      else {
        last = readNode(token);
        parent!.append(last);
      }
    }
    return root;
  } finally {
    modelRefStore.clear();
  }
}

export function readChunk(chunk: Chunk): ModelTreeNode {
  return runToEnd(readChunkDeferred(chunk));
}

function readNode(token: Chunk[number] | undefined): ModelTreeNode {
  if (typeof token !== "object") throw new VError("A record was expected in the document's chunk");
  return ModelTreeNode.from(token) as ModelTreeNode;
}
