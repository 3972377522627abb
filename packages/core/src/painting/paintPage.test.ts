/*
 * Lays out small documents written as markup, paints their first page into a recording context,
 * and checks the rectangles, texts and links that come out. The path under test runs from `layOut`
 * through `paintPage`, so a change in layout can fail these tests as well as a change in painting.
 * Expected positions rest on characters 8 pixels wide and text starting at x = 40.
 */
import type { DrawingContext } from "@zorvy/graphics";
import { layOut, paragraph, run, section, toTwips } from "@zorvy/mapper/testing";
import { expect, test } from "vitest";
import { paintPage } from "./paintPage.ts";

type Rect = [x: number, y: number, width: number, height: number];

/**
 * Returns what the first page of a document paints on a device with the given pixel size. The page's text starts at
 * (40, 40).
 */
async function paint(body: string, pixelSize = 1) {
  const rects: { color: string; rect: Rect }[] = [];
  const texts: { color: string; text: string; x: number }[] = [];
  const links: [address: string, x: number, width: number][] = [];
  // Painting assigns `fillStyle` on this same object, so each callback records the colour in force
  // at the moment of its call. A method that isn't defined here throws when painting calls it, and
  // has to be added before a test can cover such drawing.
  const context: Partial<DrawingContext> = {
    pixelSize,
    ...Object.fromEntries(["save", "restore", "scale", "beginPath", "rect", "clip"].map((name) => [name, () => {}])),
    fillRect: (...rect) => void rects.push({ color: context.fillStyle!, rect }),
    drawText: (text, x) => void texts.push({ color: context.fillStyle!, text, x: Math.round(x) }),
    addLink: (x, _y, width, _height, address) => void links.push([address, Math.round(x), Math.round(width)]),
  };
  const { pages } = await layOut(body + section(10, 10));
  paintPage(context as DrawingContext, pages[0]!);
  return { rects, texts, links };
}

const shading = (attributes: string) => `<w:shd ${attributes}/>`;
const navy = shading('w:val="clear" w:fill="000080"');

// The 25% pattern shows how a backdrop is mixed: a quarter black on white leaves 255 × 0.75 ≈ 191,
// which is BF. The cell case gives no `behind`, so only its text colour is checked.
test.each<[string, string, color: string, behind?: string]>([
  ["on paper", paragraph("a"), "#000000"],
  ["highlighted", paragraph(run("a", '<w:highlight w:val="yellow"/>'), navy), "#000000", "#FFFF00"],
  ["on a dark paragraph", paragraph("a", navy), "#FFFFFF", "#000080"],
  ["with a colour of its own", paragraph(run("a", '<w:color w:val="000000"/>'), navy), "#000000", "#000080"],
  ["in a dark cell", table("single", 4, [[navy]]), "#FFFFFF"],
  ["on a light pattern", paragraph("a", shading('w:val="pct25" w:fill="auto"')), "#000000", "#BFBFBF"],
  ["on a solid pattern", paragraph("a", shading('w:val="solid" w:color="400000"')), "#FFFFFF", "#400000"],
])("text %s is painted in a readable colour", async (_, body, color, behind) => {
  const { texts, rects } = await paint(body);
  expect(texts.map((text) => text.color)).toEqual([color]);
  // The last rectangle is the background nearest to the text: for highlighted text it must be the
  // yellow one, painted after the navy of the paragraph.
  if (behind) expect(rects.at(-1)!.color).toBe(behind);
});

// Each stretch is the left and right edge of one rectangle, in painting order. In `ab  c`, `ab`
// covers 40-56 and two spaces take 16 pixels, so `c` covers 72-80; the empty word between the
// spaces must leave no rectangle. At 150%, two characters take 24 pixels and end at 64.
test.each<[string, string, stretches: string]>([
  ["skip the spaces at the end of a line", run("abc def   ghi", '<w:u w:val="single"/>'), "40-96 40-64"],
  ["continue under tabs", run("a\t", '<w:u w:val="single"/>'), "40-48 48-88"],
  ["skip all spaces", run("ab  c", '<w:u w:val="words"/>'), "40-56 72-80"],
  ["are double", run("ab", "<w:dstrike/>"), "40-56 40-56"],
  ["are switched off", run("ab", '<w:u w:val="none"/><w:strike w:val="0"/>'), ""],
  ["are as wide as stretched text", run("ab", '<w:w w:val="150"/><w:u w:val="single"/>'), "40-64"],
  ["mark insertions", `${run("a")}<w:ins w:id="1" w:author="A">${run("b")}</w:ins>`, "48-56"],
  ["mark deletions", `<w:del w:id="1" w:author="A"><w:r><w:delText>a</w:delText></w:r></w:del>${run("b")}`, "40-48"],
])("underlines and strikethroughs %s", async (_, runs, stretches) => {
  const { rects } = await paint(paragraph(runs));
  expect(rects.map(({ rect: [x, , width] }) => `${x}-${x + width}`).join(" ")).toBe(stretches);
});

test("adjacent texts with the same border are in one box", async () => {
  const boxed = '<w:bdr w:val="single" w:sz="6"/>';
  const { rects } = await paint(paragraph(run("a") + run("b", boxed) + run("c", `<w:b/>${boxed}`) + run("d")));
  // `b` and `c` cover 48-64. The left and right sides lie one pixel outside that, followed by the
  // two horizontal sides across the full 47-65. Separate boxes would add edges at 56.
  expect(rects.map(({ rect: [x, , width] }) => `${x}-${x + width}`).join(" ")).toBe("47-48 64-65 47-65 47-65");
});

test("justified words extend to the margin, leaders to the end of their tab, and links over their text", async () => {
  const justified = await paint(paragraph("a b cdefghijk", '<w:jc w:val="both"/>'));
  // Unjustified, `b` would start at 56. The one space before it takes up all the slack, because
  // `cdefghijk` wraps to the next line.
  expect(justified.texts.find(({ text }) => text.startsWith("b"))!.x).toBe(113);
  const stop = `<w:tabs><w:tab w:val="right" w:leader="dot" w:pos="${toTwips(76)}"/></w:tabs>`;
  const { texts } = await paint(paragraph("ab\t9", stop));
  // The right tab at 76 makes `9` end at 116 and start at 108. The 52 pixels after `ab` hold six
  // dots of 8 pixels, and aligning these to the end of the tab puts the first at 108 - 48 = 60.
  expect(texts.map(({ text, x }) => `${x} ${text}`)).toEqual(["40 ab", "60 ......", "108 9"]);
  const field = `<w:fldSimple w:instr='HYPERLINK "https://example.com/" \\l "top"'>${run("bc")}</w:fldSimple>`;
  expect((await paint(paragraph(run("a") + field + run("d")))).links).toEqual([["https://example.com/#top", 48, 16]]);
});

/**
 * Returns a table in which all borders are the same. `cells` contains the properties of its cells, which are 9 pixels
 * wide and 6 pixels high.
 */
function table(kind: string, eighths: number, cells: string[][]): string {
  const sides = ["top", "left", "bottom", "right", "insideH", "insideV"];
  const borders = sides.map((side) => `<w:${side} w:val="${kind}" w:sz="${eighths}"/>`).join("");
  const height = `<w:trPr><w:trHeight w:val="${toTwips(6)}" w:hRule="exact"/></w:trPr>`;
  // Only a cell with properties gets a letter, so tables of empty strings paint nothing but
  // borders.
  const cell = (properties: string) => `<w:tc><w:tcPr>${properties}</w:tcPr>${paragraph(properties && "a")}</w:tc>`;
  return `<w:tbl><w:tblPr><w:tblBorders>${borders}</w:tblBorders><w:tblLayout w:type="fixed"/></w:tblPr>
    <w:tblGrid>${`<w:gridCol w:w="${toTwips(9)}"/>`.repeat(cells[0]!.length)}</w:tblGrid>
    ${cells.map((row) => `<w:tr>${height}${row.map(cell).join("")}</w:tr>`).join("")}</w:tbl>${paragraph()}`;
}

const twoByTwo = [
  ["", ""],
  ["", ""],
];

test("double borders are joined at corners and crossings", async () => {
  const { rects } = await paint(table("double", 6, twoByTwo));
  const [left, top] = [0, 1].map((axis) => Math.min(...rects.map(({ rect }) => rect[axis]!))) as [number, number];
  const picture: string[][] = [];
  for (const { rect } of rects) {
    const [x, y, width, height] = rect;
    // Overlapping rectangles simply mark the same position twice. The width of 21 is two columns
    // of 9 plus one double border of 3: line, gap, line.
    for (let row = y; row < y + height; row++)
      (picture[row - top] ??= Array(21).fill(" ")).fill("#", x - left, x - left + width);
  }
  expect(`\n${picture.map((row) => row.join("")).join("\n")}`).toBe(`
#####################
#                   #
# ######## ######## #
# #      # #      # #
# #      # #      # #
# #      # #      # #
# ######## ######## #
#                   #
# ######## ######## #
# ######## ######## #
#                   #
#####################`);
});

test.each([0.5, 1, 1.37, 2.5])(
  "thin borders are one device pixel wide and aligned to device pixels at zoom %d",
  async (zoom) => {
    const { rects } = await paint(table("single", 2, twoByTwo), 1 / zoom);
    // A two-by-two grid has twelve cell edges, three lines of two in each direction.
    expect(rects).toHaveLength(12);
    for (const { rect } of rects) {
      for (const length of rect) expect(length * zoom).toBeCloseTo(Math.round(length * zoom));
      // The shorter side is the thickness, whichever way the line runs. A quarter point is a third
      // of a pixel, or 0.83 device pixels at zoom 2.5, so even there it has to be widened to one.
      expect(Math.min(rect[2], rect[3]) * zoom).toBeCloseTo(1);
    }
  },
);
