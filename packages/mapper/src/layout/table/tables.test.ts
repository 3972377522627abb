import { runToEnd } from "@zorvy/utils";
import { forwardWalker, type ModelTreeNode, type TableCellNode, TableNode, TextNode } from "@zorvy/zizove";
import { describe, expect, it } from "vitest";
import { layOut, linesOf, newFileSettings, paragraph, section, textOfFlow, toTwips } from "../../testing/layOut.ts";
import { cell, row, table } from "../../testing/tableXml.ts";
import { DocumentLayout } from "../DocumentLayout.ts";
import type { PageLayout, TableLayout } from "../PageLayout.ts";

const length = (tag: string, pixels: number) => `<w:${tag} w:w="${toTwips(pixels)}" w:type="dxa"/>`;
const height = (pixels: number, rule = "atLeast") => `<w:trHeight w:val="${toTwips(pixels)}" w:hRule="${rule}"/>`;
/**
 * The margins add 3 + 5 = 8 pixels to the height of a row, and 8 pixels on each side of the text.
 */
const margins = `<w:tblCellMar>${length("top", 3)}${length("left", 8)}${length("bottom", 5)}${length("right", 8)}</w:tblCellMar>`;
const fixed = '<w:tblLayout w:type="fixed"/>';
const header = "<w:tblHeader/>";
const whole = "<w:cantSplit/>";
/**
 * Starts a vertical merge. The cell below it continues the merge if it is `covered`, which has no
 * `w:val`.
 */
const merged = (text: string) => cell(text, '<w:vMerge w:val="restart"/>');
const covered = cell("", "<w:vMerge/>");
/** Returns a paragraph for each word, so that the text can be divided anywhere. */
const lines = (text: string) =>
  text
    .split(" ")
    .map((line) => paragraph(line))
    .join("");

/**
 * Only looks in the first column. The cast hides that the result is undefined on a page without a
 * table, so callers that can meet such a page need `?.`.
 */
const tableOf = ({ columns }: PageLayout) => columns[0]!.blocks.find(({ kind }) => kind === "table") as TableLayout;

/** Lays out the body on a page with a text width of 241 pixels, and returns its first table. */
async function firstTable(body: string, parts: object = newFileSettings): Promise<TableLayout> {
  return tableOf((await layOut(body + section(30, 20), parts)).pages[0]!);
}

/** Returns the text of a page, with each table row as "[cell, cell]". */
function describePage({ columns }: PageLayout): string {
  // A block outside a table is wrapped as the only block of a flow, because `textOfFlow` takes a
  // flow. The lines of a cell are separated by "|" in the result, as in "[1|2, x]".
  const parts = columns[0]!.blocks.flatMap((block) =>
    block.kind === "table"
      ? block.rows.map(({ cells }) => `[${cells.map(({ content }) => textOfFlow(content)).join(", ")}]`)
      : textOfFlow({ ...block, blocks: [block] }),
  );
  return parts.join(" ").trim();
}

// The second row skips one grid column, so its covered cell is below "b" and "d" is below "c". The
// covered cell has no entry of its own, which leaves four cells. The merged one is higher than two
// lines of 20 pixels, as the border between the rows needs space too, and "d" has the bottom
// border of "c" as its top border.
it("cells of rows that start in different columns are aligned by the grid", async () => {
  const underlined = cell("c", '<w:tcBorders><w:bottom w:val="double" w:sz="6"/></w:tcBorders>');
  const indented = row([covered, "d"], '<w:gridBefore w:val="1"/>');
  const { rows } = await firstTable(table([40, 40, 40], row(["a", merged("b"), underlined]) + indented));
  const cells = rows.flatMap((row) => row.cells);
  expect(cells.map(({ x, height, borders }) => [x, height > 40, borders.top?.val])).toEqual([
    [0, false, undefined],
    [40, true, undefined],
    [80, false, undefined],
    [80, false, "double"],
  ]);
});

describe("the columns of a table", () => {
  const two = row(["a", "b"]);
  // Percentages are stored in fiftieths of a percent, so 25 % becomes 1250.
  const share = (tag: string, percent: number) => `<w:${tag} w:w="${percent * 50}" w:type="pct"/>`;

  // The numbers are the left and right edge of each cell in the first row, so an edge that two
  // cells share is there twice. Centring a table of 41 + 80 = 121 pixels in 241 leaves 60 on its
  // left. A word of ten letters needs 81 pixels: with a grid of 40 and 80 the table grows to 161,
  // but with 41 and 200 the second column shrinks to 160, because the text width is already used
  // up.
  it.each<[string, string, number[], object?]>([
    ["have the widths of the grid", table([40, 80], two, length("tblInd", 10)), [10, 50, 50, 130]],
    ["can be centred", table([41, 80], two, '<w:jc w:val="center"/>'), [60, 101, 101, 181]],
    ["can be right-aligned", table([41, 80], two, '<w:jc w:val="right"/>'), [120, 161, 161, 241]],
    ["start at the indent in new files", table([40, 80], two, margins), [0, 40, 40, 120]],
    ["have their text at the indent in older ones", table([40, 80], two, margins), [-8, 32, 32, 112], {}],
    [
      "keep a distance between text and borders without a style",
      table([40, 80], two),
      [-7, 33, 33, 113],
      { styles: "<w:styles/>" },
    ],
    ["can have a percentage of the text width", table([30, 90], two, share("tblW", 100)), [0, 60, 60, 241]],
    [
      "can be empty at the start of a row",
      table([40, 80, 30], row(["a", "b"], '<w:gridBefore w:val="1"/>')),
      [40, 120, 120, 150],
    ],
    ["can be merged", table([40, 80, 30], row([cell("a", '<w:gridSpan w:val="2"/>'), "b"])), [0, 120, 120, 150]],
    ["can have space between them", table([40, 80], two, length("tblCellSpacing", 2)), [4, 38, 42, 116]],
    [
      "are widened for a long word with some additional width",
      table([40, 80], row(["abcdefghij", "b"])),
      [0, 81, 81, 161],
    ],
    ["are narrowed for a wider column", table([41, 200], row(["abcdefghij", "b"])), [0, 81, 81, 241]],
    [
      "cut off a long word if their widths are fixed",
      table([40, 80], row(["abcdefghij", "b"]), fixed),
      [0, 40, 40, 120],
    ],
    ["adapt to short text without a grid", table([], row(["abc", "ab cd"])), [0, 25, 25, 66]],
    ["share the width for long text without a grid", table([], row(["abc", "ab ".repeat(30)])), [0, 25, 25, 241]],
    [
      "have the preferred widths of their cells without a grid",
      table([], row([cell("a", share("tcW", 25)), cell("b", length("tcW", 150))]), length("tblW", 200)),
      [0, 50, 50, 200],
    ],
  ])("%s", async (_name, body, edges, parts) => {
    const { x, rows } = await firstTable(body, parts);
    // The position of a cell is relative to its table, so the position of the table is added
    // before rounding. Without it, the tests of alignment and indents could not see a difference.
    expect(rows[0]!.cells.flatMap((cell) => [cell.x, cell.x + cell.width].map((at) => Math.round(x + at)))).toEqual(
      edges,
    );
  });
});

describe("the rows of a table", () => {
  // Border sizes are in eighths of a point, and a pixel is three quarters of a point, hence the
  // factor 6.
  const line = (side: string, pixels: number) => `<w:${side} w:val="single" w:sz="${pixels * 6}"/>`;
  const borders = `<w:tblBorders>${line("top", 2)}${line("bottom", 3)}${line("insideH", 1)}</w:tblBorders>`;
  // The margins are set as an exception for this one row, so it is 28 pixels high and the next
  // row, without margins, 20.
  const exceptions = `<w:tr><w:tblPrEx>${margins}</w:tblPrEx>${cell("a")}</w:tr>`;

  // A minimum height doesn't include the margins, but an exact one does: with 30 pixels, the rows
  // become 30 + 8 = 38 and 30 high. Each row has space for the border above it, and the last one
  // also for the border below: 20 + 2 = 22 and 20 + 1 + 3 = 24. The three lines of a merged cell
  // need 60 pixels, of which the first row gives 20, so the last one grows to 40.
  it.each<[string, string, string, number[]]>([
    ["are as high as their highest cell", row(["a", "b\nc"]), margins, [48]],
    ["have space for their borders", row(["a"]) + row(["b"]), borders, [22, 24]],
    ["can have a minimum height", row(["a"], height(30)) + row(["a\nb"], height(30)), margins, [38, 48]],
    ["can have an exact height", row(["a\nb\nc"], height(30, "exact")), margins, [30]],
    ["can have their own margins", exceptions + row(["b"]), "", [28, 20]],
    ["adapt to a merged cell in its last row", row([merged("a\nb\nc"), "x"]) + row([covered, "y"]), "", [20, 40]],
    ["continue on the next page", row(["a\fb"]), "", [20]],
    ["have no empty line after a nested table", row([table([40], row(["a"])) + paragraph()]), "", [20]],
    ["fit the longest word of rotated text", row([cell("abcde ab", '<w:textDirection w:val="btLr"/>')]), "", [40]],
  ])("%s", async (_name, rows, properties, heights) => {
    const { rows: laidOut } = await firstTable(table([80, 80], rows, properties));
    expect(laidOut.map(({ height }) => Math.round(height))).toEqual(heights);
  });

  // One line in a row of 60 pixels leaves 40 free, so the text starts at 20 if centred and at 40
  // at the bottom. For turned text the height of the row is the length of a line: "abc def" needs
  // 56 pixels, and "ghi" goes to the next line.
  it("align and rotate the text of their cells", async () => {
    const aligned = (side: string) => cell("a", `<w:vAlign w:val="${side}"/>`);
    const turned = cell("abc def ghi", '<w:textDirection w:val="tbRl"/>');
    const { rows } = await firstTable(
      table([40, 40, 60], row([aligned("center"), aligned("bottom"), turned], height(60))),
    );
    const [center, bottom, down] = rows[0]!.cells;
    expect([center!.content.y, bottom!.content.y]).toEqual([20, 40]);
    expect([down!.direction, textOfFlow(down!.content)]).toEqual(["down", "abc def|ghi"]);
  });

  // The merged cell covers both rows, 22 + 24 = 46 pixels. Its bottom border has to come from the
  // lower row, because the upper one ends at the thinner inner border.
  it("give a merged cell the borders of all edges that it touches", async () => {
    const { rows } = await firstTable(table([40, 40], row([merged("a"), "x"]) + row([covered, "y"]), borders));
    const { height, borders: own } = rows[0]!.cells[0]!;
    expect([height, own.top?.sz, own.bottom?.sz].map((value) => Math.round(value!))).toEqual([46, 2, 3]);
  });
});

describe("a table on pages of four lines", () => {
  const plain = (...rows: string[]) => table([80, 80], rows.join(""));
  const starting = (text: string, properties: string) => row([paragraph(text, properties)]);

  // Each expected string is one page. In the first case "p q" leaves two of the four lines, so the
  // row is divided after "2", and its other cell is empty in the later parts. A row that must not
  // be divided moves to the next page first, and is only divided there if it is higher than a
  // whole page.
  it.each<[string, string, string[]]>([
    [
      "continues with the rest of a row that doesn't fit on the page",
      lines("p q") + plain(row([lines("1 2 3 4 5 6 7"), "x"]), row(["a", "b"])),
      ["p q [1|2, x]", "[3|4|5|6, ]", "[7, ] [a, b]"],
    ],
    ["moves a row that must not be divided", lines("p q") + plain(row([lines("1 2 3")], whole)), ["p q", "[1|2|3]"]],
    [
      "divides a row that doesn't fit on any page",
      lines("p") + plain(row([lines("1 2 3 4 5")], whole)),
      ["p", "[1|2|3|4]", "[5]"],
    ],
    ["moves a row if its minimum height doesn't fit", lines("p q") + plain(row(["a"], height(50))), ["p q", "[a]"]],
    ["ends with a row higher than the page", plain(row(["a"], height(900, "exact")), row(["b"])), ["[a]", "[b]"]],
    [
      "repeats its header rows, also above the rest of a divided row",
      plain(row(["H"], header), row(["a"]), row([lines("1 2 3")]), row(["b"])),
      ["[H] [a] [1|2]", "[H] [3] [b]"],
    ],
    [
      "never leaves header rows alone on a page",
      lines("p q r") + plain(row(["H"], header), row(["a"])),
      ["p q r", "[H] [a]"],
    ],
    [
      "omits header rows that leave no space",
      plain(row([lines("G H I J")], header), row(["a"]), row(["b"])),
      ["[G|H|I|J]", "[a] [b]"],
    ],
    [
      "keeps a row with the next",
      lines("p q") + plain(row(["a"]), starting("b", "<w:keepNext/>"), row(["c"])),
      ["p q [a]", "[b] [c]"],
    ],
    [
      "starts a new page with a row that requires it",
      plain(row(["a"]), starting("b", "<w:pageBreakBefore/>")),
      ["[a]", "[b]"],
    ],
    [
      "continues a merged cell below the header rows",
      plain(
        row(["H", "I"], header),
        row([merged(lines("1 2 3 4")), "a"]),
        row([covered, "b"]),
        row([covered, lines("c d")], whole),
      ),
      ["[H, I] [1|2|3, a] [b]", "[H, I] [4, c|d]"],
    ],
    [
      "divides a nested table",
      lines("p q") + plain(row([table([60], row(["1"]) + row([lines("2 3")])) + paragraph("4"), "x"])),
      ["p q [1|2, x]", "[3|4, ]"],
    ],
    [
      "moves a row with a nested row that must not be divided",
      lines("p q") + plain(row([table([60], row([lines("1 2 3")], whole)) + paragraph("4")])),
      ["p q", "[1|2|3|4]"],
    ],
  ])("%s", async (_name, body, expected) => {
    // The paragraph after the table can share the last page or get one of its own. Its text is
    // therefore removed, and pages that are empty without it are left out.
    const { pages } = await layOut(body + paragraph("end") + section(30, 4));
    const described = pages.map((page) => describePage(page).replace(/ ?end$/, ""));
    expect(described.filter(Boolean)).toEqual(expected);
  });

  it("displays the whole text of a merged cell that is nested thirty levels deep", async () => {
    let content = lines("1 2 3 4 5 6 7 8 9");
    // Each round puts the content so far into a merged cell, above a row that must not be divided.
    // The empty paragraph follows because a cell has to end with one, even after a nested table.
    for (let depth = 0; depth < 30; depth++) {
      content = table([100, 20], row([merged(content + paragraph()), ""]) + row([covered, ""], whole));
    }
    const { pages } = await layOut(content + section(30, 4));
    const text = pages.map(({ columns }) => textOfFlow(columns[0])).join("");
    // The separators are removed because it doesn't matter where the pages break. The comparison
    // still fails if a line is lost, repeated or out of order.
    expect(text.replaceAll("|", "")).toBe("123456789");
  });
});

describe("a changed table", () => {
  const rows = Array.from({ length: 40 }, (_, index) => row([`r${index}`, "x"], index ? "" : header)).join("");
  const find = (root: ModelTreeNode, value: string) =>
    forwardWalker(root, (node) => node instanceof TextNode && node.value === value) as TextNode;

  // A page has its header row and eight others, so "r20" is on the third page, which has "r17" to
  // "r24". The header is repeated on all five pages, so a change to it affects each of them.
  it.each([
    ["a cell", "r20", [2]],
    ["the header row", "r0", [0, 1, 2, 3, 4]],
  ])("is only laid out again on the pages that display %s", async (_name, value, changed) => {
    const { document, layout, pages } = await layOut(table([80, 80], rows) + section(30, 9));
    find(document, value).setValue("new");
    runToEnd(layout.update());
    // Compares the page objects themselves, not their content: a page that wasn't laid out again
    // has to be the same object as before.
    expect(layout.pages.flatMap((page, index) => (page === pages[index] ? [] : index))).toEqual(changed);
    expect(describePage(layout.pages[2]!)).toContain("[new, x]");
  });

  // The parent of the text is its paragraph, and the parent of that is the cell.
  const underline = (text: TextNode) =>
    (text.parent!.parent as TableCellNode).styles.ownStyles.update({
      tcPr: { tcBorders: { bottom: { val: "double", sz: 6 } } },
    });

  it.each<[string, string, (text: TextNode) => unknown]>([
    ["a long word has widened its column", "r3", (text) => text.setValue("w".repeat(12))],
    ["a row far down has become higher", "r70", (text) => text.setValue("some more words in it")],
    ["a row far down has got a border that it shares with the next one", "r70", underline],
    ["a row far down was deleted", "r70", (text) => text.parent!.parent!.parent!.removeSelf()],
  ])("has the same pages as in a new layout after %s", async (_name, value, change) => {
    const many = Array.from({ length: 80 }, (_, index) => row([`r${index}`, "x"])).join("");
    const { document, layout, pages } = await layOut(table([80, 80], many) + section(30, 9));
    // Leaves out the text, and describes only sizes and top borders. A bottom border set on "r70"
    // shows up as the top border of the row after it.
    const describeCells = (pages: readonly PageLayout[]) =>
      pages.map((page) =>
        tableOf(page)?.rows.map(({ cells }) =>
          cells.map(({ width, height, borders }) => [width, height, borders.top?.val]),
        ),
      );
    change(find(document, value));
    // This layout is created after the change and has nothing to reuse, so it shows what the
    // updated one must arrive at.
    const fresh = new DocumentLayout(document);
    for (const one of [layout, fresh]) runToEnd(one.update());
    expect(describeCells(layout.pages)).toEqual(describeCells(fresh.pages));
    // Makes sure that the change had an effect, as the comparison above would also succeed without
    // one. Deleting a row, for example, leaves seven instead of eight rows on the last page.
    expect(describeCells(layout.pages)).not.toEqual(describeCells(pages));
  });

  it("adapts to a new grid on all pages", async () => {
    const { document, layout } = await layOut(table([80, 80], rows) + section(30, 9));
    (forwardWalker(document, (node) => node instanceof TableNode) as TableNode).grid = [50, 80];
    runToEnd(layout.update());
    expect(new Set(layout.pages.map((page) => tableOf(page).width))).toEqual(new Set([130]));
  });

  it("only reports column widths that an edit has changed", async () => {
    const { document, layout } = await layOut(table([80, 80], row(["a", "b"])) + section(30, 9));
    const node = forwardWalker(document, (node) => node instanceof TableNode) as TableNode;
    const widthsAfter = (change: () => unknown) => {
      change();
      runToEnd(layout.update());
      // Searches for the table again after each change, because the last change replaces the node
      // with a copy.
      return layout.editedColumnWidthsOf(forwardWalker(document, (node) => node instanceof TableNode) as TableNode);
    };
    const text = find(document, "a") as TextNode;
    expect(widthsAfter(() => text.setValue("c"))).toBeUndefined();
    expect(widthsAfter(() => text.setValue("twelveletters"))?.map(Math.round)).toEqual([105, 80]);
    // The widths differ from those of the previous update, but are again the ones from before the
    // edits, so nothing is reported.
    expect(widthsAfter(() => text.setValue("a"))).toBeUndefined();
    const { parent, _id: id } = node;
    const restored = node.clone();
    node.removeSelf();
    // The table is removed and its copy inserted without an update in between. The copy is given
    // the old id, and must not count as edited.
    expect(widthsAfter(() => parent!.prepend(restored.refreshId(id)))).toBeUndefined();
  });

  it.each([
    ["row", "firstRow", "firstRow", row(["a"]) + row(["b"])],
    ["column", "firstCol", "firstColumn", row(["a", "b"])],
  ])("formats its first %s as such after the order has changed", async (line, part, option, rows) => {
    const styles = `<w:styles><w:style w:type="table" w:styleId="T">
      <w:tblStylePr w:type="${part}"><w:rPr><w:b/></w:rPr></w:tblStylePr></w:style></w:styles>`;
    const body = table([80], rows, `<w:tblStyle w:val="T"/><w:tblLook w:${option}="1"/>`);
    const { document, layout, pages } = await layOut(body + section(30, 9), { styles });
    // Takes the first piece of each line on the first page, and joins its text and weight, as in
    // "abold".
    const weights = ([page]: readonly PageLayout[]) =>
      linesOf(page!.columns[0]).flatMap(({ pieces: [piece] }) =>
        piece?.kind === "text" ? piece.text + piece.formatting.fontWeight : [],
      );
    expect(weights(pages)).toEqual(["abold", "bnormal"]);
    const cell = find(document, "b").parent!.parent!;
    const moved = line === "row" ? cell.parent! : cell;
    // Only the order changes, not the text or the properties of a cell, so the new weights can
    // only come from the new positions.
    moved.parent!.prepend(moved);
    runToEnd(layout.update());
    expect(weights(layout.pages)).toEqual(["bbold", "anormal"]);
  });
});
