/*
 * Checks `PdfFile` from end to end: canvas calls paint the pages, the finished file is read back
 * as a list of object strings, and regular expressions pick out the fonts, images, links and
 * operators to compare. Pages are painted in pixels with y growing downwards, so expected page
 * sizes and link areas are converted to points, while page contents keep their pixel values. The
 * picture tests build tiny files in memory and damage them in different ways, to show that a bad
 * picture doesn't keep the PDF from being completed.
 */
import { deflateSync } from "node:zlib";
import { service } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { FontFile } from "../fonts/faces/fontFiles.ts";
import { FileRuler } from "../testing/FileRuler.ts";
import { readFontFile } from "../testing/readFontFile.ts";
import { readPdf, readPdfTexts } from "../testing/readPdf.ts";
import { fontRuler } from "../text/FontRuler.ts";
import { textMeasurer } from "../text/LayoutTextMeasurer.ts";
import type { PdfCanvasContext } from "./PdfCanvasContext.ts";
import { PdfFile } from "./PdfFile.ts";

// `void` drops the result, because Vitest would call a function returned here as a cleanup.
beforeEach(() => void service.override(fontRuler, FileRuler));
afterEach(() => service.destroy());

/** The header of a JPEG of two by two pixels, which is all that these tests need. */
const smallJpeg = Buffer.from("ffd8ffc0000b080002000201011100ffd9", "hex");

/** Creates a PNG of two by two pixels with this bit depth and colour type. */
function makePng(bits: number, colors: number, data: Buffer, ...others: [name: string, data: Buffer][]): Buffer {
  const header = Buffer.from([0, 0, 0, 2, 0, 0, 0, 2, bits, colors, 0, 0, 0]);
  // `others` come before the pixels, because PNG requires PLTE and tRNS to precede IDAT.
  const chunks = [["IHDR", header], ...others, ["IDAT", data], ["IEND", Buffer.alloc(0)]] as const;
  // Lengths have four bytes, high byte first. Only the lower two are filled, so a chunk can hold
  // at most 65535 bytes.
  const length = (content: Buffer) => Buffer.from([0, 0, content.length >> 8, content.length & 255]);
  // The checksums aren't verified.
  const written = chunks.flatMap(([name, content]) => [length(content), Buffer.from(name), content, Buffer.alloc(4)]);
  return Buffer.concat([Buffer.from("89504e470d0a1a0a", "hex"), ...written]);
}

/** Delays the first font, so that it is loaded last. */
async function readFont(file: FontFile): Promise<Uint8Array> {
  if (/arimo/i.test(file.path)) await sleep(50);
  return readFontFile(file);
}

/** Writes a PDF and returns its objects by number, with uncompressed streams. */
async function write(...pages: ((context: PdfCanvasContext) => void)[]): Promise<string[]> {
  const pdf = new PdfFile({ title: "Договор", readFont });
  for (const paint of pages) await pdf.addPage(800, 400, paint);
  return readPdf(await pdf.finish());
}

/**
 * Patterns must not have the `g` flag, or `test` would continue from its last match and skip
 * objects.
 */
const find = (objects: string[], test: RegExp) => objects.filter((object) => test.test(object));

test("text is searchable and has its layout width, whichever font draws it", async () => {
  const objects = await write((context) => {
    context.drawText("Съешь", 10, 20, 45, "12pt Arial");
    context.drawText("ещё", 60, 20, textMeasurer.widthInFont("ещё", "12pt Arial"), "12pt Arial");
    context.drawText("\u00A0→", 84, 20, textMeasurer.widthInFont("\u00A0→", "12pt Arial"), "12pt Arial");
    context.drawText("за\u0301мок", 10, 40, 72, "bold 12pt Times New Roman", 2);
  });
  const content = find(objects, /TJ/)[0]!;
  expect(readPdfTexts(objects).join()).toBe("Съешьещё →за\u0301мок");
  // Captures letter spacing, horizontal scale in percent, x and y. The scale also stretches the
  // spacing, so the 2 pixels of the last text are written as 1.418, and 1.418 × 1.41021 ≈ 2.
  expect(
    Array.from(content.matchAll(/([\d.]+) Tc ([\d.]+) Tz 1 0 0 -1 (\d+) (\d+) Tm/g), (match) => match.slice(1)),
  ).toEqual([
    ["0", "87.167", "10", "20"],
    // Consecutive text with the same font and scale is written as one.
    ["0", "100", "60", "20"],
    ["1.418", "141.021", "10", "40"],
  ]);
  // Arimo comes first although its file arrives last, because `PdfFontProvider` embeds faces in
  // the order of the text.
  expect(find(objects, /FontFile2/).map((object) => /\+([\w-]+)/.exec(object)![1])).toEqual([
    "Arimo-Regular",
    "Tinos-Bold",
  ]);
});

test("pages have their sizes, links and opacities, and each picture is embedded once", async () => {
  const file = new Blob([smallJpeg]);
  const image = { content: undefined, fetchSource: async () => file };
  const objects = await write(
    (context) => {
      context.addLink(8, 4, 80, 20, "https://example.com/я?a=(1)");
      context.globalAlpha = 0.5;
      context.drawPicture(image, 0, 0, 20, 20);
    },
    (context) => context.drawPicture(image, 100, 0, 50, 100),
  );
  // The line break in the pattern excludes the `/Pages` object. 800 × 0.75 = 600 and 400 × 0.75 =
  // 300.
  expect(find(objects, /\/Type \/Page\n/).map((page) => /MediaBox (.*)/.exec(page)![1])).toEqual([
    "[0 0 600 300]",
    "[0 0 600 300]",
  ]);
  // PDF measures from the bottom: the link spans 4 to 24 pixels, which is 3 to 18 points from the
  // top, so 300 - 18 = 282 and 300 - 3 = 297.
  expect(find(objects, /\/Subtype \/Link/)[0]).toContain("/Rect [6 282 66 297]");
  expect(find(objects, /\/URI/)[0]).toContain("(https://example.com/%D1%8F?a=\\(1\\))");
  expect(find(objects, /\/ca 0.5/)).toHaveLength(1);
  expect(find(objects, /DCTDecode/)).toHaveLength(1);
  // Each page numbers its pictures from zero, so both use `I0`, and index 1 is the second page.
  // The negative height turns the picture upright, starting from its lower edge at 0 + 100.
  expect(find(objects, /I0 Do/)[1]).toContain("50 0 0 -100 100 100 cm\n/I0 Do");
});

const [GREY, PALETTE, GREY_AND_OPACITY] = [0, 3, 4];
/**
 * Each row is a filter byte, 0 for none, followed by two pixels of one byte.
 */
const rows = deflateSync(Buffer.from([0, 1, 2, 0, 3, 4]));
const colors: [string, Buffer] = ["PLTE", Buffer.alloc(6)];

// The last column is what the embedded image must match, or `undefined` if a replacement is
// expected.
test.each([
  ["a whole one", makePng(8, GREY, rows), /DeviceGray/],
  ["a whole one with a palette", makePng(8, PALETTE, rows, colors), /Indexed/],
  ["no file at all", undefined, undefined],
  ["one with damaged pixels", makePng(8, GREY, rows.subarray(0, 9)), undefined],
  ["a damaged transparent one", makePng(8, GREY_AND_OPACITY, Buffer.from("damaged")), undefined],
  ["one with too few rows", makePng(8, GREY, deflateSync(Buffer.alloc(3))), undefined],
  ["a photograph that ends in its head", smallJpeg.subarray(0, 5), undefined],
  ["a photograph that lacks its end", smallJpeg.subarray(0, -2), undefined],
  ["a photograph without a size", Buffer.concat([smallJpeg.subarray(0, 7), Buffer.alloc(10)]), undefined],
  // The library would make other colours transparent than the file specifies.
  ["one with a transparent colour", makePng(8, GREY, rows, ["tRNS", Buffer.from([0, 1])]), undefined],
])("a PDF is completed with a picture that is %s", async (_, bytes, kept) => {
  const source = bytes && new Blob([bytes as Uint8Array<ArrayBuffer>]);
  const picture = { content: undefined, fetchSource: async () => source };
  const images = find(await write((context) => context.drawPicture(picture, 0, 0, 20, 20)), /Subtype \/Image/);
  // Other files are decoded by the renderer, which always fails in this test.
  if (kept) expect(images).toEqual([expect.stringMatching(kept)]);
  else expect(images.map((image) => /Width (\d+)/.exec(image)![1])).toEqual(["1", "1"]);
});
