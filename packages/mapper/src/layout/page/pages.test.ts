/*
 * Checks how a document body is divided into pages, columns and sections, and what its headers and
 * footers display. Each test builds WordprocessingML from very short paragraphs, passes it to
 * `layOut`, and compares either the characters on each page or the pixel positions of blocks. The
 * sections have room for four lines of 20 pixels, so the expected values can be worked out by
 * hand. Body strings are concatenated in document order, with the properties of the last section
 * at the end.
 */
import { describe, expect, it } from "vitest";
import {
  compatibilitySettings,
  layOut,
  newFileSettings,
  paragraph,
  run,
  section,
  textOfFlow,
  textOfPage,
  toTwips,
} from "../../testing/layOut.ts";
import { row, table } from "../../testing/tableXml.ts";
import type { ParagraphLayout } from "../PageLayout.ts";

/** Returns a paragraph with one line per character. */
const lines = (text: string, properties = "") => paragraph([...text].join("\n"), properties);
/**
 * One paragraph per character, so page breaks between these lines aren't subject to widow control,
 * unlike those within `lines`. The properties apply to each of the paragraphs.
 */
const singles = (text: string, properties = "") => [...text].map((line) => paragraph(line, properties)).join("");
const type = (name: string) => `<w:type w:val="${name}"/>`;
const columns = (count: number) => `<w:cols w:num="${count}" w:space="150"/>`;
/**
 * The stored result is 99, which no test expects, so a field that isn't recalculated makes the
 * comparison fail.
 */
const field = (instruction: string) => `<w:fldSimple w:instr="${instruction}">${run("99")}</w:fldSimple>`;
const keepNext = "<w:keepNext/>";

/** Returns the characters on each page, with "/" between columns. */
async function pagesOf(body: string): Promise<string[]> {
  const { pages } = await layOut(body);
  // The column separator must be replaced first. Removing the single "|" between lines before that
  // would also remove the column boundaries.
  return pages.map((page) => textOfPage(page).replaceAll(" || ", "/").replaceAll("|", ""));
}

// With four lines, "абв" leaves room only for "1" of "123". Widow control needs two lines there,
// so the whole paragraph moves. After "а", three lines of "1234" would fit, but "4" would then be
// alone on the next page, so the break comes after "2". Six paragraphs linked by `keepNext` can't
// fit on any page, so they start on a new one and are divided after four lines.
describe("a page with four lines", () => {
  it.each([
    ["never ends with the first line of a paragraph", singles("абв") + lines("123"), ["абв", "123"]],
    ["never starts with the last line of a paragraph", singles("а") + lines("1234"), ["а12", "34"]],
    [
      "allows single lines without widow control",
      singles("абв") + lines("12", '<w:widowControl w:val="0"/>'),
      ["абв1", "2"],
    ],
    ["keeps lines together", singles("аб") + lines("1234", "<w:keepLines/>"), ["аб", "1234"]],
    ["keeps headings with their text", singles("а") + singles("бв", keepNext) + lines("12"), ["а", "бв12"]],
    [
      "divides text that is kept together but doesn't fit on any page",
      singles("а") + singles("123456", keepNext),
      ["а", "1234", "56"],
    ],
    ["ends before a paragraph with a page break", singles("аб", "<w:pageBreakBefore/>"), ["а", "б"]],
    [
      "ends at a page break within a paragraph",
      paragraph("а\fб") + paragraph("в\f") + singles("1234"),
      ["а", "бв", "1234"],
    ],
    [
      "contains a line that is higher than the page",
      singles("аб", '<w:spacing w:line="3000" w:lineRule="exact"/>'),
      ["а", "б"],
    ],
  ])("%s", async (_, body, expected) => {
    expect(await pagesOf(body + section(10, 4))).toEqual(expected);
  });
});

describe("the space around paragraphs", () => {
  // Takes pixels, the unit of the expected positions, because the XML stores twips.
  const space = (before: number, after: number) =>
    `<w:spacing w:before="${toTwips(before)}" w:after="${toTwips(after)}"/>`;
  const adding = compatibilitySettings("<w:doNotUseHTMLParagraphAutoSpacing/>");
  const automatic = '<w:spacing w:beforeAutospacing="1" w:afterAutospacing="1"/>';
  // Refers to the list with the ID 1, which exists only if the case also passes `numbering`.
  const inList = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>';
  const numbering = `<w:numbering><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="decimal"/><w:lvlText w:val="%1"/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;

  // The last column has the top of each block. With 10 before and 6 after, the first paragraph is
  // at 10 and ends at 30. The second follows at 40 if the larger value counts, or at 46 if both
  // are added. Automatic spacing of 5 points is 20 / 3 pixels, so two of them add 40 / 3. In the
  // list with a heading, 14 points are 14 * 4 / 3 pixels.
  it.each([
    ["is the larger of both values", singles("аб", space(10, 6)), {}, [10, 40]],
    ["is the sum of both values if the file requires it", singles("аб", space(10, 6)), adding, [10, 46]],
    [
      "is omitted between paragraphs of the same style if they require it",
      singles("аб", `${space(10, 6)}<w:contextualSpacing/>`),
      {},
      [10, 30],
    ],
    [
      "is 5 points if it is automatic and the file requires fixed spacing",
      singles("аб", automatic),
      adding,
      [0, 20 + 40 / 3],
    ],
    ["is omitted between list items if it is automatic", singles("аб", inList + automatic), { numbering }, [0, 20]],
    [
      "separates a heading in a list from the clause above",
      singles("а", inList) + singles("б", inList + automatic) + singles("в", inList),
      { numbering },
      [0, 20 + (14 * 4) / 3, 40 + (14 * 4) / 3],
    ],
    ["is omitted at the top after a full page", lines("1234") + singles("а", space(10, 0)), {}, [0, 0]],
    ["is kept after a page break in older files", paragraph("а\f") + singles("б", space(10, 0)), {}, [0, 10]],
    [
      "is omitted after a page break in new files",
      paragraph("а\f") + singles("б", space(10, 0)),
      newFileSettings,
      [0, 0],
    ],
    [
      "is kept if the paragraph itself starts a new page",
      singles("аб", `<w:pageBreakBefore/>${space(10, 0)}`),
      newFileSettings,
      [10, 10],
    ],
  ])("%s", async (_, body, parts, tops) => {
    const { pages } = await layOut(body + section(10, 4), parts);
    // Positions are relative to the column and start again on each page, so [0, 0] means two
    // blocks at the top of different pages.
    expect(pages.flatMap(({ columns }) => columns[0]!.blocks.map(({ y }) => y))).toEqual(tops);
  });

  it("includes shared borders around paragraphs with the same borders", async () => {
    // A size of 6 eighths of a point is 1 pixel and a space of 3 points is 4 pixels, so each
    // border takes up 5 pixels outside the text.
    const sides = ["top", "left", "bottom"].map((side) => `<w:${side} w:val="single" w:sz="6" w:space="3"/>`);
    const { pages } = await layOut(singles("аб", `<w:pBdr>${sides.join("")}</w:pBdr>${space(0, 10)}`) + singles("в"));
    const [first, second, third] = pages[0]!.columns[0]!.blocks as ParagraphLayout[];
    // The first text starts below the 5 pixels of the top border. The second follows after 20 for
    // the line and 10 for the space, at 35. The third also has the bottom border above it: 35 + 20
    // + 5 + 10 = 70.
    expect([first!.y, second!.y, third!.y]).toEqual([5, 35, 70]);
    // The space between both paragraphs belongs to the first decoration, so that the left border
    // has no gap: 5 + 20 + 10 = 35.
    expect(first!.decoration).toMatchObject({ x: -5, y: -5, height: 35, borders: { top: {}, bottom: undefined } });
    expect(second!.decoration).toMatchObject({ y: 0, height: 25, borders: { top: undefined, bottom: {} } });
  });
});

describe("sections and columns", () => {
  // A section ends with the paragraph that contains its properties, so they are put into the
  // paragraph of the last character. The text must not be empty.
  const ending = (text: string, properties: string) =>
    singles(text.slice(0, -1)) + paragraph(text.at(-1), section(30, 4, properties));
  // The type describes how the section itself starts, not how the next one does. It therefore
  // belongs to the properties at the end of the text that continues on the page.
  const continuous = section(30, 4, type("continuous"));

  // Eight lines in three columns are balanced as 3, 3 and 2. This takes up three of the four lines
  // of the page, so "1" still fits below and "2" moves to the next page. The section below adds
  // its own column, hence the "/" before "1". An empty string is a page that was skipped.
  it.each([
    ["fill three columns in order", singles("абвгдежзиклмн") + section(30, 4, columns(3)), ["абвг/дежз/иклм", "н"]],
    ["aren't balanced on the last page", singles("абвгд") + section(30, 4, columns(3)), ["абвг/д"]],
    [
      "are balanced before a continuous section break",
      ending("абвгдежз", columns(3)) + singles("12") + continuous,
      ["абв/где/жз/1", "2"],
    ],
    [
      "are balanced only on the last page",
      ending("абвгдежзиклм", columns(2)) + singles("1") + continuous,
      ["абвг/дежз", "ик/лм/1"],
    ],
    [
      "don't divide a short paragraph for balancing",
      lines("абв", section(30, 4, columns(2))) + singles("1") + continuous,
      ["абв/1"],
    ],
    ["continue after a column break", paragraph("а\vб\vв") + section(30, 4, columns(2)), ["а/б", "в"]],
    [
      "continue in the next column",
      ending("аб", columns(2)) + singles("1") + section(30, 4, type("nextColumn") + columns(2)),
      ["аб/1"],
    ],
    ["start on the next page if there is no space", ending("абв", "") + lines("12") + continuous, ["абв", "12"]],
    [
      "start a new page for another page size",
      ending("а", "") + singles("1") + section(20, 4, type("continuous")),
      ["а", "1"],
    ],
    [
      "skip a page to start on an odd one",
      ending("а", "") + singles("1") + section(30, 4, type("oddPage")),
      ["а", "", "1"],
    ],
    [
      "skip no page to start on an even one",
      ending("а", "") + singles("1") + section(30, 4, type("evenPage")),
      ["а", "1"],
    ],
  ])("%s", async (_, body, expected) => {
    expect(await pagesOf(body)).toEqual(expected);
  });

  it("swap the margins of facing pages, and centre text on the page", async () => {
    // Adds a gutter of 150 twips, or 10 pixels, by inserting the attribute before the first
    // `w:header` in the section's XML.
    const body =
      paragraph("а\fб") + section(10, 4, '<w:vAlign w:val="center"/>').replace("w:header", 'w:gutter="150" w:header');
    const { pages } = await layOut(body, { settings: "<w:settings><w:mirrorMargins/></w:settings>" });
    // The gutter moves the text from 40 to 50 on the first page, and is on the other side on the
    // second. One line of 20 in a region of 80 leaves 60, half of which is added to the top margin
    // of 40.
    expect(pages.map(({ columns: [column] }) => [column!.x, column!.y])).toEqual([
      [50, 70],
      [40, 70],
    ]);
  });
});

describe("headers and footers", () => {
  const header = (content: string) => `<w:hdr>${paragraph(content)}</w:hdr>`;
  // The ID is also the key of the part passed to `layOut`. Without its digit it gives the element
  // name, so "header2" becomes a `w:headerReference`. Only the first digit is removed.
  const reference = (kind: string, id: string) => `<w:${id.replace(/\d/, "")}Reference w:type="${kind}" r:id="${id}"/>`;

  it("differ on first and even pages, and are inherited by later sections", async () => {
    const all = reference("default", "header") + reference("first", "header2") + reference("even", "header3");
    // Only the first section has references and `w:titlePg`. The second one inherits the headers
    // but has no different first page, so "г" on page 4 gets the even header.
    const body = paragraph("а\fб\fв", section(10, 4, `${all}<w:titlePg/>`)) + paragraph("г\fд") + section(10, 4);
    const { pages } = await layOut(body, {
      header: header("нечёт"),
      header2: header("первый"),
      header3: header("чёт"),
      settings: "<w:settings><w:evenAndOddHeaders/></w:settings>",
    });
    expect(pages.map((page) => textOfFlow(page.header))).toEqual(["первый", "чёт", "нечёт", "чёт", "нечёт"]);
  });

  it("display the page number according to their section, and the total number of pages", async () => {
    const numbers = paragraph(field("PAGE \\* MERGEFORMAT") + run(" из ") + field("NUMPAGES"));
    const front = section(10, 4, `${reference("default", "footer")}<w:pgNumType w:fmt="lowerRoman"/>`);
    const body = paragraph("а\fб", front) + paragraph("в\fг") + section(10, 4, '<w:pgNumType w:start="7"/>');
    const { pages } = await layOut(body, { footer: `<w:ftr>${numbers}</w:ftr>` });
    // The second section inherits the footer but not the roman format. Its numbers start at 7,
    // while the total still counts the four actual pages.
    expect(pages.map(({ footer }) => textOfFlow(footer))).toEqual(["i из 4", "ii из 4", "7 из 4", "8 из 4"]);
  });

  it("read the format of a page number regardless of case and spacing", async () => {
    // The last format follows `PAGE` without any space and has a second switch, which must not
    // hide the first. The case of "roman" is the exception that matters: it selects "I" or "i".
    const formats = [" \\* ARABIC", " \\* arabic", " \\*Arabic", " \\* ROMAN", "\\*roman\\*mergeformat"];
    const numbers = paragraph(formats.map((format) => field(`PAGE${format}`)).join(run(" ")));
    const body = paragraph("а\fб") + section(20, 4, reference("default", "footer"));
    const { pages } = await layOut(body, { footer: `<w:ftr>${numbers}</w:ftr>` });
    expect(pages.map(({ footer }) => textOfFlow(footer))).toEqual(["1 1 1 I i", "2 2 2 II ii"]);
  });

  it("can end with a table without an additional empty paragraph", async () => {
    const body = paragraph("а") + section(10, 4, reference("default", "header"));
    const { pages } = await layOut(body, { header: `<w:hdr>${table([40], row(["1"]))}</w:hdr>` });
    // Exactly one line for the row. An empty paragraph after the table would make the header
    // higher.
    expect(pages[0]!.header!.height).toBe(20);
  });

  it("reduce the text region if they extend beyond the margin, but never completely", async () => {
    const body = singles("абвг") + section(10, 4, reference("default", "header"));
    const high = await layOut(body, { header: header("1\n2\n3") });
    // Three header lines take up 60 pixels and push the text down from 40 to 70. The region still
    // ends at 120, so the remaining 50 pixels have room for two lines instead of four.
    expect(high.pages.map((page) => [page.body.y, textOfPage(page)])).toEqual([
      [70, "а|б"],
      [70, "в|г"],
    ]);
    // 20 line breaks make 21 lines, or 420 pixels, far more than the page can hold. The layout
    // must still finish, with a text region that ends within the page.
    const endless = await layOut(body, { header: header("\n".repeat(20)) });
    expect(endless.pages.every(({ body, height }) => body.y + body.height <= height)).toBe(true);
  });
});
