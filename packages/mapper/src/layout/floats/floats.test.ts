/*
 * Checks where pictures, frames and floating tables end up on laid-out pages, and how the text
 * around them is arranged. Many cases build a document body from small helpers, lay it out for a
 * page of known size and turn each page into rows of characters, so that the expected value is a
 * small drawing of the page. Where such a drawing is too coarse, cases compare coordinates in
 * pixels, the text of the pages or the number of floats on them. The cases share no changing
 * state, so their order doesn't matter.
 */
import { describe, expect, it } from "vitest";
import { floatingPicture, type PictureOptions, square, toEmus, topAndBottom } from "../../testing/floatXml.ts";
import { layOut, paragraph, run, section, textOfFlow, textOfPage, toTwips } from "../../testing/layOut.ts";
import { row, table } from "../../testing/tableXml.ts";
import type { FlowLayout, PageLayout, ParagraphLayout, TableLayout } from "../PageLayout.ts";

/** Returns words of two characters. Four of them fit in a line of twelve. */
const words = (count: number) => "ab ".repeat(count).trim();
/**
 * The anchor stands before the text, so a picture without further settings starts at the top left
 * corner of its paragraph. The drawings below show its default size of 40 by 40 pixels: five "#"
 * wide and two rows high.
 */
const withPicture = (options: PictureOptions, text = "") => paragraph(floatingPicture(options) + run(text));
const frame = (attributes: string) => `<w:framePr ${attributes}/>`;

/**
 * Returns the columns of a page as text, with one character for every 8 by 20 pixels. Floats without text are drawn as
 * "#".
 */
function draw(page: PageLayout): string[] {
  const grid: string[][] = [];
  const put = (x: number, y: number, text: string) => {
    // The body starts at 40, 40, which becomes character 0 of row 0. A piece at x 112 and y 60
    // goes to character 9 of row 1. The row is created even if nothing visible is put there, so a
    // picture without a width, or one far to the left of the page, still adds an empty row to the
    // expected drawing.
    const line = (grid[Math.round((y - 40) / 20)] ??= []);
    for (const [index, character] of [...text].entries()) {
      // Spaces are left out so that they don't erase a "#" that is already there.
      if (character !== " ") line[Math.round((x - 40) / 8) + index] = character;
    }
  };
  const drawFlow = (flow: FlowLayout, left: number, top: number) => {
    for (const block of flow.blocks) {
      const x = left + flow.x + block.x;
      let y = top + flow.y + block.y;
      if (block.kind === "table") {
        for (const row of block.rows) for (const cell of row.cells) drawFlow(cell.content, x + cell.x, y + row.y);
        continue;
      }
      for (const line of block.lines) {
        // Adding the height first and then going back by 20 puts the text into the lowest 20
        // pixels of its line. The space that a picture takes between two lines is part of the
        // height of the lower one: after a first line of 20, a line of 60 lands in row 3.
        y += line.height;
        for (const piece of line.pieces) if (piece.kind === "text") put(x + line.x + piece.x, y - 20, piece.text);
      }
    }
  };
  // Floats are drawn before the columns, so text replaces the "#" of a picture that it overlaps,
  // as in "ab###".
  for (const { x, y, width, height, content } of page.floats) {
    if (content) drawFlow(content, x, y);
    else for (let down = 0; down < height; down += 20) put(x, y + down, "#".repeat(width / 8));
  }
  for (const column of page.columns) drawFlow(column, 0, 0);
  // `Array.from` visits holes too, unlike `map`. Rows that nothing was put in become empty
  // strings, and untouched characters between others become spaces.
  return Array.from(grid, (line = []) => Array.from(line, (character = " ") => character).join(""));
}

/** Lays out text on pages for 20 characters per line and 5 lines. */
async function drawPages(body: string, properties = ""): Promise<string[][]> {
  // The coordinates expected further down follow from this size: a page of 241 by 180 pixels,
  // whose body of 161 by 100 starts at 40, 40.
  return (await layOut(body + section(20, 5, properties))).pages.map(draw);
}

describe("text around a picture", () => {
  // The outline is a triangle in shares of 21600 of the frame. Its right edge runs from the top
  // left to the bottom right corner, so in a picture 96 wide and 40 high it has reached x 48 at
  // the end of the first line. That line starts after 6 characters, and the second one after 12.
  const triangle = `<wp:wrapTight wrapText="bothSides"><wp:wrapPolygon><wp:start x="0" y="0"/>
    <wp:lineTo x="0" y="21600"/><wp:lineTo x="21600" y="21600"/></wp:wrapPolygon></wp:wrapTight>`;
  // Seven words with their spaces take exactly the 20 characters of a line without a picture.
  const full = "ab ab ab ab ab ab ab";

  // In the first case, x 72 leaves nine characters on the left for three words and six on the
  // right for two. The rotated picture turns around its center from 56 by 20 into 20 by 56. It
  // then covers x 10 to 30 and y 2 to 58 of the body, so three lines start after 30 pixels, at
  // character 4, and the fourth is free. The "#" still show the frame before the rotation.
  it.each<[string, string, string[]]>([
    [
      "flows on both sides of the picture",
      withPicture({ x: 72 }, words(12)),
      ["ab ab ab #####ab ab", "ab ab ab #####ab ab", "ab ab"],
    ],
    [
      "flows on the left side",
      withPicture({ x: 48, wrap: square("left") }, words(5)),
      ["ab ab #####", "ab ab #####", "ab"],
    ],
    [
      "flows on the right side",
      withPicture({ x: 72, wrap: square("right") }, words(5)),
      ["         #####ab ab", "         #####ab ab", "ab"],
    ],
    [
      "flows on the larger side",
      withPicture({ x: 48, wrap: square("largest") }, words(7)),
      ["      #####ab ab ab", "      #####ab ab ab", "ab"],
    ],
    [
      "keeps the distances to the picture",
      withPicture({ height: 20, attributes: `distR="${toEmus(16)}" distB="${toEmus(10)}"` }, words(9)),
      ["#####  ab ab ab ab", "       ab ab ab ab", "ab"],
    ],
    [
      "only flows above and below the picture",
      withPicture({ x: 48, y: 20, wrap: topAndBottom }, words(8)),
      [full, "      #####", "      #####", "ab"],
    ],
    ["overlaps a picture without wrapping", withPicture({ height: 20, wrap: "<wp:wrapNone/>" }, "ab"), ["ab###"]],
    [
      "follows an outline",
      withPicture({ width: 96, wrap: triangle }, "abcdefghijklm nopqrst"),
      ["######abcdefghijklm", "############nopqrst"],
    ],
    [
      "continues below the picture where no word fits next to it",
      withPicture({ width: 128 }, "abcdef"),
      [...Array(2).fill("#".repeat(16)), "abcdef"],
    ],
    [
      "avoids the corners of a rotated picture",
      withPicture({ x: -8, y: 20, width: 56, height: 20, degrees: 90 }, "a\nb\nc\nd"),
      ["    a", "####b#", "    c", "d"],
    ],
    [
      "continues below the picture after a break with clearing",
      paragraph(`${floatingPicture() + run("a")}<w:r><w:br w:clear="all"/></w:r>${run("b")}`),
      ["#####a", "#####", "b"],
    ],
    [
      "has no line for a paragraph with only the picture",
      withPicture({ wrap: topAndBottom }) + paragraph("a"),
      ["#####", "#####", "a"],
    ],
    [
      "also flows around the picture before its anchor",
      paragraph(words(7)) + withPicture({ yFrom: "margin", height: 20 }, "cd"),
      ["#####ab ab ab ab ab", "ab ab", "cd"],
    ],
    ["ignores a picture without a size", withPicture({ width: 0, wrap: topAndBottom }, "a"), ["a", ""]],
    ["ignores a picture outside the page", withPicture({ x: -300, wrap: topAndBottom }, "a"), ["a", ""]],
    [
      "stays in its cell, which adapts to the height of the picture",
      table([40, 120], row(["a", withPicture({}, "b")]) + row(["c", "d"])),
      ["a    #####b", "     #####", "c    d"],
    ],
    [
      "has table rows below a picture that leaves no space",
      withPicture({ y: 20, wrap: topAndBottom }, "a") + table([160], row(["b"])),
      ["a", "#####", "#####", "b"],
    ],
    [
      "has table rows next to a picture that leaves enough space",
      withPicture({}, "a") + table([160], row(["b"])),
      ["#####a", "#####b"],
    ],
  ])("%s", async (_name, body, expected) => {
    // The list around the expected rows also checks that everything fits on a single page.
    expect(await drawPages(body)).toEqual([expected]);
  });

  it("only flows in the columns that contain the picture", async () => {
    // The space of 255 twips is 17 pixels, which leaves two columns of 72. The second starts at
    // 89, so a picture from 88 to 128 touches that one alone, although its anchor is in the first.
    // There, "f" and "g" have to start below it.
    const picture = { xFrom: "margin", x: 88, yFrom: "margin", wrap: topAndBottom };
    const pages = await drawPages(withPicture(picture, "a\nb\nc\nd\ne\nf\ng"), '<w:cols w:num="2" w:space="255"/>');
    expect(pages).toEqual([["a          #####", "b          #####", "c          f", "d          g", "e"]]);
  });

  it("flows around a header picture on every page, which is behind the pictures of the text", async () => {
    // The header picture has the greatest `relativeHeight` of the three, so its place behind the
    // others can't come from that number.
    const header = `<w:hdr>${withPicture({ yFrom: "margin", height: 20, attributes: 'relativeHeight="9"' })}</w:hdr>`;
    const inText = (x: number, depth: number) =>
      floatingPicture({ x, y: 80, wrap: "<wp:wrapNone/>", attributes: `relativeHeight="${depth}"` });
    const body = paragraph(inText(10, 2) + inText(20, 1) + run("a\fb"));
    const reference = '<w:headerReference w:type="default" r:id="header"/>';
    const { pages } = await layOut(body + section(20, 5, reference), { header });
    expect(pages.map((page) => draw(page)[0])).toEqual(["#####a", "#####b"]);
    // The picture with depth 1 is at x 20 and comes before the one with depth 2 at x 10, although
    // it is anchored later. The second page has just the header picture, since both others are
    // anchored before the page break.
    expect(pages.map(({ floats }) => floats.map(({ x }) => x - 40))).toEqual([[0, 20, 10], [0]]);
    expect(pages[0]!.floats.map(({ isBehindText }) => isBehindText)).toEqual([true, false, false]);
  });

  it.each([
    ["header", "margin", 70],
    ["footer", "bottomMargin", 110],
  ])("is moved by a high %s, whose pictures are relative to the moved text", async (kind, yFrom, y) => {
    // Three lines are too high for the margin of 40. The header moves the top of the body from 40
    // to 70, and the footer moves its bottom from 140 to 110. The picture has to start at the
    // moved edge.
    const lines = paragraph(run("a\nb\nc") + floatingPicture({ yFrom, y: 0, wrap: "<wp:wrapNone/>" }));
    const reference = `<w:${kind}Reference w:type="default" r:id="${kind}"/>`;
    const { pages } = await layOut(paragraph("a") + section(20, 5, reference), { [kind]: `<w:hdr>${lines}</w:hdr>` });
    expect(pages[0]!.floats).toMatchObject([{ y }]);
  });

  it("overlaps a header picture that would leave no space on any page", async () => {
    // This size covers the whole page, with no space left above, below or beside the picture. As
    // it returns on each page, going around it would never find a place for the text.
    const header = `<w:hdr>${withPicture({ xFrom: "page", yFrom: "page", width: 241, height: 180 })}</w:hdr>`;
    const reference = '<w:headerReference w:type="default" r:id="header"/>';
    const { pages } = await layOut(paragraph("a\nb\nc") + section(20, 5, reference), { header });
    expect(pages.map(textOfPage)).toEqual(["a|b|c"]);
  });
});

describe("the position of a picture", () => {
  // The second paragraph starts at y 60, hence 67 for an offset of 7. Its anchor follows the two
  // characters "cd" on the second line, which gives x 56 and y 80. Centering gives 40 + (161 - 40)
  // / 2 = 100.5. The first page is odd, so "outside" is on the right. The last case is the one
  // with wrapping, which moves the picture from 230, -10 back to the edge of the page.
  it.each<[PictureOptions, number, number]>([
    [{ x: 5, y: 7 }, 45, 67],
    [{ xFrom: "character", yFrom: "line" }, 56, 80],
    [{ xFrom: "page", x: "right", yFrom: "page", y: "bottom" }, 201, 140],
    [{ xFrom: "margin", x: "center", yFrom: "margin", y: "center" }, 100.5, 70],
    [{ xFrom: "rightMargin", x: 0, yFrom: "bottomMargin", y: 0 }, 201, 140],
    [{ xFrom: "margin", x: "outside", yFrom: "topMargin", y: "top" }, 161, 0],
    [{ xFrom: "page", x: 230, yFrom: "page", y: -10, wrap: square() }, 201, 0],
  ])("for %j is %d, %d", async (options, x, y) => {
    // The options come last, so that a case can replace the default of no wrapping.
    const anchor = floatingPicture({ wrap: "<wp:wrapNone/>", ...options });
    const { pages } = await layOut(paragraph("a") + paragraph(run("b\ncd") + anchor + run("e")) + section(20, 5));
    expect(pages[0]!.floats).toMatchObject([{ x: expect.closeTo(x, 1), y: expect.closeTo(y, 1) }]);
  });
});

describe("a picture at the end of a page", () => {
  // Three lines leave space for two more on the page, so what is added next has 40 pixels before
  // the bottom margin.
  const three = paragraph("a") + paragraph("b") + paragraph("c");
  const cover = { yFrom: "page", height: 180, wrap: topAndBottom };

  // Each expected string is the text of a page and the number of its floats. In the first case the
  // picture would stand from 80 to 120 in a body of 100, so it takes its paragraph along. In the
  // third it would push "a" below itself to 60, which leaves space for "a" and "b" but not for its
  // own anchor at "d".
  it.each<[string, string, string[]]>([
    [
      "moves to the next page with its paragraph",
      three + withPicture({ y: 20, wrap: topAndBottom }, "d"),
      ["a|b|c:0", "d:1"],
    ],
    ["can extend into the margin next to text", three + withPicture({ height: 60 }, "d"), ["a|b|c|d:1"]],
    [
      "moves to the next page if it pushes its own anchor there",
      three + withPicture({ yFrom: "margin", height: 60, wrap: topAndBottom }, "d"),
      ["a|b|c:0", "d:1"],
    ],
    ["stays with its anchor after a break", paragraph(run("a\f") + floatingPicture() + run("b")), ["a:0", "b:1"]],
    ["never hides text by covering the whole page", withPicture(cover, "a") + paragraph("b"), ["a:1", "b:0"]],
  ])("%s", async (_name, body, expected) => {
    const { pages } = await layOut(body + section(20, 5));
    expect(pages.map((page) => `${textOfPage(page)}:${page.floats.length}`)).toEqual(expected);
  });
});

describe("frames and floating tables", () => {
  const floating = (attributes: string, rows = row(["t"]) + row(["u"])) =>
    table([40], rows, `<w:tblpPr ${attributes}/>`);
  // The frame covers 48 to 88, and its distance of 8 extends that to 40 to 96. This leaves five
  // characters on the left, and text on the right starts at character 12.
  const wide = frame(`w:w="${toTwips(40)}" w:x="${toTwips(48)}" w:xAlign="right" w:hSpace="${toTwips(8)}"`);

  it.each<[string, string, string[]]>([
    [
      "share a frame between paragraphs, with its offset taking precedence over its alignment",
      paragraph("f", wide) + paragraph("g", wide) + paragraph(words(11)),
      ["ab ab f     ab ab ab", "ab ab g     ab ab ab", "ab"],
    ],
    [
      "adapt to the width of their text without an explicit width",
      paragraph("12", frame('w:xAlign="right" w:hAnchor="margin" w:vAnchor="text"')) + paragraph(words(7)),
      ["ab ab ab ab ab ab 12", "ab"],
    ],
    [
      "can have no text next to them",
      paragraph("f", frame(`w:w="600" w:h="${toTwips(40)}" w:wrap="notBeside"`)) + paragraph("a"),
      ["f", "", "a"],
    ],
    [
      "can be at the bottom margin",
      paragraph("f", frame('w:vAnchor="margin" w:yAlign="bottom"')) + paragraph("a"),
      ["a", "", "", "", "f"],
    ],
    [
      "are ordinary paragraphs if the frame has no settings",
      paragraph("f", frame('w:wrap="auto"')) + paragraph("a"),
      ["f", "a"],
    ],
    ["include drop caps", paragraph("D", frame('w:dropCap="drop" w:wrap="around"')) + paragraph("rop"), ["Drop"]],
    [
      "have text next to a floating table",
      paragraph("a") + floating('w:vertAnchor="text" w:tblpXSpec="right"') + paragraph(words(11)),
      ["a", "ab ab ab ab ab t", "ab ab ab ab ab u", "ab"],
    ],
    [
      "move other tables below a floating one",
      floating('w:vertAnchor="text"') + table([160], row(["a"])),
      ["t", "u", "a"],
    ],
  ])("%s", async (_name, body, expected) => {
    expect(await drawPages(body)).toEqual([expected]);
  });

  it("can inherit their position from a style, and have borders around the whole frame", async () => {
    // The position of 900 and 1500 twips is 60 and 100 pixels. The width of 9000 would be 600
    // pixels, but the paragraph's own 600 twips replace it with 40, while the position is still
    // taken from the style.
    const position = frame('w:vAnchor="page" w:hAnchor="page" w:x="900" w:y="1500" w:w="9000"');
    const styles = `<w:styles><w:style w:type="paragraph" w:styleId="F"><w:pPr>${position}</w:pPr></w:style></w:styles>`;
    const own = frame(`w:w="600" w:h="${toTwips(50)}"`);
    const line = '<w:pBdr><w:bottom w:val="single"/></w:pBdr>';
    const body = paragraph("f", `<w:pStyle w:val="F"/>${own}${line}`) + paragraph("a") + section(20, 5);
    const [float] = (await layOut(body, { styles })).pages[0]!.floats;
    const [text] = float!.content!.blocks as ParagraphLayout[];
    expect([float!.x, float!.y, float!.width, float!.height]).toEqual([60, 100, 40, 50]);
    // The text is one line, but its border has to be at the bottom of the frame's height of 50.
    expect(text!.decoration!.y + text!.decoration!.height).toBeCloseTo(50);
  });

  it("that fill a page move the following text to the next page", async () => {
    // Five lines in one row take the whole height of the body, so no line is left for "a".
    const full = table([160], row(["1\n2\n3\n4\n5"]), '<w:tblpPr w:vertAnchor="text"/>');
    expect(await drawPages(full + paragraph("a"))).toEqual([["1", "2", "3", "4", "5"], ["a"]]);
  });

  it("are divided if they are too long for one page", async () => {
    const long = floating(
      'w:vertAnchor="text" w:tblpXSpec="right"',
      [..."1234567"].map((text) => row([text])).join(""),
    );
    const { pages } = await layOut(
      long + paragraph("a\nb\nc\nd\ne\nf\ng\nh\ni\nj", frame('w:w="600"')) + section(20, 5),
    );
    // The pieces are found in the flow of the column instead of among the floats. Five rows of the
    // table fit on the first page. The other two leave three lines for the start of the frame,
    // which is then divided as well.
    expect(pages.map(({ columns }) => textOfFlow(columns[0]))).toEqual(["1|2|3|4|5", "6|7|a|b|c", "d|e|f|g|h", "i|j"]);
    // The rest of the table keeps its alignment to the right: 161 - 40 = 121.
    expect((pages[1]!.columns[0]!.blocks[0] as TableLayout).x).toBeCloseTo(121);
  });
});
