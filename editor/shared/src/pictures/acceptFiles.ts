import { pendingEdits } from "../actions/PendingEdits.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import type { PictureFile } from "./readPictureFile.ts";

/**
 * Accepts picture files that are dropped on the document. `pointAt` shows where they would be inserted, and returns
 * whether that is possible. Returns a function that stops accepting files.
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
    pendingEdits.add(insert(filesIn(event.dataTransfer!)));
  };
  const ended = new AbortController();
  // A drop immediately after entering the window is only accepted if the `dragenter` event was handled.
  document.addEventListener("dragenter", take, { signal: ended.signal });
  document.addEventListener("dragover", take, { signal: ended.signal });
  document.addEventListener("drop", drop, { signal: ended.signal });
  return () => ended.abort();
}

/** Reads the dropped files. That is only possible during the event. Browsers represent folders as unreadable files. */
function filesIn({ items }: DataTransfer): PictureFile[] {
  return [...items].flatMap((item) => {
    const blob = item.getAsFile();
    return blob ? [{ blob, isFolder: item.webkitGetAsEntry()?.isDirectory }] : [];
  });
}
