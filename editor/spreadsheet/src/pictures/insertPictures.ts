import { appStore } from "@zorvy/editor-shared";
import {
  type PictureFile,
  type PictureInsertion,
  readPictureFile,
  showPictureFailure,
} from "@zorvy/editor-shared/pictures";
import type { Point } from "@zorvy/graphics";
import { insertPicture } from "@zorvy/sheet-operations";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { DRAWING_OFFSET, placeInVisibleArea } from "../drawings/placeInVisibleArea.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { pictureAssetOf } from "./pictureAssetOf.ts";

/**
 * Inserts pictures on the active sheet in one undo step, and selects the last one. They are placed at the active cell,
 * moved by `shift`. Pictures that are larger than the visible area are scaled down. Shows a notice for each file that
 * can't be read. Returns whether any picture was inserted.
 */
export async function insertPictures(files: readonly PictureFile[], shift?: Point): Promise<boolean> {
  if (!appStore.ensureEditing()) return false;
  const sheetId = sheetsStore.activeSheetId;
  const results = await Promise.all(files.map(readPictureFile));
  const pictures = results.flatMap((result, index) => {
    if (!result.ok) showPictureFailure(result.error, (files[index]!.blob as Partial<File>).name);
    return result.ok ? [result.payload] : [];
  });
  // The user may have selected another sheet since, or opened another workbook.
  return sheetsStore.activeSheetId === sheetId && placePictures(pictures, shift);
}

/** Like `insertPictures`, for pictures that are already loaded. */
export function placePictures(pictures: readonly PictureInsertion[], { x, y }: Point = { x: 0, y: 0 }): boolean {
  if (!pictures.length) return false;
  if (!drawingsStore.ensureUnlocked()) return false;
  const anchors = commandManager.change({ actionName: "insertPicture" }, (context) =>
    pictures.map((picture, at) => {
      const rect = placeInVisibleArea(picture, "cell", { x: x + at * DRAWING_OFFSET, y: y + at * DRAWING_OFFSET });
      return insertPicture(context, sheetsStore.activeSheetIndex, pictureAssetOf(picture), rect);
    }),
  );
  if (!anchors) return false;
  drawingsStore.select(anchors.at(-1));
  const [row, column] = selectionStore.activeCell;
  scrollStore.updateScroll([row, column]);
  return true;
}
