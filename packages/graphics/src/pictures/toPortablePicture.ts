import { type PictureTags, readPictureTags } from "./readPictureTags.ts";

/** JPEG quality without visible loss. */
const QUALITY = 0.95;

/** The range with the resolution in JPEG files that browsers create: the unit, and two 16-bit numbers. */
const resolutionPlace = { start: 13, end: 18 };
const INCHES = 1;

/**
 * Converts a picture so that all programs display it in the same way. Many ignore the camera orientation, so the pixels
 * of photographs are rotated, and many can't read WebP. Other and damaged pictures stay unchanged.
 */
export async function toPortablePicture(source: Blob): Promise<Blob> {
  const tags = await readPictureTags(source);
  const isWebp = source.type === "image/webp";
  const image = tags.orientation === 1 && !isWebp ? undefined : await createImageBitmap(source).catch(() => undefined);
  if (!image) return source;
  const canvas = new OffscreenCanvas(image.width, image.height);
  canvas.getContext("2d")!.drawImage(image, 0, 0);
  image.close();
  if (isWebp) return canvas.convertToBlob({ type: "image/png" });
  const turned = await canvas.convertToBlob({ type: "image/jpeg", quality: QUALITY });
  return new Blob([turned.slice(0, resolutionPlace.start), resolutionOf(tags), turned.slice(resolutionPlace.end)], {
    type: turned.type,
  });
}

function resolutionOf({ resolution, orientation }: PictureTags): DataView<ArrayBuffer> {
  const field = new DataView(new ArrayBuffer(resolutionPlace.end - resolutionPlace.start));
  const { x, y } = resolution ?? { x: 1, y: 1 };
  const liesOnSide = orientation > 4;
  field.setUint8(0, resolution ? INCHES : 0);
  field.setUint16(1, liesOnSide ? y : x);
  field.setUint16(3, liesOnSide ? x : y);
  return field;
}
