import { decodeValue, type EncodedValue } from "@zorvy/desktop-ipc";
import { runInSlices } from "@zorvy/editor-shared";
import { observable, service } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import { type Chunk, type DocumentNode, readChunkDeferred } from "@zorvy/zizove";

/** Holds the page's document, which everything else shows, edits and saves. */
export class FileStore {
  /** Nothing until it is there whole. */
  @observable.ref accessor document: DocumentNode | undefined;

  /** Builds the document from the form in which it has travelled. */
  async load(pieces: EncodedValue<unknown[]>[]): Promise<DocumentNode> {
    const document = await runInSlices(readDocument(pieces));
    this.document = document;
    return document;
  }
}

export const fileStore = service(FileStore);

function* readDocument(pieces: EncodedValue<unknown[]>[]): Task<DocumentNode> {
  const chunk: Chunk = [];
  for (const piece of pieces) {
    chunk.push(...(decodeValue(piece) as Chunk));
    yield;
  }
  return (yield* readChunkDeferred(chunk)) as DocumentNode;
}
