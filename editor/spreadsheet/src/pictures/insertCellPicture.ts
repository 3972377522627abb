import { type PictureFile, readPictureFile, tellWhyNotInserted } from "@zorvy/editor-shared/pictures";
import { setCellValueWithType } from "@zorvy/sheet-operations";
import { changeCells } from "../editing/changeCells.ts";
import type { FollowedCells } from "../selection/FollowedCells.ts";
import { cellPictureOf } from "./assetOf.ts";

/**
 * Puts a picture into a cell, in the place of what is there. It is as large as the cell, and goes along with it. Returns
 * whether the cell has taken it. If not, the user knows why.
 */
export async function insertCellPicture(file: PictureFile | undefined, cell: FollowedCells): Promise<boolean> {
  if (!file) return false;
  const read = await readPictureFile(file);
  if (!read.ok) tellWhyNotInserted(read.error, (file.blob as Partial<File>).name);
  const path = read.ok && cell.require();
  if (!path) return false;
  const [sheet, row, column] = path;
  return changeCells("InsertCellPicture", [path], (context) =>
    setCellValueWithType(context, [sheet, row, column], cellPictureOf(read.payload)),
  );
}
