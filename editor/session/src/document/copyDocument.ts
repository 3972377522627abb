/*
 * Writes the open document as the files of a recovery copy, together with the pictures that were
 * added to it.
 */
import { fileStore } from "@zorvy/document-editor/view";
import { runInSlices } from "@zorvy/editor-shared";
import { assertIsDefined } from "@zorvy/utils";
import { writeChunkDeferred } from "@zorvy/zizove";
import { addedPictures, type DocumentCopy } from "../export/uploadRecoveryCopy.ts";

/** Takes a copy of the page's document, which must not change meanwhile. */
export async function copyDocument(): Promise<DocumentCopy> {
  const { document } = fileStore;
  assertIsDefined(document, "There is no document yet");
  // Writing is spread over slices, between which other code can run; a change in such a gap would
  // mix two states in one copy.
  const content = await runInSlices(writeChunkDeferred(document, { isShared: true }));
  return { files: { "chunks.json": ["chunk0.json"], "chunk0.json": content }, assets: addedPictures() };
}
