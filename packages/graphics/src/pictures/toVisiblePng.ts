import type { Edges } from "../drawing/Edges.ts";
import { decodePicture } from "./decodePicture.ts";

/**
 * Returns the visible part of an image as a PNG file for other programs, or `undefined` if it can't be decoded. Cropped
 * parts are removed, because other programs could reveal them.
 */
export async function toVisiblePng(source: Blob, srcRect: Edges = {}): Promise<Blob | undefined> {
  const { l = 0, t = 0, r = 0, b = 0 } = srcRect;
  const isCropped = (l || t || r || b) && l + r < 1 && t + b < 1;
  if (source.type === "image/png" && !isCropped) return source;
  const image = await decodePicture(source);
  if (!image) return undefined;
  const { width, height } = image;
  const sizeOf = (side: number, share: number) => Math.max(1, Math.round(side * share));
  const canvas = isCropped
    ? new OffscreenCanvas(sizeOf(width, 1 - l - r), sizeOf(height, 1 - t - b))
    : new OffscreenCanvas(width, height);
  const [x, y] = isCropped ? [-l * width, -t * height] : [0, 0];
  canvas.getContext("2d")!.drawImage(image, Math.round(x), Math.round(y));
  return canvas.convertToBlob({ type: "image/png" });
}
