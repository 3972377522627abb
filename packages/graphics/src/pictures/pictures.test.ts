/*
 * Tests how resolution and orientation are read from picture files, and how decoding and measuring
 * use them. The files are built byte by byte and contain just the headers that matter, without
 * real image data. A stub replaces the browser's decoder, so sizes are fixed and the file that
 * reaches it can be inspected.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { decodePicture, measurePicture } from "./decodePicture.ts";
import { readPictureTags } from "./readPictureTags.ts";

type Field = string | number | [value: number, size: number, isLittle?: boolean];

/** Creates a file of strings, bytes and multi-byte numbers. */
function fileOf(...fields: Field[]): Blob {
  const parts = fields.map((field) => {
    if (typeof field === "string") return Uint8Array.from(field, (letter) => letter.charCodeAt(0));
    const [value, size, isLittle] = typeof field === "number" ? [field, 1] : field;
    // Lists the lowest byte first, so big-endian fields are reversed: `[0xffe0, 2]` becomes ff,
    // e0.
    const bytes = Array.from({ length: size }, (_, at) => (value / 256 ** at) & 255);
    return Uint8Array.from(isLittle ? bytes : bytes.reverse());
  });
  return new Blob([...parts, new Uint8Array(64)]);
}

/**
 * The length of 16 counts itself, the five letters and the fields after them, but not the marker.
 */
const general = (unit: number, x: number, y: number): Field[] => [
  [0xffe0, 2],
  [16, 2],
  "JFIF\0",
  [0x101, 2],
  unit,
  [x, 2],
  [y, 2],
  [0, 2],
];
/** Returns the Exif data of a photograph with this orientation and 72 pixels per inch. */
const camera = (orientation: number, isLittle: boolean): Field[] => {
  const short = (value: number): Field => [value, 2, isLittle];
  const long = (value: number): Field => [value, 4, isLittle];
  const entry = (tag: number, type: number, value: Field[]) => [short(tag), short(type), long(1), ...value];
  // Offsets count from the byte order mark. The three entries end at 46 and the closing zero at
  // 50, where both resolutions find the fraction 720 / 10.
  return [
    [0xffe1, 2],
    [72, 2],
    "Exif\0\0",
    isLittle ? "II" : "MM",
    short(42),
    long(8),
    short(3),
    ...entry(0x112, 3, [short(orientation), short(0)]),
    ...entry(0x11a, 5, [long(50)]),
    ...entry(0x11b, 5, [long(50)]),
    long(0),
    long(720),
    long(10),
  ];
};
const jpeg = (...fields: Field[]) => fileOf([0xffd8, 2], ...fields, [0xffda, 2]);
/**
 * 11,811 pixels per metre times 0.0254 gives 300 per inch. The 17 zeros fill the 13 bytes of IHDR
 * data and its checksum.
 */
const png = (unit: number) =>
  fileOf("\x89PNG\r\n\x1a\n", [13, 4], "IHDR", ...Array(17).fill(0), [9, 4], "pHYs", [11_811, 4], [11_811, 4], unit);

it.each([
  ["a photograph on its side", jpeg(...camera(6, false)), 6, 72],
  ["one with its bytes the other way round", jpeg(...camera(8, true)), 8, 72],
  ["one that says its resolution twice", jpeg(...general(1, 300, 300), ...camera(3, true)), 3, 300],
  ["a resolution in centimetres", jpeg(...general(2, 100, 100)), 1, 254],
  ["the form of a pixel alone", jpeg(...general(0, 300, 300)), 1, undefined],
  ["an unknown way to hold a camera", jpeg(...camera(9, true)), 1, 72],
  ["a PNG file", png(1), 1, 300],
  ["a PNG file without a unit", png(0), 1, undefined],
  ["a BMP file", fileOf("BM", ...Array(36).fill(0), [11_811, 4, true], [11_811, 4, true]), 1, 300],
  ["a file that ends too early", fileOf("\x89PNG").slice(0, 9), 1, undefined],
  ["another one", fileOf("GIF89a"), 1, undefined],
])("reads the tags of %s", async (_, file, orientation, resolution) => {
  const tags = await readPictureTags(file);
  expect([tags.orientation, tags.resolution && Math.round(tags.resolution.x)]).toEqual([orientation, resolution]);
});

let decoded: Blob;
beforeEach(() => {
  // An image of 600 by 300 is below the size limit, so no second call for shrinking replaces the
  // recorded file.
  vi.stubGlobal("createImageBitmap", async (source: Blob) => {
    decoded = source;
    return { width: 600, height: 300 };
  });
});

it.each([false, true])("decodes a photograph without its camera orientation (little-endian: %s)", async (isLittle) => {
  await decodePicture(jpeg(...camera(6, isLittle)));
  expect((await readPictureTags(decoded)).orientation).toBe(1);
});

// At 96 pixels per inch, 600 pixels at 300 and 300 pixels at 150 both give 192. Without a
// resolution the pixels count as they are.
it.each([
  ["its resolution", jpeg(...general(1, 300, 150)), { width: 192, height: 192 }],
  ["its pixels where it has none", fileOf("GIF89a"), { width: 600, height: 300 }],
])("measures a picture by %s", async (_, file, size) => {
  expect(await measurePicture(file)).toEqual(size);
});
