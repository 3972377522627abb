import type { Picture } from "../drawing/DrawingContext.ts";

/** The pixels of a picture as they are now: canvases are drawn on again. */
export function takeSnapshot(picture: Picture, width = picture.width, height = picture.height): ImageData {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  context.drawImage(picture, 0, 0, width, height);
  return context.getImageData(0, 0, width, height);
}
