import { appStore } from "@zorvy/editor-shared";
import {
  type PictureFile,
  type PictureInsertion,
  readPictureFile,
  tellWhyNotInserted,
} from "@zorvy/editor-shared/pictures";
import type { Point } from "@zorvy/graphics";
import { insertPicture } from "@zorvy/sheet-operations";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { placeInSight, STEP } from "../drawings/placeInSight.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { assetOf } from "./assetOf.ts";

/**
 * Lays pictures over the active sheet, at the active cell or so far from it, as one step of undo, and selects the last
 * one. One that is larger than what is seen is made smaller. The user is told about each that is left out. Returns
 * whether there was one to insert.
 */
export async function insertPictures(files: readonly PictureFile[], shift?: Point): Promise<boolean> {
  if (!appStore.ensureEditing()) return false;
  const sheetId = sheetsStore.activeSheetId;
  const results = await Promise.all(files.map(readPictureFile));
  const pictures = results.flatMap((result, index) => {
    if (!result.ok) tellWhyNotInserted(result.error, (files[index]!.blob as Partial<File>).name);
    return result.ok ? [result.payload] : [];
  });
  // The user has gone to another sheet meanwhile, or the workbook is another one.
  return sheetsStore.activeSheetId === sheetId && layPictures(pictures, shift);
}

/** Does the same with pictures that the page knows already. */
export function layPictures(pictures: readonly PictureInsertion[], { x, y }: Point = { x: 0, y: 0 }): boolean {
  if (!pictures.length) return false;
  if (!drawingsStore.ensureUnlocked()) return false;
  const anchors = commandManager.change({ actionName: "insertPicture" }, (context) =>
    pictures.map((picture, at) => {
      const rect = placeInSight(picture, "cell", { x: x + at * STEP, y: y + at * STEP });
      return insertPicture(context, sheetsStore.activeSheetIndex, assetOf(picture), rect);
    }),
  );
  if (!anchors) return false;
  drawingsStore.select(anchors.at(-1));
  const [row, column] = selectionStore.activeCell;
  scrollStore.updateScroll([row, column]);
  return true;
}
