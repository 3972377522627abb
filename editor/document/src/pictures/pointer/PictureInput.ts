import { appStore, documentFocus, runningEdits } from "@zorvy/editor-shared";
import { droppedFiles } from "@zorvy/editor-shared/pictures";
import { viewport } from "@zorvy/graphics";
import { Initable, service } from "@zorvy/signals";
import { editorSelection } from "../../places/EditorSelection.ts";
import { hitAt } from "../../selection/pointer/HitTarget.ts";
import { pointerInput } from "../../selection/pointer/PointerInput.ts";
import { selectionReveal } from "../../selection/screen/SelectionReveal.ts";
import { insertPicturesFromFiles } from "../insertion/insertPicturesFromFiles.ts";
import { pictureTool } from "./pictureTool.ts";

/** Lets the pointer work on pictures, and bring files of them onto the pages. */
export class PictureInput extends Initable {
  override init(): void {
    super.init();
    this.onDestroy(pointerInput.addTool(pictureTool));
    const listening = new AbortController();
    this.onDestroy(() => listening.abort());
    // A drop right after entering only counts if that was taken, too.
    document.addEventListener("dragenter", takeFiles, { signal: listening.signal });
    document.addEventListener("dragover", takeFiles, { signal: listening.signal });
    document.addEventListener("drop", dropFiles, { signal: listening.signal });
  }
}

export const pictureInput = service(PictureInput);

/** The caret shows where the files would go. Returns whether they can go there. */
function takeFiles(event: DragEvent): boolean {
  const { dataTransfer, target } = event;
  if (!dataTransfer?.types.includes("Files") || !viewport.element?.contains(target as Node)) return false;
  const cursor = appStore.isReadonly ? undefined : hitAt(event)?.textCursor;
  if (!cursor) return false;
  event.preventDefault();
  dataTransfer.dropEffect = "copy";
  editorSelection.setCaret(cursor);
  selectionReveal.cancel();
  return true;
}

function dropFiles(event: DragEvent): void {
  if (!takeFiles(event)) return;
  documentFocus.focus();
  runningEdits.add(insertPicturesFromFiles(droppedFiles(event.dataTransfer!)));
}
