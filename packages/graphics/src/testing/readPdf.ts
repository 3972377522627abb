/*
 * Makes the contents of a PDF available as strings for checks. `readPdf` unpacks the objects, and
 * `readPdfTexts` follows their references from each page to its fonts to turn glyph numbers back
 * into characters.
 */
import { inflateSync } from "node:zlib";

/** Returns the objects of a PDF from this program by number, with uncompressed streams. */
export async function readPdf(file: Blob): Promise<string[]> {
  // Latin-1 maps every byte to one character, so binary streams survive the way back to a buffer.
  const text = Buffer.from(await file.arrayBuffer()).toString("latin1");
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

/** Returns the searchable text of each page. */
export function readPdfTexts(objects: readonly string[]): string[] {
  const refer = (object: string, key: string) =>
    objects[Number(new RegExp(`/${key} \\[?(\\d+) 0 R`).exec(object)![1])]!;
  // The line break excludes the `/Pages` node.
  const pages = objects.filter((object) => /\/Type \/Page\n/.test(object));
  return pages.map((page) => {
    let text = "";
    for (const [, font, head, line] of refer(page, "Contents").matchAll(/\/(F\d+) ([^[]*)\[(.*?)\] TJ/g)) {
      const meaning = /ActualText <feff(.*?)>/.exec(head!)?.[1];
      const letters = /\[(.*?)\]/s.exec(refer(refer(refer(page, "Resources"), font!), "ToUnicode"))![1]!.split("> ");
      // The lookahead accepts only digits before a closing bracket, so position adjustments
      // between the strings aren't taken for glyphs.
      const glyphs = line!.match(/[\da-f]{4}(?=[\da-f]*>)/g) ?? [];
      text += fromHex(meaning ?? glyphs.map((glyph) => letters[Number.parseInt(glyph, 16)]).join(""));
    }
    return text;
  });
}

function fromHex(codes: string): string {
  // Each four digits are a UTF-16 unit, so surrogate pairs join up again.
  return (codes.match(/[\da-f]{4}/gi) ?? []).map((code) => String.fromCharCode(Number.parseInt(code, 16))).join("");
}
