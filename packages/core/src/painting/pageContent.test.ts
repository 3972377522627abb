/*
 * Checks what ends up on a page by laying out small documents and recording the calls that
 * painting makes. Fake contexts keep the assigned styles in a plain object, so that a handler for
 * a fill, stroke or text can read the style in force at that moment. One test goes through the PDF
 * writer instead and searches the objects of the finished file. The helpers before the tests build
 * the document fragments, and the expected values depend on the sizes, colours and fonts chosen
 * there.
 */
import type { DrawingContext } from "@zorvy/graphics";
import { readFontFile, readPdf } from "@zorvy/graphics/testing";
import type { PageLayout } from "@zorvy/mapper";
import { floatingPicture, layOut, paragraph, run, section, toEmus } from "@zorvy/mapper/testing";
import { TreePictureNode } from "@zorvy/zizove";
import { expect, test, vi } from "vitest";
import { renderPdf } from "../pdf/renderPdf.ts";
import { createFakeDrawingContext } from "../testing/createFakeDrawingContext.ts";
import { paintFormattingMarks } from "./paintFormattingMarks.ts";
import { paintPage } from "./paintPage.ts";

const inlinePicture = `<w:r><w:drawing><wp:inline><wp:extent cx="${toEmus(11)}" cy="${toEmus(10)}"/>
  <a:graphic><a:graphicData><pic:pic/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;

const shape = (style: string, color: string, text: string) =>
  `<w:r><w:pict><v:rect style="${style};width:80px;height:40px" fillcolor="${color}">
    <v:textbox><w:txbxContent>${paragraph(text)}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;

const notes = (kind: string, font: string) =>
  `<w:${kind}s><w:${kind} w:id="1">${paragraph(run(kind, `<w:rFonts w:ascii="${font}"/>`))}</w:${kind}></w:${kind}s>`;

/** Returns a page that contains pictures and shapes, both inline and floating, and notes. */
async function fullPage(): Promise<PageLayout> {
  // The widths 11, 12 and 13 tell the three pictures apart in the recorded calls: one inline, one
  // floating, and one floating behind the text.
  const pictures =
    inlinePicture +
    floatingPicture({ width: 12 }) +
    floatingPicture({ width: 13, wrap: "<wp:wrapNone/>", attributes: 'behindDoc="1"' });
  const shapes = shape("", "#FF0000", "inline") + shape("position:absolute", "#0000FF", "afloat");
  const references = `<w:r><w:footnoteReference w:id="1"/><w:endnoteReference w:id="1"/></w:r>`;
  // The two kinds of notes have different fonts, so that the PDF test can recognise either of them
  // by its embedded font.
  const parts = { footnotes: notes("footnote", "Times New Roman"), endnotes: notes("endnote", "Calibri") };
  const { pages } = await layOut(paragraph(pictures) + paragraph(shapes + references) + section(60, 20), parts);
  return pages[0]!;
}

/** Returns what `paint` draws: the widths of pictures, the colours of filled paths, and texts. */
function record(paint: (context: DrawingContext) => void): string[] {
  // The handler for fills reads the colour from the same object that is passed to the fake
  // context, so this relies on assignments to the context arriving there.
  const drawn: string[] = [];
  const known: Partial<DrawingContext> = {
    drawPicture: (_picture, _x, _y, width) => void drawn.push(`picture ${Math.round(width)}`),
    fill: () => void drawn.push(known.fillStyle!),
    drawText: (text) => void drawn.push(text),
  };
  paint(createFakeDrawingContext(known));
  return drawn;
}

test("a page displays its pictures, shapes and notes", async () => {
  const page = await fullPage();
  // Colours are expected in lowercase although the shapes give them in capitals. The comparison
  // ignores the order and further entries.
  const expected = ["picture 11", "picture 12", "picture 13", "#ff0000", "inline", "#0000ff", "afloat"];
  expect(record((context) => paintPage(context, page))).toEqual(
    expect.arrayContaining([...expected, "footnote", "endnote"]),
  );
});

test("a PDF contains the pictures, shapes and notes of a page", async () => {
  const jpeg = new Blob([Buffer.from("ffd8ffc0000b080002000201011100ffd9", "hex")]);
  // Pictures get this data in place of their own source, because the document has no image parts.
  vi.spyOn(TreePictureNode.prototype, "fetchSource").mockResolvedValue(jpeg);
  const file = await renderPdf([await fullPage()], { readFont: readFontFile });
  const objects = await readPdf(file!);
  // TJ is the PDF operator that shows text, so the first object with it is taken for the content
  // of the page.
  const page = objects.find((object) => /TJ/.test(object))!;
  // Do is the operator that paints an external object such as an image, here once for each of the
  // three pictures.
  expect(page.match(/ Do\b/g)).toHaveLength(3);
  // The operator rg sets the fill colour from shares between 0 and 1, so #FF0000 becomes 1 0 0.
  for (const fill of ["1 0 0 rg", "0 0 1 rg"]) expect(page).toContain(fill);
  // Only the notes use these fonts.
  for (const font of ["Tinos", "Carlito"]) expect(objects.join()).toContain(`+${font}`);
});

/**
 * DrawingML counts angles in 60,000ths of a degree, so a rotation of 5400000 is 90 degrees.
 */
const turnedBox = (place: string, body: string) =>
  `<w:r><w:drawing><wp:inline><wp:extent cx="${toEmus(80)}" cy="${toEmus(40)}"/><a:graphic><a:graphicData><wps:wsp>
    <wps:spPr><a:xfrm ${place}/></wps:spPr><wps:txbx><w:txbxContent>${paragraph("a")}</w:txbxContent></wps:txbx>
    <wps:bodyPr ${body}/></wps:wsp></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;

test.each([
  ["rotated", turnedBox('rot="5400000"', ""), 90],
  ["rotated, with text from bottom to top", turnedBox('rot="5400000"', 'vert="vert270"'), 0],
  ["rotated, with upright text", turnedBox('rot="5400000" flipV="1"', 'upright="1"'), 0],
  ["flipped horizontally", turnedBox('flipH="1"', ""), 0],
  ["flipped vertically", turnedBox('flipV="1"', ""), 180],
  ["in the old VML format, rotated and flipped", shape("rotation:180;flip:x", "red", "text"), 0],
])("the text in a shape that is %s has the expected rotation", async (_, content, expected) => {
  // Only rotations are followed, not scaling. The angle is stacked on save and taken back on
  // restore, so a text is recorded with the sum of the rotations in force when it is drawn. For a
  // quarter turn of the shape and a quarter turn back for its text, that is 90 - 90 = 0.
  const { pages } = await layOut(paragraph(content));
  let angle = 0;
  const outer: number[] = [];
  const drawn: number[] = [];
  const context = createFakeDrawingContext({
    save: () => void outer.push(angle),
    restore: () => void (angle = outer.pop()!),
    rotate: (radians) => void (angle += radians),
    drawText: () => void drawn.push(Math.round((angle * 180) / Math.PI)),
  });
  paintPage(context, pages[0]!);
  // The list has one entry, so this also fails if the text is drawn twice or not at all.
  expect(drawn).toEqual([expected]);
});

test("the outline of a shape has the line width of the theme unless the shape has its own", async () => {
  const outlined = (line: string, number: number) =>
    `<w:r><w:drawing><wp:inline><wp:extent cx="${toEmus(80)}" cy="${toEmus(40)}"/><a:graphic><a:graphicData><wps:wsp>
      <wps:spPr>${line}</wps:spPr><wps:style><a:lnRef idx="${number}"><a:srgbClr val="FF0000"/></a:lnRef></wps:style>
      </wps:wsp></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;
  // The theme has two line styles, with widths 2 and 4, and a shape refers to them by a number
  // that starts at 1.
  const lines = [2, 4].map((width) => `<a:ln w="${toEmus(width)}"/>`).join("");
  const theme = `<a:theme><a:themeElements><a:fmtScheme><a:lnStyleLst>${lines}</a:lnStyleLst></a:fmtScheme></a:themeElements></a:theme>`;
  const shapes = outlined("", 1) + outlined("<a:ln/>", 2) + outlined(`<a:ln w="${toEmus(3)}"/>`, 2) + outlined("", 3);
  const { pages } = await layOut(paragraph(shapes), { theme });
  const widths: unknown[] = [];
  const known: Partial<DrawingContext> = { pixelSize: 1, stroke: () => void widths.push(known.lineWidth) };
  paintPage(createFakeDrawingContext(known), pages[0]!);
  // The first shape takes style 1 of the theme, which is 2 wide. The second has a line without a
  // width and takes 4 from style 2. The third has its own width of 3. The last refers to a third
  // style, which the theme lacks, and gets 1.
  expect(widths).toEqual([2, 4, 3, 1]);
});

test("WordArt text is painted in the fill and outline colours of its shape", async () => {
  const letters = (attributes: string) =>
    `<w:r><w:pict><v:shape type="#_x0000_t136" style="width:60px;height:20px" ${attributes}><v:textpath string="Sale"/></v:shape></w:pict></w:r>`;
  const content = letters('strokecolor="red"') + letters('fillcolor="blue" stroked="f"') + letters('filled="f"');
  const { pages } = await layOut(paragraph(content));
  const drawn: unknown[] = [];
  const known: Partial<DrawingContext> = {
    pixelSize: 1,
    // The seventh argument tells whether the letters are outlined. Without an outline the stroke
    // colour has no meaning, so false is recorded instead.
    drawText: (...[, , , , , , outlined]) => void drawn.push([known.fillStyle, outlined && known.strokeStyle]),
  };
  // Methods that aren't listed read as functions that do nothing, while assigned styles are stored
  // in the object and can be read back.
  paintPage(
    new Proxy(known, { get: (target, name) => Reflect.get(target, name) ?? (() => {}) }) as DrawingContext,
    pages[0]!,
  );
  // Without a fill colour the letters are white. Without a stroke they have no outline. Without a
  // fill they take the outline's colour, which is black by default.
  expect(drawn).toEqual([
    ["#ffffff", "#ff0000"],
    ["#0000ff", false],
    ["#000000", "#000000"],
  ]);
});

test("spaces, tabs, breaks and paragraph ends have formatting marks, which aren't part of the page", async () => {
  // The form feed is a page break, so the f and the end of the second paragraph are on the next
  // page. That is why the first page has a single paragraph mark and its text ends with e.
  const { pages } = await layOut(paragraph("a b\u00a0b\tc\nd") + paragraph("e\ff") + section(30, 10));
  const marks = record((context) => paintFormattingMarks(context, pages[0]!));
  expect(marks).toEqual(["·", "°", "→", "↵", "¶", expect.stringMatching(/^--- .+ ---$/)]);
  expect(record((context) => paintPage(context, pages[0]!)).join("")).toBe("a b\u00a0bcde");
});
