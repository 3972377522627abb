import { prepareTextContext } from "../text/prepareTextContext.ts";
import type { PdfText } from "./PdfCanvasContext.ts";

/** Pixels of the picture to one of the page: sharp on paper too. */
const SHARPNESS = 4;

export interface TextPicture {
  pixels: ImageData;
  /** Where its corner lies, seen from the start of the text on the baseline, and how large it is there. */
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Draws what only the page has letters for: emoji, and scripts of which no font ships. */
export function takeTextPicture({ text, fontString, color }: PdfText): TextPicture {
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
