import { inflateSync } from "node:zlib";
import { service } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { FontFile } from "../fonts/faces/fontFiles.ts";
import { FileRuler } from "../testing/FileRuler.ts";
import { readFontFile } from "../testing/readFontFile.ts";
import { fontRuler } from "../text/FontRuler.ts";
import { textMeasurer } from "../text/LayoutTextMeasurer.ts";
import type { PdfCanvasContext } from "./PdfCanvasContext.ts";
import { PdfFile } from "./PdfFile.ts";

beforeEach(() => void service.override(fontRuler, FileRuler));
afterEach(() => service.destroy());

/** The start of a photograph of two by two pixels: all that matters here. */
const smallJpeg = Buffer.from("ffd8ffc0000b080002000201011100ffd9", "hex");

/** The font that is wanted first comes last. */
async function readFont(file: FontFile): Promise<Uint8Array> {
  if (/arimo/i.test(file.path)) await sleep(50);
  return readFontFile(file);
}

/** The objects of a PDF by their numbers, their streams unpacked. */
async function write(...pages: ((context: PdfCanvasContext) => void)[]): Promise<string[]> {
  const pdf = new PdfFile({ title: "Договор", readFont });
  for (const paint of pages) await pdf.addPage(800, 400, paint);
  const text = Buffer.from(await (await pdf.finish()).arrayBuffer()).toString("latin1");
  const objects: string[] = [];
  for (const [, number, content] of text.matchAll(/(\d+) 0 obj\n(.*?)\nendobj/gs)) {
    const [head, stream] = content!.split(/\nstream\n/);
    const isPacked = stream && /FlateDecode/.test(head!) && !/Image|Length1/.test(head!);
    objects[Number(number)] = isPacked
      ? head + inflateSync(Buffer.from(stream, "latin1")).toString("latin1")
      : content!;
  }
  return objects;
}

const find = (objects: string[], test: RegExp) => objects.filter((object) => test.test(object));

/** The text of a page's content, as who searches the PDF reads it. */
function readText(objects: string[], content: string): string {
  const refer = (object: string, key: string) =>
    objects[Number(new RegExp(`/${key} \\[?(\\d+) 0 R`).exec(object)![1])]!;
  const resources = objects.find((object) => /\/Font <</.test(object))!;
  let text = "";
  for (const [, font, line] of content.matchAll(/\/(F\d+) .*?\[(.*?)\] TJ/g)) {
    const letters = /\[(.*?)\]/.exec(refer(refer(resources, font!), "ToUnicode"))![1]!.split(" ");
    for (const glyph of line!.match(/[\da-f]{4}(?=[\da-f]*>)/g)!) {
      text += String.fromCharCode(Number.parseInt(letters[Number.parseInt(glyph, 16)]!.slice(1), 16));
    }
  }
  return text;
}

test("text can be searched, and is as wide as it was laid out, whichever font draws it", async () => {
  const objects = await write((context) => {
    context.drawText("Съешь", 10, 20, 45, "12pt Arial");
    context.drawText("ещё", 60, 20, textMeasurer.widthInFont("ещё", "12pt Arial"), "12pt Arial");
    context.drawText("\u00A0→", 84, 20, textMeasurer.widthInFont("\u00A0→", "12pt Arial"), "12pt Arial");
    context.drawText("за\u0301мок", 10, 40, 72, "bold 12pt Times New Roman", 2);
  });
  const content = find(objects, /TJ/)[0]!;
  expect(readText(objects, content)).toBe("Съешьещё →за\u0301мок");
  expect(
    Array.from(content.matchAll(/([\d.]+) Tc ([\d.]+) Tz 1 0 0 -1 (\d+) (\d+) Tm/g), (match) => match.slice(1)),
  ).toEqual([
    ["0", "87.167", "10", "20"],
    // What follows in the same font and is fitted alike is one text with it.
    ["0", "100", "60", "20"],
    ["1.418", "141.021", "10", "40"],
  ]);
  expect(find(objects, /FontFile2/).map((object) => /\+([\w-]+)/.exec(object)![1])).toEqual([
    "Arimo-Regular",
    "Tinos-Bold",
  ]);
});

test("pages have their sizes, links and opacities, and a picture is in the file once", async () => {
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
  expect(find(objects, /\/Type \/Page\n/).map((page) => /MediaBox (.*)/.exec(page)![1])).toEqual([
    "[0 0 600 300]",
    "[0 0 600 300]",
  ]);
  expect(find(objects, /\/Subtype \/Link/)[0]).toContain("/Rect [6 282 66 297]");
  expect(find(objects, /\/URI/)[0]).toContain("(https://example.com/%D1%8F?a=\\(1\\))");
  expect(find(objects, /\/ca 0.5/)).toHaveLength(1);
  expect(find(objects, /DCTDecode/)).toHaveLength(1);
  expect(find(objects, /I0 Do/)[1]).toContain("50 0 0 -100 100 100 cm\n/I0 Do");
});
