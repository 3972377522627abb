/*
 * Checks cursor projection end to end: a small document is laid out with fixed character and line
 * sizes, nodes are found in the model, and their projected places are compared with positions
 * worked out by hand. The first tests share one body whose line and page breaks the expected
 * numbers depend on, so changing a letter there shifts them. The last test builds its own
 * document, because it needs two font sizes.
 */
import { CursorDirection, forwardWalker, type ModelTreeNode, TextNode } from "@zorvy/zizove";
import { describe, expect, it } from "vitest";
import { layOut, linesOf, paragraph, run, section } from "../testing/layOut.ts";
import { getCursorByOffset } from "./characters.ts";
import { caretBoxOf, projectCell, projectCursor } from "./projectCursor.ts";

const { LEFT, RIGHT } = CursorDirection;
const bookmark = (id: number) => `<w:bookmarkStart w:id="${id}" w:name="b${id}"/><w:bookmarkEnd w:id="${id}"/>`;
/**
 * The column is 1200 / 15 = 80 pixels wide, which holds 10 characters. The line breaks keep all
 * four letters in one paragraph of one cell, so on pages of two lines the cell has to be split.
 */
const table = `<w:tbl><w:tblGrid><w:gridCol w:w="1200"/></w:tblGrid><w:tr><w:tc>${paragraph("к\nл\nм\nн")}</w:tc></w:tr></w:tbl>`;

/** Three pages of 10 characters and 2 lines. */
const body =
  paragraph(
    run("аа бб вв гггг дддддд е\u0308ж") + run("скрыто", "<w:vanish/>") + bookmark(1) + run("з"),
    '<w:jc w:val="both"/>',
  ) +
  bookmark(2) +
  table +
  section(10, 2, '<w:pgNumType w:start="5"/>');

async function open() {
  const { document, pages } = await layOut(body);
  const find = (test: (node: ModelTreeNode) => boolean) => forwardWalker(document, test)!;
  const text = (start: string) => find((node) => node instanceof TextNode && node.value.startsWith(start));
  const mark = (name: string) => find((node) => "name" in node && node.name === name);
  return { pages, text, mark };
}

describe("projectCursor", () => {
  it("returns the page, the line and the horizontal position of a character", async () => {
    const { pages, text, mark } = await open();
    const position = (node: ModelTreeNode, index = 0, direction: CursorDirection = LEFT) => {
      const { page, line, x, container } = projectCursor(pages, { node, index, direction })!;
      // Lines are 20 pixels high and characters 8 pixels wide, so the results are a line and a
      // column counted from 0 within the container.
      return [page.number, Math.round((line!.y - container.y) / 20), Math.round((x - container.x) / 8)];
    };
    // The spaces of the first line are twice as wide as in the font, because it is justified.
    expect(position(text("аа"), 3)).toEqual([5, 0, 4]);
    // The trailing space starts at column 10, after two stretched spaces, and ends at 11, beyond
    // the 10 columns of the line.
    expect(position(text("аа"), 8, RIGHT)).toEqual([5, 0, 11]);
    expect(position(text("аа"), 9)).toEqual([5, 1, 0]);
    expect(position(text("аа"), 22, RIGHT)).toEqual([6, 0, 8]);
    // Hidden text has no piece, so the search moves on to the next displayed sibling and drops the
    // index 3.
    expect(position(text("скрыто"), 3)).toEqual(position(text("з")));
    expect(position(mark("b1"))).toEqual(position(text("з")));
    // This bookmark stands between blocks, so the search walks forward to the first node inside a
    // paragraph, here in the cell.
    expect(position(mark("b2"))).toEqual(position(text("к")));
    expect(projectCell(pages, text("к").parent!.parent!).map(({ page }) => page.number)).toEqual([7, 8]);
  });

  it("returns a position that leads back to the same cursor from either half of a character", async () => {
    const { pages, text } = await open();
    const node = text("аа");
    // The second number is the last code unit of the character: "е" with its combining mark takes
    // up 21 and 22, so its right half gives 22.
    for (const [from, last] of [
      [0, 0],
      [2, 2],
      [6, 6],
      [21, 22],
    ] as const) {
      const { view, line } = projectCursor(pages, { node, index: from })!;
      // The offset counts from the start of the line, while the view counts from the corner of the
      // page.
      const at = (share: number) => getCursorByOffset(line!.line, view.x + view.width * share - line!.x)!;
      expect(at(0.4).isEqualStrict({ node, index: from, direction: LEFT })).toBe(true);
      expect(at(0.6).isEqualStrict({ node, index: last, direction: RIGHT })).toBe(true);
    }
  });
});

it("the caret after text has the height of that text, and in an empty paragraph that of its paragraph mark", async () => {
  const size = (points: number) => `<w:sz w:val="${points * 2}"/>`;
  const mark = `<w:rPr>${size(20)}</w:rPr>`;
  const { pages } = await layOut(
    `${paragraph(run("аб", size(40)), mark)}<w:p><w:pPr>${mark}</w:pPr></w:p>${section(20, 9)}`,
  );
  // There are three pieces: the text, the mark behind it, and the mark of the empty paragraph.
  const pieces = linesOf(pages[0]!.columns[0]).flatMap((line) => line.pieces);
  const [inside, behind, alone] = pieces.map(
    ({ node }) => caretBoxOf(projectCursor(pages, { node: node!, index: 0 })!).height,
  );
  expect(behind).toBe(inside);
  // Without text before it, the mark uses its own 20 points, half of the 40 points of the text.
  expect(alone).toBeCloseTo(inside! / 2);
});
