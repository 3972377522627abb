import { logger } from "@zorvy/signals";
import type { Rgb } from "@zorvy/utils";
import { drawMetafile, isMetafile } from "./metafiles.ts";

/** Makes an image that can be drawn; nothing when the format is unknown or the data is damaged. */
export async function decodePicture(source: Blob): Promise<ImageBitmap | undefined> {
  if (typeof createImageBitmap === "undefined") return undefined;
  try {
    return await createImageBitmap(isMetafile(source) ? await drawMetafile(source) : source);
  } catch (error) {
    logger.warn("A picture can't be decoded", "model", { additional: { type: source.type, size: source.size }, error });
    return undefined;
  }
}

export const placeholderColor: Rgb = [128, 128, 128];
const placeholderSize = 16;
let placeholder: ImageBitmap | undefined;

/** Stands for images that aren't loaded. Processes that don't draw have none. */
export function placeholderPicture(): ImageBitmap | undefined {
  if (!placeholder && typeof OffscreenCanvas !== "undefined") {
    const canvas = new OffscreenCanvas(placeholderSize, placeholderSize);
    const context = canvas.getContext("2d")!;
    context.fillStyle = `rgb(${placeholderColor.join(" ")})`;
    context.fillRect(0, 0, placeholderSize, placeholderSize);
    placeholder = canvas.transferToImageBitmap();
  }
  return placeholder;
}
