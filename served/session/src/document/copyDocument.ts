/*
 * Packs the open document as a single chunk file, with an index that names it, and adds the
 * pictures from `getAddedPictures`. It rejects if no document has been loaded.
 */
import { readConsistently } from "@zorvy/document-editor/editing";
import { fileStore } from "@zorvy/document-editor/view";
import { assertIsDefined } from "@zorvy/utils";
import { writeChunkDeferred } from "@zorvy/zizove";
import { type DocumentCopy, getAddedPictures } from "../export/uploadRecoveryCopy.ts";

/** Copies the document without blocking the user's work. */
export async function copyDocument(): Promise<DocumentCopy> {
  const { document } = fileStore;
  assertIsDefined(document, "There is no document yet");
  // Writing is deferred, so the user can edit before it is finished; `readConsistently` therefore
  // wraps the whole write.
  const { result: content } = await readConsistently(document, () => writeChunkDeferred(document, { isShared: true }));
  return { files: { "chunks.json": ["chunk0.json"], "chunk0.json": content }, assets: getAddedPictures() };
}
