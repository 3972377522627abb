/*
 * Searches a workbook for one picture and returns where it is held, so that callers can update
 * those places in a change. Drawings are found through the anchors of the sheets, cell pictures
 * through the rich data. The search itself changes nothing.
 */
import type { AssetStub } from "@zorvy/core-contracts";
import { parseAssetId } from "@zorvy/graphics";
import type { PictureAsset } from "@zorvy/sheet-operations";
import type { ModelPath, SpreadsheetModel } from "@zorvy/workbook";

interface HeldPicture {
  /**
   * Leads to the object that has `content` as a property, so callers pass the key separately when
   * they update it.
   */
  readonly path: ModelPath;
  readonly content: AssetStub;
}

/**
 * Finds the places where a workbook contains a picture inserted by the user, on its sheets and in cells. `hash`
 * distinguishes pictures with the same id.
 */
export function picturesInModel(
  { worksheet, zorvyRichData }: SpreadsheetModel,
  { id, hash }: { id: string; hash?: string },
): { overSheets: HeldPicture[]; inCells: HeldPicture[] } {
  const { userId, index } = parseAssetId(id);
  const held = (path: ModelPath, asset: Partial<PictureAsset> | undefined): HeldPicture[] => {
    const content = asset?.content as AssetStub | undefined;
    // An omitted `hash` matches only content that has none, such as a picture still being
    // downloaded.
    const isMeant =
      content?.t_ === "asset" && content.userId === userId && content.index === index && content.hash === hash;
    return isMeant ? [{ path, content }] : [];
  };
  return {
    overSheets: worksheet.flatMap((node, sheet) =>
      (node?.drawing.wsDr.anchors ?? []).flatMap(({ pic }, at) =>
        held(["worksheet", sheet, "drawing", "wsDr", "anchors", at, "pic", "blipFill", "blip"], pic?.blipFill?.blip),
      ),
    ),
    inCells: Object.entries(zorvyRichData.richData).flatMap(([name, { asset }]) =>
      held(["zorvyRichData", "richData", name, "asset"], asset),
    ),
  };
}
