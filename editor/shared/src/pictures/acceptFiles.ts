import { runningEdits } from "../actions/RunningEdits.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import type { PictureFile } from "./readPictureFile.ts";

/**
 * Lets files be dragged into the document. `pointAt` shows where they would go, and returns whether they can go there.
 * Returns the function that ends it.
 */
export function acceptFiles(
  pointAt: (event: DragEvent) => boolean,
  insert: (files: PictureFile[]) => Promise<unknown>,
): () => void {
  const take = (event: DragEvent) => {
    const { dataTransfer } = event;
    if (!dataTransfer?.types.includes("Files") || !pointAt(event)) return false;
    event.preventDefault();
    dataTransfer.dropEffect = "copy";
    return true;
  };
  const drop = (event: DragEvent) => {
    if (!take(event)) return;
    documentFocus.focus();
    runningEdits.add(insert(filesIn(event.dataTransfer!)));
  };
  const ended = new AbortController();
  // A drop right after entering only counts if that was taken, too.
  document.addEventListener("dragenter", take, { signal: ended.signal });
  document.addEventListener("dragover", take, { signal: ended.signal });
  document.addEventListener("drop", drop, { signal: ended.signal });
  return () => ended.abort();
}

/** They can be read only while the drop is heard. Browsers give folders as files that can't be read. */
function filesIn({ items }: DataTransfer): PictureFile[] {
  return [...items].flatMap((item) => {
    const blob = item.getAsFile();
    return blob ? [{ blob, isFolder: item.webkitGetAsEntry()?.isDirectory }] : [];
  });
}
