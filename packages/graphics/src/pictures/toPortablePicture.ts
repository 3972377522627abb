import { type PictureTags, readPictureTags } from "./readPictureTags.ts";

/** Nobody sees what is lost by this. */
const QUALITY = 0.95;

/** Where a JPEG file that a browser writes tells its resolution: the unit, and two numbers of two bytes. */
const resolutionPlace = { start: 13, end: 18 };
const INCHES = 1;

/**
 * Makes of a picture what all programs show alike in the document that gets it. They go by the pixels alone, so a
 * photograph is turned as its camera was held, and many can't read WebP. Other pictures stay as they are, and damaged
 * ones, too.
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
