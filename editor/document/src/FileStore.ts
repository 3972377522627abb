import { runInLongSlices } from "@zorvy/editor-shared";
import { observable, service } from "@zorvy/signals";
import { type Chunk, type DocumentNode, readChunkDeferred } from "@zorvy/zizove";

/** Holds the page's document, which everything else shows, edits and saves. */
export class FileStore {
  /** Nothing until it is there whole. */
  @observable.ref accessor document: DocumentNode | undefined;
  /**
   * Whether its file came with content that users would expect to edit, and can't: footnotes, equations, old pictures.
   */
  hasUnsupportedNodes = false;

  /** Builds the document from the form in which it has travelled. */
  async load(chunk: Iterable<Chunk[number]>): Promise<DocumentNode> {
    const document = (await runInLongSlices(readChunkDeferred(chunk))) as DocumentNode;
    this.document = document;
    return document;
  }
}

export const fileStore = service(FileStore);
