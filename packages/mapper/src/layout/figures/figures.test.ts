/*
 * Checks how text boxes and drawn lines are sized and placed, from markup to finished pages. The
 * tests read the shapes of a figure either from the floats of a page or from a picture piece
 * within a line.
 */
import { expect, it } from "vitest";
import { layOut, linesOf, paragraph, run, section, textOfFlow, textOfPage } from "../../testing/layOut.ts";

function textBox(style: string, boxStyle: string, content: string, wrap = ""): string {
  // Without insets, the expected positions and sizes contain no padding.
  const box = `<v:textbox inset="0,0,0,0" style="${boxStyle}"><w:txbxContent>${paragraph(content)}</w:txbxContent></v:textbox>`;
  return `<w:r><w:pict><v:rect style="${style}">${box}${wrap}</v:rect></w:pict></w:r>`;
}

it("text flows around a box with the height that the box has grown to", async () => {
  const style = "position:absolute;width:52px;height:1px";
  const box = textBox(style, "mso-fit-shape-to-text:t", "one two", '<w10:wrap type="square"/>');
  const { pages } = await layOut(paragraph(box + run("a\nb\nc")) + section(40, 9));
  expect(textOfFlow(pages[0]!.floats[0]!.figure!.shapes[0]!.content)).toBe("one|two");
  // The box grows from 1 pixel to two lines of text, so two lines of the paragraph start beside it
  // and the third returns to the left edge. At the stored height, only the first would have to
  // move.
  expect(linesOf(pages[0]!.columns[0]).map(({ x }) => x)).toEqual([64, 64, 0]);
});

// Content positions count from the centre of the shape. At the bottom, text 20 high in a box 30
// high starts at 15 - 20 = -5. For upward text, the height of 30 becomes the line width, so the
// words break, and the content starts at -30 / 2 and -100 / 2. Without line breaks, the box
// shrinks to its text.
it.each<[string, string, string, string, object]>([
  ["at the bottom", "v-text-anchor:bottom", "", "one two", { width: 100, height: 30, content: { x: -50, y: -5 } }],
  [
    "upwards",
    "",
    "layout-flow:vertical",
    "one|two",
    { width: 100, height: 30, content: { x: -15, y: -50, width: 30 } },
  ],
  [
    "upright in a shape that is rotated by 90 degrees",
    "rotation:90",
    "",
    "one|two",
    { width: 100, height: 30, content: { width: 30 } },
  ],
  ["without line breaks", "mso-wrap-style:none", "mso-fit-shape-to-text:t", "one two", { width: 57, height: 20 }],
])("the text of a box is laid out %s", async (_, style, boxStyle, text, expected) => {
  const { pages } = await layOut(paragraph(textBox(`width:100px;height:30px;${style}`, boxStyle, "one two")));
  const [piece] = linesOf(pages[0]!.columns[0])[0]!.pieces;
  const shape = piece?.kind === "picture" ? piece.figure!.shapes[0]! : undefined;
  expect(shape).toMatchObject(expected);
  expect(textOfFlow(shape!.content)).toBe(text);
  // The line must reserve the final width, which differs from the stored 100 where the box is
  // fitted to its text.
  expect(piece!.width).toBe(shape!.width);
});

it("the size of a line relative to the page takes precedence over its stored size", async () => {
  const line = `<w:r><w:drawing><wp:anchor><wp:extent cx="9525" cy="95250"/><wp:wrapNone/>
    <a:graphic><a:graphicData><wps:wsp><wps:spPr><a:prstGeom prst="line"/></wps:spPr></wps:wsp></a:graphicData></a:graphic>
    <wp14:sizeRelV relativeFrom="margin"><wp14:pctHeight>50000</wp14:pctHeight></wp14:sizeRelV></wp:anchor></w:drawing></w:r>`;
  // The stored height is 95250 / 9525 = 10 pixels, but 50% of a text area 180 pixels high gives
  // 90. The width has no relative size and stays at 1.
  const { pages } = await layOut(paragraph(line) + section(40, 9));
  expect(pages[0]!.floats[0]).toMatchObject({ width: 1, height: 90, figure: { shapes: [{ width: 1, height: 90 }] } });
});

it("a text box in a footer displays the number of each page", async () => {
  const field = (instruction: string) => `<w:fldSimple w:instr="${instruction}">${run("7")}</w:fldSimple>`;
  const box = textBox("position:absolute;width:99px", "", field("PAGE") + run("/") + field("NUMPAGES"));
  // A page has room for one line, so the two lines make two pages, and the stored field result "7"
  // must be replaced on both.
  const body = paragraph("a\nb") + section(30, 1, '<w:footerReference w:type="default" r:id="footer"/>');
  const { pages } = await layOut(body, { footer: `<w:ftr>${paragraph(box)}</w:ftr>` });
  const displayed = pages.map(
    (page) => `${textOfPage(page)} ${textOfFlow(page.floats[0]!.figure!.shapes[0]!.content)}`,
  );
  expect(displayed).toEqual(["a 1/2", "b 2/2"]);
});
