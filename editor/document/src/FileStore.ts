import { runInLongSlices } from "@zorvy/editor-shared";
import { observable, service } from "@zorvy/signals";
import { type Chunk, type DocumentNode, readChunkDeferred } from "@zorvy/zizove";

/** Holds the open document. */
export class FileStore {
  /** `undefined` until the document is completely loaded. */
  @observable.ref accessor document: DocumentNode | undefined;
  /**
   * Whether the file contains content that users would expect to edit but can't, such as footnotes, equations and old
   * pictures.
   */
  hasUnsupportedNodes = false;

  /** Creates the document from its serialized form. */
  async load(chunk: Iterable<Chunk[number]>): Promise<DocumentNode> {
    const document = (await runInLongSlices(readChunkDeferred(chunk))) as DocumentNode;
    this.document = document;
    return document;
  }
}

export const fileStore = service(FileStore);
