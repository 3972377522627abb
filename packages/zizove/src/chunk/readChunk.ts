import { runToEnd, stopCounter, type Task, VError } from "@zorvy/utils";
import { DocumentIdentity } from "../common/identities.ts";
import { defineSharedNodes } from "../common/ModelNode.ts";
import { modelRefStore } from "../common/ModelRefStore.ts";
import { ModelTreeNode } from "../common/ModelTreeNode.ts";
import type { Snapshot } from "../common/SnapshotOptions.ts";
import type { TextNode } from "../model/inline/TextNode.ts";
import { type Chunk, CLOSE_GROUP, OPEN_GROUP } from "./Chunk.ts";

/**
 * Creates the document that another process has serialized. Reads each token only once, so tokens can be decoded while
 * they are read.
 */
export function* readChunkDeferred(chunk: Iterable<Chunk[number]>): Task<ModelTreeNode> {
  const counter = stopCounter(200);
  const tokens = chunk[Symbol.iterator]();
  const next = (): Chunk[number] | undefined => tokens.next().value;
  try {
    let token = next();
    if (token === OPEN_GROUP) {
      const bodies: Snapshot[] = [];
      for (token = next(); typeof token === "object"; token = next()) {
        bodies.push(token);
        if (counter.incStopCounter()) yield;
      }
      yield* defineSharedNodes(bodies);
      token = next();
    }
    const root = readNode(token);
    let parent: ModelTreeNode | undefined;
    let last = root;
    let text = "";
    for (token = next(); token !== undefined; token = next()) {
      if (counter.incStopCounter()) yield;
      if (token === OPEN_GROUP) {
        parent = last;
        text = "";
      } else if (token === CLOSE_GROUP) {
        last = parent!;
        parent = last.parent;
      } else if (typeof token === "string") (parent as TextNode).value = text += token;
      else {
        last = readNode(token);
        parent!.append(last);
      }
    }
    if (DocumentIdentity.is(root)) root.markAsRead();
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
