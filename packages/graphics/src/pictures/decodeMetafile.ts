/** Number of pixels per unit of a vector drawing, so that it stays sharp when it is zoomed or printed. */
const DETAIL = 3;
/** A malicious drawing could take forever. */
const TIME_LIMIT_MS = 5000;

/**
 * Offsets in the header of an EMF file. Rectangles are stored as left, top, right and bottom, sizes as width and
 * height.
 */
const header = {
  length: 4,
  bounds: 8,
  frame: 24,
  signature: 40,
  byteCount: 48,
  recordCount: 52,
  screenPixels: 72,
  screenMillimeters: 80,
  size: 88,
};
const EMF_SIGNATURE = 0x464d4520;
/** Offsets in the header of a WMF file, which may follow an outer header. Its lengths are in 16-bit words. */
const wmf = { wordCount: 6, size: 18, outerSignature: 0x9ac6cdd7, outerSize: 22 };

/** The raster operations that fill a rectangle. */
const WHITE = 0x00ff0062;
const BLACK = 0x00000042;
/** A rectangle that is larger than any drawing. */
const GROUND = { start: -16_000, length: 32_000 };

/**
 * Decodes an EMF or WMF drawing, which browsers don't support. Documents use them for formulas, clip art and embedded
 * files.
 */
export async function decodeMetafile(source: Blob, longestSide: number): Promise<ImageBitmap> {
  const { convertMetafileToImageData } = await import("emf-converter/lite");
  const file = await source.arrayBuffer();
  keepMargins(new DataView(file));
  const convertOn = (color: number) =>
    convertMetafileToImageData(onGround(file, color), {
      dpiScale: DETAIL,
      maxWidth: longestSide,
      maxHeight: longestSide,
      gdiAntialias: true,
      // With a signal, the converter pauses regularly, so that the renderer stays responsive.
      signal: AbortSignal.timeout(TIME_LIMIT_MS),
    });
  const onWhite = await convertOn(WHITE);
  const onBlack = await convertOn(BLACK);
  if (!onWhite || !onBlack) throw new Error("The drawing is damaged");
  uncover(onWhite.data, onBlack.data);
  return createImageBitmap(new ImageData(onWhite.data as ImageDataArray, onWhite.width, onWhite.height));
}

/**
 * The converter crops an EMF drawing to the bounds of its content, but documents show the whole frame. So this replaces
 * the bounds by the frame.
 */
function keepMargins(file: DataView): void {
  const read = (place: number, index = 0) => file.getInt32(place + 4 * index, true);
  if (!isEmf(file)) return;
  const inPixels = (side: number) =>
    Math.round(
      (read(header.frame, side) * read(header.screenPixels, side % 2)) / read(header.screenMillimeters, side % 2) / 100,
    );
  const frame = [0, 1, 2, 3].map(inPixels) as [number, number, number, number];
  if (!(frame[2] > frame[0] && frame[3] > frame[1])) return;
  for (const [side, value] of frame.entries()) file.setInt32(header.bounds + 4 * side, value, true);
}

function isEmf(file: DataView): boolean {
  return file.byteLength >= header.size && file.getInt32(header.signature, true) === EMF_SIGNATURE;
}

/**
 * Adds a background colour to a drawing. Icons combine their pixels with those below, and the converter treats missing
 * ones as black.
 */
function onGround(file: ArrayBuffer, color: number): Blob {
  return isEmf(new DataView(file)) ? emfOnGround(file, color) : wmfOnGround(file, color);
}

function emfOnGround(file: ArrayBuffer, color: number): Blob {
  const start = new DataView(file).getUint32(header.length, true);
  const head = new DataView(file.slice(0, start));
  const { start: corner, length } = GROUND;
  const fill = new Int32Array(25);
  fill.set([76, fill.byteLength, 0, 0, 0, 0, corner, corner, length, length, color]);
  head.setUint32(header.byteCount, head.getUint32(header.byteCount, true) + fill.byteLength, true);
  head.setUint32(header.recordCount, head.getUint32(header.recordCount, true) + 1, true);
  return new Blob([head, fill, file.slice(start)]);
}

function wmfOnGround(file: ArrayBuffer, color: number): Blob {
  const hasOuterHeader = new DataView(file).getUint32(0, true) === wmf.outerSignature;
  const start = hasOuterHeader ? wmf.outerSize : 0;
  const head = new DataView(file.slice(0, start + wmf.size));
  const { start: corner, length } = GROUND;
  const fill = Int16Array.of(9, 0, 0x061d, color & 0xffff, color >> 16, length, length, corner, corner);
  head.setUint32(start + wmf.wordCount, head.getUint32(start + wmf.wordCount, true) + fill.length, true);
  return new Blob([head, fill, file.slice(start + wmf.size)]);
}

/** Computes the opacity of each pixel by comparing the drawing on a white and on a black background. */
function uncover(onWhite: Uint8ClampedArray, onBlack: Uint8ClampedArray): void {
  for (let at = 0; at < onWhite.length; at += 4) {
    const shining = Math.max(
      onWhite[at]! - onBlack[at]!,
      onWhite[at + 1]! - onBlack[at + 1]!,
      onWhite[at + 2]! - onBlack[at + 2]!,
    );
    const opacity = 255 - Math.max(0, shining);
    if (opacity === 255) continue;
    for (let channel = at; channel < at + 3; channel++)
      onWhite[channel] = opacity ? (onBlack[channel]! * 255) / opacity : 0;
    onWhite[at + 3] = opacity;
  }
}
