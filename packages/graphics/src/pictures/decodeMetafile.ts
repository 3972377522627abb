/** Drawings have no pixels. They get this many for each that they measure, to be sharp when zoomed and on paper. */
const DETAIL = 3;
/** A drawing can be made to take for ever. */
const TIME_LIMIT_MS = 5000;

/** Places in the header of an EMF file. Rectangles are left, top, right and bottom; sizes are width and height. */
const header = { bounds: 8, frame: 24, signature: 40, screenPixels: 72, screenMillimeters: 80, size: 88 };
const EMF_SIGNATURE = 0x464d4520;

/** Browsers don't know the drawings of Windows, which documents keep for formulas, clip art and embedded files. */
export async function decodeMetafile(source: Blob, longestSide: number): Promise<ImageBitmap> {
  const { convertMetafileToImageData } = await import("emf-converter/lite");
  const file = await source.arrayBuffer();
  keepMargins(new DataView(file));
  const pixels = await convertMetafileToImageData(file, {
    dpiScale: DETAIL,
    maxWidth: longestSide,
    maxHeight: longestSide,
    gdiAntialias: true,
    // With a signal it pauses now and then, so that the page answers its user.
    signal: AbortSignal.timeout(TIME_LIMIT_MS),
  });
  if (!pixels) throw new Error("The drawing is damaged");
  return createImageBitmap(new ImageData(pixels.data as ImageDataArray, pixels.width, pixels.height));
}

/** The converter cuts an EMF drawing to the bounds of its ink. Documents show its whole frame, so that becomes the bounds. */
function keepMargins(file: DataView): void {
  const read = (place: number, index = 0) => file.getInt32(place + 4 * index, true);
  if (file.byteLength < header.size || read(header.signature) !== EMF_SIGNATURE) return;
  const inPixels = (side: number) =>
    Math.round(
      (read(header.frame, side) * read(header.screenPixels, side % 2)) / read(header.screenMillimeters, side % 2) / 100,
    );
  const frame = [0, 1, 2, 3].map(inPixels) as [number, number, number, number];
  if (!(frame[2] > frame[0] && frame[3] > frame[1])) return;
  for (const [side, value] of frame.entries()) file.setInt32(header.bounds + 4 * side, value, true);
}
