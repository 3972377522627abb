import type { PictureFile } from "./readPictureFile.ts";

/**
 * Returns what the user lets go over a page, for as long as that is heard. Browsers give folders as files that can't be
 * read.
 */
export function droppedFiles({ items }: DataTransfer): PictureFile[] {
  return [...items].flatMap((item) => {
    const blob = item.getAsFile();
    return blob ? [{ blob, isFolder: item.webkitGetAsEntry()?.isDirectory }] : [];
  });
}
