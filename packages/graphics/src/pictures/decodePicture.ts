import { logger } from "@zorvy/signals";
import type { Rgb } from "@zorvy/utils";
import type { Box } from "../drawing/Box.ts";
import { decodeMetafile } from "./decodeMetafile.ts";
import { readPictureTags } from "./readPictureTags.ts";

/**
 * Maximum length of an image's longer side in pixels. Enough for a full page at 200 % on a high-resolution screen.
 * Larger photographs would take several times the memory.
 */
const MAX_SIDE = 2560;
const PIXELS_PER_INCH = 96;

type PictureSize = Pick<Box, "width" | "height">;

const decoded = new WeakMap<Blob, Promise<ImageBitmap | undefined>>();
const finished = new WeakMap<Blob, ImageBitmap | undefined>();
/** Sizes of images before they were reduced. */
const pixelSizes = new WeakMap<Blob, PictureSize>();

/** Decodes an image once for each file. Resolves with `undefined` if its format is unknown or it is damaged. */
export function decodePicture(source: Blob): Promise<ImageBitmap | undefined> {
  let image = decoded.get(source);
  if (!image) {
    decoded.set(source, (image = decode(source)));
    void image.then((made) => finished.set(source, made));
  }
  return image;
}

/**
 * Returns the image of a file if it was already decoded. Avoids a grey frame when a visible picture gets a new node.
 */
export function findDecodedPicture(source: Blob | undefined): ImageBitmap | undefined {
  return source && finished.get(source);
}

/**
 * Returns the size of a picture according to its resolution, in pixels at 96 per inch, or `undefined` if it can't be
 * decoded.
 */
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
    if (/[ew]mf$/.test(source.type)) return await decodeMetafile(source, MAX_SIDE);
    const image = await createImageBitmap(await withoutOrientation(source));
    pixelSizes.set(source, { width: image.width, height: image.height });
    return await limitSize(image);
  } catch (error) {
    logger.warn("A picture can't be decoded", "model", { additional: { type: source.type, size: source.size }, error });
    return undefined;
  }
}

/**
 * Removes the orientation tag of a photograph, which browsers would apply, because the document contains the rotation.
 */
async function withoutOrientation(source: Blob): Promise<Blob> {
  const { orientationAt: at } = await readPictureTags(source);
  if (at === undefined) return source;
  return new Blob([source.slice(0, at), Uint8Array.of(1), source.slice(at + 1)], { type: source.type });
}

async function limitSize(image: ImageBitmap): Promise<ImageBitmap> {
  const scale = MAX_SIDE / Math.max(image.width, image.height);
  if (!(scale < 1)) return image;
  const [resizeWidth, resizeHeight] = [Math.ceil(image.width * scale), Math.ceil(image.height * scale)];
  return createImageBitmap(image, { resizeWidth, resizeHeight, resizeQuality: "high" }).finally(() => image.close());
}

export const placeholderColor: Rgb = [128, 128, 128];
const placeholderSize = 16;
let placeholder: ImageBitmap | undefined;

/** Returns the placeholder for images that aren't loaded. Only pages have one. */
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
