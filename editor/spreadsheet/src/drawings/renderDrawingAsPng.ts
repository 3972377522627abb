import { GREY_PICTURE } from "@zorvy/editor-shared";
import { toVisiblePng } from "@zorvy/graphics";
import { type DrawingItem, drawChartPicture, pictureOfAnchor } from "@zorvy/grid";
import { fromBase64 } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** Draws a chart or a picture as a PNG file for other programs. If the image is missing, the result is a grey box. */
export async function renderDrawingAsPng(
  model: SpreadsheetModel,
  sheet: number,
  { type, anchorIndex, position }: DrawingItem,
): Promise<Blob> {
  const { pic } = model.worksheet[sheet]!.drawing.wsDr.anchors[anchorIndex]!;
  const picture =
    type === "picture" && pic
      ? await pictureOfAnchor(pic)
      : await drawChartPicture(model, sheet, anchorIndex, position);
  const source = await picture.fetchSource();
  const shown = source && (await toVisiblePng(source, pic?.blipFill?.srcRect));
  return shown ?? new Blob([fromBase64(GREY_PICTURE) as Uint8Array<ArrayBuffer>], { type: "image/png" });
}
