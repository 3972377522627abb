/*
 * Connects pictures to the pointer and to file drops for as long as the service lives: `init`
 * registers both, and `onDestroy` receives what each registration returns. For dropped files,
 * `pointAt` decides whether the place is acceptable and sets the caret there.
 */
import { appStore } from "@zorvy/editor-shared";
import { acceptFiles } from "@zorvy/editor-shared/pictures";
import { viewport } from "@zorvy/graphics";
import { Initable, service } from "@zorvy/signals";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { hitTargetAt } from "../../selection/pointer/HitTarget.ts";
import { pointerInput } from "../../selection/pointer/PointerInput.ts";
import { selectionReveal } from "../../selection/screen/SelectionReveal.ts";
import { insertPicturesFromFiles } from "../insertion/insertPicturesFromFiles.ts";
import { pictureTool } from "./pictureTool.ts";

/** Handles pointer input on pictures, and picture files dropped on the pages. */
export class PictureInput extends Initable {
  override init(): void {
    super.init();
    this.onDestroy(pointerInput.addTool(pictureTool));
    this.onDestroy(acceptFiles(pointAt, insertPicturesFromFiles));
  }
}

export const pictureInput = service(PictureInput);

/** Moves the caret to where the files would be inserted. */
function pointAt(event: DragEvent): boolean {
  const isOnPages = !appStore.isReadonly && viewport.element?.contains(event.target as Node);
  const cursor = isOnPages ? hitTargetAt(event)?.textCursor : undefined;
  // Read-only documents, targets outside the viewport and places without a text position are
  // refused before the caret changes.
  if (!cursor) return false;
  editorSelection.setCaret(cursor);
  selectionReveal.cancel();
  return true;
}
