import { type PictureFile, readPictureFile, tellWhyNotInserted } from "@zorvy/editor-shared/pictures";
import { setCellValueWithType } from "@zorvy/sheet-operations";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { cellPictureOf } from "./assetOf.ts";

/**
 * Puts a picture into the active cell, in the place of what is there. It is as large as the cell, and goes along with it. Returns
 * whether the cell has taken it. If not, the user knows why.
 */
export async function insertCellPicture(file: PictureFile | undefined): Promise<boolean> {
  if (!file) return false;
  const [sheetId, [row, column]] = [sheetsStore.activeSheetId, selectionStore.current.activeCell];
  const read = await readPictureFile(file);
  if (!read.ok) tellWhyNotInserted(read.error, (file.blob as Partial<File>).name);
  if (!read.ok || sheetsStore.activeSheetId !== sheetId) return false;
  const sheet = sheetsStore.activeSheetIndex;
  return changeCells("InsertCellPicture", [[sheet, row, column, row, column]], (context) =>
    setCellValueWithType(context, [sheet, row, column], cellPictureOf(read.payload)),
  );
}
