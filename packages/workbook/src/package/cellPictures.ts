import type { PartNode } from "../model/PartNode.ts";
import type { CellPicture, SpreadsheetModel } from "../model/SpreadsheetModel.ts";
import { createFromObject } from "../nodes/createFromObject.ts";

type RichData = SpreadsheetModel["zorvyRichData"];

/**
 * Converts the root of the part with pictures in cells to the form in the model. Pictures whose files are missing are
 * dropped.
 */
export function readCellPictures(root: PartNode<"qix:CT_RichData"> | undefined): RichData {
  const entries = root?.picture.flatMap(({ key, name = "", assetId = "", index = 0, content, ...picture }) => {
    if (!key || !content) return [];
    const { contentType = "", contentExtension = "" } = picture;
    const entry: CellPicture = { asset: { id: assetId, content, contentType, contentExtension }, name, index };
    return [[key, entry] as const];
  });
  return { richData: Object.fromEntries(entries ?? []) };
}

/** The reverse of `readCellPictures`. */
export function writeCellPictures({ richData }: RichData): PartNode<"qix:CT_RichData"> {
  const picture = Object.entries(richData).map(([key, { asset, name, index }]) => {
    const { id: assetId, ...file } = asset;
    return { key, name, index, assetId, ...file };
  });
  return createFromObject("qix:CT_RichData", { picture });
}
