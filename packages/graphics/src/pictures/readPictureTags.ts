import { unitRatios } from "@zorvy/utils";

/** Metadata of an image file. */
export interface PictureTags {
  /** In pixels per inch. `undefined` if the file contains no usable value. */
  readonly resolution?: Resolution;
  /** The Exif orientation: 1 is upright, and from 5 the picture is on its side. */
  readonly orientation: number;
  /** The offset of the byte with the orientation. */
  readonly orientationAt?: number;
}

export interface Resolution {
  readonly x: number;
  readonly y: number;
}

/** Maximum length of the metadata before the pixels. */
const MAX_HEAD_BYTES = 1 << 17;

const JPEG_START = 0xffd8;
const PNG_START = 0x8950;
const BMP_START = 0x424d;
const jpeg = { general: 0xffe0, camera: 0xffe1, pixels: 0xffda };
const exif = { orientation: 0x112, xResolution: 0x11a, yResolution: 0x11b, unit: 0x128 };

/**
 * Reads the metadata of a JPEG, PNG or BMP file. Other formats have none; for damaged files, returns the readable part.
 */
export async function readPictureTags(source: Blob): Promise<PictureTags> {
  const head = new DataView(await source.slice(0, MAX_HEAD_BYTES).arrayBuffer());
  try {
    const start = head.getUint16(0);
    if (start === JPEG_START) return readJpeg(head);
    if (start === PNG_START) return { orientation: 1, resolution: readPng(head) };
    if (start === BMP_START)
      return { orientation: 1, resolution: perMeter(head.getInt32(38, true), head.getInt32(42, true)) };
  } catch (error) {
    if (!(error instanceof RangeError)) throw error;
  }
  return { orientation: 1 };
}

function readJpeg(head: DataView): PictureTags {
  let general: Resolution | undefined;
  let camera: PictureTags = { orientation: 1 };
  for (let at = 2; at + 18 < head.byteLength && head.getUint16(at) !== jpeg.pixels; at += 2 + head.getUint16(at + 2)) {
    const marker = head.getUint16(at);
    if (marker >> 8 !== 0xff) break;
    if (marker === jpeg.general && hasName(head, at + 4, "JFIF"))
      general = resolutionIn(head.getUint8(at + 11), head.getUint16(at + 12), head.getUint16(at + 14));
    if (marker === jpeg.camera && hasName(head, at + 4, "Exif")) camera = readExif(head, at + 10);
  }
  return { ...camera, resolution: general ?? camera.resolution };
}

function readExif(head: DataView, start: number): PictureTags {
  const isLittle = head.getUint8(start) === 0x49;
  const list = start + head.getUint32(start + 4, isLittle);
  const places = new Map<number, number>();
  for (let left = head.getUint16(list, isLittle), at = list + 2; left > 0; left--, at += 12)
    places.set(head.getUint16(at, isLittle), at + 8);
  const short = (tag: number) => (places.has(tag) ? head.getUint16(places.get(tag)!, isLittle) : undefined);
  const ratio = (tag: number) => {
    const at = places.has(tag) ? start + head.getUint32(places.get(tag)!, isLittle) : undefined;
    return at === undefined ? 0 : head.getUint32(at, isLittle) / head.getUint32(at + 4, isLittle);
  };
  const orientation = short(exif.orientation) ?? 1;
  const isKnown = orientation > 1 && orientation <= 8;
  return {
    orientation: isKnown ? orientation : 1,
    orientationAt: isKnown ? places.get(exif.orientation)! + (isLittle ? 0 : 1) : undefined,
    resolution: resolutionIn((short(exif.unit) ?? 2) - 1, ratio(exif.xResolution), ratio(exif.yResolution)),
  };
}

function readPng(head: DataView): Resolution | undefined {
  for (let at = 8; !hasName(head, at + 4, "IDAT"); at += 12 + head.getUint32(at)) {
    if (hasName(head, at + 4, "pHYs"))
      return head.getUint8(at + 16) === 1 ? perMeter(head.getUint32(at + 8), head.getUint32(at + 12)) : undefined;
  }
  return undefined;
}

function hasName(head: DataView, at: number, name: string): boolean {
  return [...name].every((letter, index) => head.getUint8(at + index) === letter.charCodeAt(0));
}

const perMeter = (x: number, y: number) => resolutionIn(2, x / 100, y / 100);

/**
 * Converts a resolution to pixels per inch. `unit` is 1 for inches and 2 for centimetres. For other units, the numbers
 * are only the aspect ratio of a pixel.
 */
function resolutionIn(unit: number, x: number, y: number): Resolution | undefined {
  const scale = unit === 1 ? 1 : unit === 2 ? unitRatios.centimetersPerInch : 0;
  // Some programs write 1 if the resolution is unknown.
  return x * scale > 1 && y * scale > 1 && Number.isFinite(x + y) ? { x: x * scale, y: y * scale } : undefined;
}
