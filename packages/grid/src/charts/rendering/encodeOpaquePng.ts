import { crc32, joinBytes } from "@zorvy/core-contracts";

const SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];
/** PNG header fields: 8 bits each for red, green and blue. */
const DEPTH_AND_COLORS = [8, 2, 0, 0, 0];

/**
 * Encodes an opaque canvas as a PNG file without an alpha channel. The browser's own encoder always adds one, which the
 * PDF writer then has to separate: half a second for a chart.
 */
export async function encodeOpaquePng(canvas: OffscreenCanvas): Promise<Blob> {
  const { width, height } = canvas;
  const { data } = canvas.getContext("2d")!.getImageData(0, 0, width, height);
  const rows = new Uint8Array(height * (width * 3 + 1));
  for (let from = 0, to = 0; from < data.length; from += 4) {
    // Each row begins with its filter type, which is 0: none.
    if (from % (width * 4) === 0) to++;
    rows[to++] = data[from]!;
    rows[to++] = data[from + 1]!;
    rows[to++] = data[from + 2]!;
  }
  const packed = new Response(new Blob([rows]).stream().pipeThrough(new CompressionStream("deflate")));
  const header = new Uint8Array([...toBytes(width), ...toBytes(height), ...DEPTH_AND_COLORS]);
  const body = new Uint8Array(await packed.arrayBuffer());
  const chunks = [chunk("IHDR", header), chunk("IDAT", body), chunk("IEND", new Uint8Array())];
  return new Blob([new Uint8Array(SIGNATURE), ...chunks], { type: "image/png" });
}

function chunk(name: string, body: Uint8Array): Uint8Array<ArrayBuffer> {
  const content = joinBytes([new TextEncoder().encode(name), body]);
  return joinBytes([toBytes(body.length), content, toBytes(crc32(content))]);
}

function toBytes(number: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setUint32(0, number);
  return bytes;
}
