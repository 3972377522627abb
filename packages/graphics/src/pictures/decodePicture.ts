import { logger } from "@zorvy/signals";
import type { Rgb } from "@zorvy/utils";
import { decodeMetafile } from "./decodeMetafile.ts";

/** Enough for a page's width at twice its size on a fine screen. A photograph would take several times the memory. */
const LONGEST_SIDE = 2560;

const decoded = new WeakMap<Blob, Promise<ImageBitmap | undefined>>();
const finished = new WeakMap<Blob, ImageBitmap | undefined>();

/** Makes an image that can be drawn, once for each file; nothing when the format is unknown or the data is damaged. */
export function decodePicture(source: Blob): Promise<ImageBitmap | undefined> {
  let image = decoded.get(source);
  if (!image) {
    decoded.set(source, (image = decode(source)));
    void image.then((made) => finished.set(source, made));
  }
  return image;
}

/** The image of a file, if it has been made already. A new node for a picture that is seen would else be grey for a frame. */
export function findDecodedPicture(source: Blob | undefined): ImageBitmap | undefined {
  return source && finished.get(source);
}

async function decode(source: Blob): Promise<ImageBitmap | undefined> {
  if (typeof createImageBitmap === "undefined") return undefined;
  try {
    if (/[ew]mf$/.test(source.type)) return await decodeMetafile(source, LONGEST_SIDE);
    return await limitSize(await createImageBitmap(source));
  } catch (error) {
    logger.warn("A picture can't be decoded", "model", { additional: { type: source.type, size: source.size }, error });
    return undefined;
  }
}

async function limitSize(image: ImageBitmap): Promise<ImageBitmap> {
  const scale = LONGEST_SIDE / Math.max(image.width, image.height);
  if (!(scale < 1)) return image;
  const [resizeWidth, resizeHeight] = [Math.ceil(image.width * scale), Math.ceil(image.height * scale)];
  return createImageBitmap(image, { resizeWidth, resizeHeight, resizeQuality: "high" }).finally(() => image.close());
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
