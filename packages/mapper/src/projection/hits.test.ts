import { forwardWalker, type ModelTreeNode, Range, type TableRowNode, TextNode } from "@zorvy/zizove";
import { describe, expect, it } from "vitest";
import { floatingPicture, toEmus } from "../testing/floatXml.ts";
import { layOut, paragraph, run, section, toTwips } from "../testing/layOut.ts";
import { cell, row, table } from "../testing/tableXml.ts";
import { findGridLineRange } from "./findGridLineRange.ts";
import { columnOfLine, findLineAboveOrBelow } from "./findLine.ts";
import type { PlacedLine } from "./findPagePositions.ts";
import { findPictures } from "./findPictures.ts";
import { hitPage } from "./hitPage.ts";
import { caretBoxOf, projectCursor } from "./projectCursor.ts";
import { rangeBoxes } from "./rangeBoxes.ts";

async function open(body: string) {
  const { document, pages } = await layOut(body);
  // Matches by the start of the value, so the texts in a test need different beginnings.
  const text = (start: string) =>
    forwardWalker(document, (node) => node instanceof TextNode && node.value.startsWith(start))!;
  const hit = (x: number, y: number) => hitPage(pages[0]!, { x, y }, document);
  /** Returns the text node at a point, with "|" at the position of the cursor. A paragraph mark is "¶". */
  const placeAt = (x: number, y: number) => {
    const { node, index, direction } = hit(x, y).textCursor!;
    // A cursor after a character holds the index of that character and the direction RIGHT: after
    // the second hyphen of "аа-бб-вв", index 5 becomes offset 6.
    const [{ value }, offset] = [node as TextNode, index + Number(direction > 0)];
    return `${value.slice(0, offset)}|${value.slice(offset)}`;
  };
  return { pages, text, hit, placeAt };
}

const textOf = (line: PlacedLine | undefined) =>
  line?.line.pieces.map((piece) => (piece.kind === "text" ? piece.text : "")).join("");

describe("hitPage", () => {
  it("assigns margins and gaps to the nearest line or cell", async () => {
    const { placeAt } = await open(
      paragraph("аб вг") + table([60, 60], row(["де\nжз", "ик"])) + paragraph("лм") + section(20, 9),
    );
    // 51 is 11 pixels into the text, just left of the middle of "б" at 12, so the cursor goes
    // before it.
    expect([placeAt(0, 0), placeAt(51, 50), placeAt(999, 50)]).toEqual(["|аб вг", "а|б вг", "|¶"]);
    // (101, 95) is level with "жз" but belongs to the second cell, whose only line is higher up.
    // The cell is chosen before the line, hence "ик".
    expect([placeAt(0, 95), placeAt(101, 95), placeAt(41, 999)]).toEqual(["|жз", "|ик", "|лм"]);
  });

  it.each([
    ["a space", "аа бб вв", "аа бб| вв"],
    ["several spaces", "аа бб   вв", "аа бб  | вв"],
    ["a hyphen", "аа-бб-вв", "аа-бб-|вв"],
    ["no space", "аааааабб", "аааааа|бб"],
  ])(
    "returns a cursor that stays in the line if the point is after its end, where it breaks at %s",
    async (_, text, position) => {
      const { placeAt } = await open(paragraph(text) + section(6, 9));
      expect(placeAt(999, 50)).toBe(position);
    },
  );

  it("divides the gap next to a picture between the adjacent words, and prefers text to a picture behind it", async () => {
    const adjacent = await open(
      paragraph(floatingPicture({ x: 40, width: 80, height: 10 }) + run("ааа ббб")) + section(20, 9),
    );
    // The picture ends at 160, so 105 is nearer to the first word with its space, and 120 to the
    // second.
    expect([adjacent.placeAt(105, 55), adjacent.placeAt(120, 55)]).toEqual(["ааа| ббб", "ааа |ббб"]);
    expect([adjacent.hit(160, 50).picture?.layer, adjacent.hit(161, 50).picture]).toEqual(["front", undefined]);

    const picture = floatingPicture({ width: 100, wrap: "<wp:wrapNone/>", attributes: 'behindDoc="1"' });
    const { hit, text } = await open(paragraph(picture + run("ааа")) + section(20, 9));
    // The text covers 40 to 64 and the picture 40 to 140, so 50 is on both, but 100 only on the
    // picture.
    expect(hit(50, 50)).toMatchObject({ picture: undefined, pictureBehindText: { layer: "behind" } });
    expect(hit(50, 50).modelNode === text("ааа")).toBe(true);
    expect(hit(100, 50).picture?.layer).toBe("behind");
  });

  const inline = `<w:r><w:drawing><wp:inline><wp:extent cx="${toEmus(80)}" cy="${toEmus(20)}"/><a:graphic><a:graphicData><pic:pic/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;

  // Has its own rotation, whereas `inline` has none and is turned only by its cell.
  const floating = floatingPicture({ width: 80, height: 20, degrees: 90, wrap: "<wp:wrapNone/>" });

  it.each<[string, string]>([
    ["as a floating picture", paragraph(floating)],
    ["as a shape", paragraph(floating.replaceAll("pic:pic", "wps:wsp").replaceAll("pic:", "wps:"))],
    ["with the text of its cell", table([60], row([cell(paragraph(inline), '<w:textDirection w:val="btLr"/>')]))],
  ])("finds a rotated picture where it is displayed, if it is rotated %s", async (_, body) => {
    const { pages, hit } = await open(body + section(20, 9));
    // The frame has the size before rotation, but its center is the same after it.
    const { x, y, width, height } = findPictures(pages[0]!)[0]!.frame;
    const [middleX, middleY] = [x + width / 2, y + height / 2];
    const areHit = (toPoint: (way: number) => readonly [number, number]) =>
      [-35, -15, 15, 35].map((way) => Boolean(hit(...toPoint(way)).picture));
    // Upright, the picture extends 10 pixels sideways from its center and 40 up and down, so 15
    // already misses sideways and 35 still hits vertically. Without rotation, the two results
    // would be swapped.
    expect(areHit((way) => [middleX + way, middleY])).toEqual([false, false, false, false]);
    expect(areHit((way) => [middleX, middleY + way])).toEqual([true, true, true, true]);
  });

  it.each(["btLr", "tbRl"])(
    "returns the position where the caret is drawn in a cell with the text direction %s",
    async (direction) => {
      const turned = cell("абвг", `<w:textDirection w:val="${direction}"/>`);
      const { pages, text, placeAt } = await open(
        table([60], row([turned], '<w:trHeight w:val="1500"/>')) + section(20, 9),
      );
      // The caret in turned text is a horizontal stroke, so its box has no height. A hit on it
      // must lead back to index 1.
      const { x, y, width, height } = caretBoxOf(projectCursor(pages, { node: text("аб"), index: 1 })!);
      expect([height, placeAt(x + width / 2, y)]).toEqual([0, "а|бвг"]);
    },
  );
});

it("the caret moves straight down from a floating table to the text of the column", async () => {
  const position = `<w:tblpPr w:horzAnchor="margin" w:vertAnchor="text" w:tblpX="${toTwips(60)}"/>`;
  const { pages, text } = await open(
    paragraph("над") + table([40], row(["в"]), position) + paragraph("а\nб\nг") + section(26, 8),
  );
  const { line, x } = projectCursor(pages, { node: text("в"), index: 0 })!;
  const column = columnOfLine(line!);
  expect([column.x, x]).toEqual([pages[0]!.columns[0]!.x, column.x + 60]);
  // "а" is beside the table. The search starts at the bottom edge of the cell and so skips it.
  expect(textOf(findLineAboveOrBelow(pages, line!, x - column.x, 1)!)).toBe("б");
});

it("the caret moves from line to line through cells, a divided row, columns and pages, and back", async () => {
  const cells = table([40, 40], row(["а\nб\nв\nг", "д"]) + row(["е", "ж"]));
  const { pages, text } = await open(
    paragraph("начало") + cells + paragraph("з\nи\nк") + section(26, 3, '<w:cols w:num="2" w:space="120"/>'),
  );
  const walk = (from: ModelTreeNode, x: number, step: 1 | -1) => {
    const way: (string | undefined)[] = [];
    for (
      let { line } = projectCursor(pages, { node: from, index: 0 })!;
      line;
      line = findLineAboveOrBelow(pages, line, x, step)
    )
      way.push(textOf(line));
    return way.join(" ");
  };
  expect(pages.length).toBe(2);
  // A column holds three lines: "начало", "а" and "б" in the first, "в", "г" and "е" in the
  // second, and the rest on the next page.
  expect(walk(text("начало"), 10, 1)).toBe("начало а б в г е з и к");
  // The second cell has no text left in the next column, so the caret goes on to "ж" below it, not
  // to "в" beside it.
  expect(walk(text("начало"), 50, 1)).toBe("начало д ж з и к");
  expect(walk(text("к"), 10, -1)).toBe("к и з е г в б а начало");
  const { first, last } = findGridLineRange(pages, text("а").parent!.parent!.parent as TableRowNode)!;
  expect([first, last].map(({ tablePage }) => pages[0]!.columns.indexOf(tablePage.column!))).toEqual([0, 1]);
});

it("the boxes of a range cover each line, with space for the paragraph marks in it", async () => {
  const { pages, text } = await open(
    paragraph("ааа ббб ввв") + paragraph() + paragraph("ггг") + paragraph("ддд") + section(8, 3),
  );
  const range = new Range({ node: text("ааа"), index: 5 }, { node: text("ггг"), index: 1 });
  const boxes = pages.map((page) => rangeBoxes(page, range).map(({ x, y, width }) => [x, y, width].map(Math.round)));
  // Both ends of the range are included. Indexes 5 to 7 start at 40 + 5 * 8 = 80 and are 24 wide,
  // with the space at the break. "ввв" and its mark take 24 + 5 = 29, and the empty paragraph only
  // 5. "ггг" is the fourth line, so it is on the second page, where indexes 0 and 1 take 16.
  expect(boxes).toEqual([
    [
      [80, 40, 24],
      [40, 60, 29],
      [40, 80, 5],
    ],
    [[40, 40, 16]],
  ]);
});
