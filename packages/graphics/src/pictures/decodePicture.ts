import { logger } from "@zorvy/signals";
import type { Rgb } from "@zorvy/utils";
import type { Box } from "../drawing/Box.ts";
import { decodeMetafile } from "./decodeMetafile.ts";
import { readPictureTags } from "./readPictureTags.ts";

/** Enough for a page's width at twice its size on a fine screen. A photograph would take several times the memory. */
const LONGEST_SIDE = 2560;
const PIXELS_PER_INCH = 96;

type PictureSize = Pick<Box, "width" | "height">;

const decoded = new WeakMap<Blob, Promise<ImageBitmap | undefined>>();
const finished = new WeakMap<Blob, ImageBitmap | undefined>();
/** What the images measured before they were made smaller. */
const pixelSizes = new WeakMap<Blob, PictureSize>();

/** Makes an image that can be drawn, once for each file; nothing when the format is unknown or the data is damaged. */
export function decodePicture(source: Blob): Promise<ImageBitmap | undefined> {
  let image = decoded.get(source);
  if (!image) {
    decoded.set(source, (image = decode(source)));
    void image.then((made) => finished.set(source, made));
  }
  return image;
}

/**
 * The image of a file, if it has been made already. A new node for a picture that is seen would else be grey for a
 * frame.
 */
export function findDecodedPicture(source: Blob | undefined): ImageBitmap | undefined {
  return source && finished.get(source);
}

/** The size in pixels at 96 per inch that a picture has by its resolution. Nothing when it can't be decoded. */
export async function measurePicture(source: Blob): Promise<PictureSize | undefined> {
  const image = await decodePicture(source);
  const { width, height } = pixelSizes.get(source) ?? image ?? {};
  if (!width || !height) return undefined;
  const { x, y } = (await readPictureTags(source)).resolution ?? { x: PIXELS_PER_INCH, y: PIXELS_PER_INCH };
  return { width: (width * PIXELS_PER_INCH) / x, height: (height * PIXELS_PER_INCH) / y };
}

async function decode(source: Blob): Promise<ImageBitmap | undefined> {
  if (typeof createImageBitmap === "undefined") return undefined;
  try {
    if (/[ew]mf$/.test(source.type)) return await decodeMetafile(source, LONGEST_SIDE);
    const image = await createImageBitmap(await withoutOrientation(source));
    pixelSizes.set(source, { width: image.width, height: image.height });
    return await limitSize(image);
  } catch (error) {
    logger.warn("A picture can't be decoded", "model", { additional: { type: source.type, size: source.size }, error });
    return undefined;
  }
}

/** A document says itself how its photographs are turned. Browsers would also turn them as their cameras were held. */
async function withoutOrientation(source: Blob): Promise<Blob> {
  const { orientationAt: at } = await readPictureTags(source);
  if (at === undefined) return source;
  return new Blob([source.slice(0, at), Uint8Array.of(1), source.slice(at + 1)], { type: source.type });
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
