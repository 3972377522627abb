import { prepareTextContext } from "../text/prepareTextContext.ts";
import type { PdfText } from "./PdfCanvasContext.ts";

/** Pixels of the image per pixel of the page, so that it is also sharp on paper. */
const SHARPNESS = 4;

export interface TextImage {
  pixels: ImageData;
  /** Position of the top left corner relative to the start of the text on the baseline, and the size on the page. */
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Draws text to an image that only the browser can draw: emoji, and scripts without a shipped font. */
export function renderTextImage({ text, fontString, color }: PdfText): TextImage {
  const context = document.createElement("canvas").getContext("2d", { willReadFrequently: true })!;
  const prepare = () => {
    prepareTextContext(context);
    context.font = fontString;
  };
  prepare();
  const metrics = context.measureText(text);
  const left = -Math.ceil(metrics.actualBoundingBoxLeft) - 1;
  const top = -Math.ceil(metrics.actualBoundingBoxAscent) - 1;
  const width = Math.ceil(metrics.actualBoundingBoxRight) + 1 - left;
  const height = Math.ceil(metrics.actualBoundingBoxDescent) + 1 - top;
  context.canvas.width = width * SHARPNESS;
  context.canvas.height = height * SHARPNESS;
  prepare();
  context.fillStyle = color;
  context.scale(SHARPNESS, SHARPNESS);
  context.fillText(text, -left, -top);
  const pixels = context.getImageData(0, 0, context.canvas.width, context.canvas.height);
  return { pixels, left, top, width, height };
}
