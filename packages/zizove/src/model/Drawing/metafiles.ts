import { VError } from "@zorvy/utils";

/** Enough pixels for print, and no more than a page of them. A damaged file is given up after a while. */
const options = { dpiScale: 3, maxWidth: 2400, maxHeight: 2400, maxCanvasDimension: 2400, gdiAntialias: true };
const TIME_LIMIT_MS = 10_000;

/** Whether a picture is a record of drawing commands, as the previews of embedded objects and formulas are. */
export function isMetafile({ type }: Blob): boolean {
  return type === "image/x-emf" || type === "image/x-wmf";
}

/** Draws it in slices. The library is loaded with the first such picture, since few documents have one. */
export async function drawMetafile(source: Blob): Promise<ImageData> {
  const { convertMetafileToImageData } = await import("emf-converter/lite");
  const image = await convertMetafileToImageData(source, { ...options, signal: AbortSignal.timeout(TIME_LIMIT_MS) });
  if (!image) throw new VError("The metafile draws nothing");
  return new ImageData(image.data as ImageDataArray, image.width, image.height);
}
