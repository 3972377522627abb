import { decodePicture, type Picture } from "@zorvy/graphics";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { sourceOfBlip } from "../drawings/pictureOfAnchor.ts";

/** Loads a picture that cells show. It has no content if loading fails. */
export async function loadCellPicture({ zorvyRichData }: SpreadsheetModel, name: string): Promise<Picture> {
  const asset = zorvyRichData.richData[name]?.asset;
  const source = asset && (await sourceOfBlip(asset));
  const content = source && (await decodePicture(source));
  return { content, fetchSource: () => Promise.resolve(source) };
}
