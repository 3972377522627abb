import { type PictureFile, readPictureFile, tellWhyNotInserted } from "@zorvy/editor-shared/pictures";
import { setCellValueWithType } from "@zorvy/sheet-operations";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { cellPictureOf } from "./assetOf.ts";

/** Puts a picture into the active cell, in the place of what is there. It is as large as the cell, and goes along with it. */
export async function insertCellPicture(file: PictureFile | undefined): Promise<void> {
  if (!file) return;
  const [sheetId, [row, column]] = [sheetsStore.activeSheetId, selectionStore.current.activeCell];
  const read = await readPictureFile(file);
  if (!read.ok) tellWhyNotInserted(read.error, (file.blob as Partial<File>).name);
  else if (sheetsStore.activeSheetId === sheetId) {
    const sheet = sheetsStore.activeSheetIndex;
    changeCells("InsertCellPicture", [[sheet, row, column, row, column]], (context) =>
      setCellValueWithType(context, [sheet, row, column], cellPictureOf(read.payload)),
    );
  }
}
