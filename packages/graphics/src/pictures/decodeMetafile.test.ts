/*
 * Checks that an icon drawn as a mask followed by a colour image regains its transparency. The
 * test assembles an EMF file from integer records, and stubs stand in for the browser's image
 * functions so that the decoded pixels can be read directly.
 */
import { expect, it, vi } from "vitest";
import { decodeMetafile } from "./decodeMetafile.ts";

// The smaller build needs the canvas of a renderer.
vi.mock("emf-converter/lite", () => import("emf-converter"));

const SIDE = 2;
const [AND, XOR] = [0x008800c6, 0x00660046];
const ints = (...values: number[]) => new Uint8Array(Int32Array.from(values).buffer);

/**
 * Returns a record that draws an image of two coloured columns, combined with the pixels below by a raster operation.
 */
function columns(operation: number, left: number, right: number): Uint8Array[] {
  const format = [40, SIDE, SIDE, 1 | (32 << 16), 0, 0, 0, 0, 0, 0];
  const area = [0, 0, SIDE - 1, SIDE - 1, 0, 0, 0, 0, SIDE, SIDE];
  // The record has 34 integers, or 136 bytes: the format starts at byte 80, the four pixels at
  // byte 120.
  return [ints(81, 136, ...area, 80, 40, 120, 16, 0, operation, SIDE, SIDE, ...format, left, right, left, right)];
}

it("decodes an icon with a transparent background", async () => {
  vi.stubGlobal(
    "ImageData",
    class {
      constructor(
        readonly data: Uint8ClampedArray,
        readonly width: number,
        readonly height: number,
      ) {}
    },
  );
  vi.stubGlobal("createImageBitmap", async (image: unknown) => image);
  const area = [0, 0, SIDE, SIDE];
  const header = ints(1, 88, ...area, 0, 0, 200, 200, 0x464d4520, 0x10000, 500, 4, 1, 0, 0, 0, 100, 100, 100, 100);
  // AND blackens the left column and keeps the ground at the right. XOR then makes only the left
  // red.
  const drawing = [header, ...columns(AND, 0, 0xffffff), ...columns(XOR, 0xff0000, 0), ints(14, 20, 0, 0, 20)];
  const { data } = (await decodeMetafile(new Blob(drawing as BlobPart[]), 100)) as unknown as ImageData;
  const width = Math.sqrt(data.length / 4);
  expect([...data.slice(0, 4), ...data.slice(4 * (width - 1), 4 * width)]).toEqual([255, 0, 0, 255, 0, 0, 0, 0]);
});
