import { fetchPastedPicture, readPictureFile } from "@zorvy/editor-shared/pictures";
import type { AssetRecord, Point, Size } from "@zorvy/graphics";
import { type PictureValue, removeCellPictures } from "@zorvy/sheet-operations";
import { when } from "@zorvy/signals";
import { placeInVisibleArea } from "../drawings/placeInVisibleArea.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { placePictures } from "./insertPictures.ts";
import { pictureAssetOf } from "./pictureAssetOf.ts";
import { picturesInModel } from "./picturesInModel.ts";

/** In pixels: the width and height of a picture until its size is known. */
const PROVISIONAL_SIDE = 96;

/**
 * Returns the value of a cell with a picture that is still being downloaded. If the download fails, the cell is
 * cleared.
 */
export function downloadCellPicture(address: string): PictureValue {
  const asset = fetchPastedPicture(address);
  const name = crypto.randomUUID();
  void completeCells(asset, name);
  return {
    // A getter, because the value may be pasted again after the download has finished.
    get picture() {
      return pictureAssetOf({ asset });
    },
    name,
  };
}

/**
 * Inserts a picture on the active sheet that is still being downloaded. By default it gets the size of its file after
 * the download.
 */
export function insertPictureFromAddress(address: string, size?: Size, shift?: Point): void {
  const asset = fetchPastedPicture(address);
  const provisional = size ?? { width: PROVISIONAL_SIDE, height: PROVISIONAL_SIDE };
  if (placePictures([{ asset, ...provisional }], shift))
    void completeDrawings(asset, placeInVisibleArea(provisional, "cell"), size);
}

/** Updates the cells when the download has finished. If the user has undone the paste, waits for a redo. */
async function completeCells(asset: AssetRecord, name: string): Promise<void> {
  const pictures = () => commandManager.model.zorvyRichData.richData;
  for (let isRemoved = true; isRemoved; ) {
    await when(() => !asset.isBusy && name in pictures());
    const read = asset.trustedSource && (await readPictureFile({ blob: asset.trustedSource }));
    if (!(name in pictures())) continue;
    isRemoved = !!commandManager.change({ actionName: "completePicture", skipAddToUndoManager: true }, (context) => {
      if (!read?.ok) removeCellPictures(context, [name]);
      else {
        const path = ["zorvyRichData", "richData", name];
        context.update(path, "asset", { ...pictures()[name]!.asset, ...pictureAssetOf(read.payload) });
      }
      return !read?.ok;
    });
    // A file that was saved in the meantime still contains the picture.
    if (isRemoved) asset.status = "DELETED";
  }
}

async function completeDrawings(asset: AssetRecord, provisional: Size, size: Size | undefined): Promise<void> {
  const places = () => picturesInModel(commandManager.model, { id: asset.id }).overSheets;
  await when(() => asset.isTrusted && places().length > 0);
  const read = await readPictureFile({ blob: asset.trustedSource! });
  if (!read.ok) return;
  const { width: cx, height: cy } = placeInVisibleArea(size ?? read.payload, "cell");
  commandManager.change({ actionName: "completePicture", skipAddToUndoManager: true }, (context) => {
    for (const { path } of places()) {
      for (const [key, value] of Object.entries(pictureAssetOf(read.payload))) context.update(path, key, value);
      const [anchorPath, sheet, at] = [path.slice(0, -3), path[1] as number, path.at(-4) as number];
      const anchor = context.worksheet(sheet).drawing.wsDr.anchors[at]!;
      // If the user has resized the picture in the meantime, that size stays.
      const { ext } = anchor as { ext?: { cx?: number; cy?: number } };
      if (ext?.cx !== provisional.width || ext.cy !== provisional.height) continue;
      context.update(anchorPath, "ext", { cx, cy });
      if (anchor.pic?.spPr?.xfrm) context.update([...anchorPath, "pic", "spPr", "xfrm"], "ext", { cx, cy });
    }
  });
}
