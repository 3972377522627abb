import { documentFocus, runningEdits } from "@zorvy/editor-shared";
import { droppedFiles } from "@zorvy/editor-shared/pictures";
import { Initable, service } from "@zorvy/signals";
import { selectCellUnder } from "../selection/selectCellUnder.ts";
import { insertPictures } from "./insertPictures.ts";

/** Lets files of pictures be dragged onto the sheet. The cell under the pointer is selected, and gets them. */
class PictureDrop extends Initable {
  override init(): void {
    super.init();
    const listening = new AbortController();
    this.onDestroy(() => listening.abort());
    // The selection moves along under the pointer. A drop right after that only counts if entering it was taken, too.
    document.addEventListener("dragenter", takeFiles, { signal: listening.signal });
    document.addEventListener("dragover", takeFiles, { signal: listening.signal });
    document.addEventListener("drop", dropFiles, { signal: listening.signal });
  }
}

export const pictureDrop = service(PictureDrop);

function takeFiles(event: DragEvent): boolean {
  const { dataTransfer } = event;
  if (!dataTransfer?.types.includes("Files") || !selectCellUnder(event)) return false;
  event.preventDefault();
  dataTransfer.dropEffect = "copy";
  return true;
}

function dropFiles(event: DragEvent): void {
  if (!takeFiles(event)) return;
  documentFocus.focus();
  runningEdits.add(insertPictures(droppedFiles(event.dataTransfer!)));
}
