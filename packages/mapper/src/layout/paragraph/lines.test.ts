/*
 * Checks line layout from end to end: small documents are built as XML, laid out on narrow pages,
 * and compared by the text, positions and heights of their lines. Most tests use a column of 10
 * characters, each 8 pixels wide, so expected values can be counted in characters. XML lengths are
 * mostly twips, of which 15 make a pixel. Where a test changes the model or waits for loaded
 * rules, it must run the layout's update before it reads the lines again.
 */
import { runToEnd, sum } from "@zorvy/utils";
import type { ParagraphNode } from "@zorvy/zizove";
import { describe, expect, it } from "vitest";
import { floatingPicture } from "../../testing/floatXml.ts";
import {
  compatibilitySettings,
  layOut,
  linesOf,
  newFileSettings,
  paragraph,
  run,
  section,
  textOfFlow,
  toTwips,
} from "../../testing/layOut.ts";
import { layoutExtras } from "../LayoutExtras.ts";

/** Lays out a paragraph on a page for 10 characters per line, and returns its column. */
async function column(content: string, properties = "", parts = {}) {
  const { pages } = await layOut(paragraph(content, properties) + section(10, 50), parts);
  // Returns just the first column of the first page, so the content of a test has to fit there.
  return pages[0]!.columns[0]!;
}

/** Returns the start of each text in each line, in characters. */
async function places(content: string, properties = "", parts = {}) {
  // Pieces are placed relative to their line, so both positions are added, then rounded to half
  // characters. Adding 0 turns -0 into 0, which `toEqual` would treat as different.
  return linesOf(await column(content, properties, parts)).map(({ x, pieces }) =>
    pieces.flatMap((piece) =>
      piece.kind === "text" && piece.text.trim() ? Math.round((x + piece.x) / 4) / 2 + 0 : [],
    ),
  );
}

describe("line breaks", () => {
  it.each([
    ["are at spaces, which extend beyond the edge", "один и два     три", "один и два|три"],
    ["are after hyphens, also between numbers", "годы 1941-1945 кто-нибудь", "годы 1941-|1945 кто-|нибудь"],
    [
      "are neither at slashes nor at non-breaking spaces",
      "номера п/пп 5\u00A0000\u00A0руб",
      "номера|п/пп|5\u00A0000\u00A0руб",
    ],
    ["keep a closing quotation mark after a dash", "да и «нет-», ок", "да и|«нет-», ок"],
    ["divide a word that is longer than a line", "да абвгдеёжзийклм", "да|абвгдеёжзи|йклм"],
    ["never divide a character", "ааааааааае\u0308бб", "ааааааааае\u0308|бб"],
    ["display a soft hyphen only at the end of a line", "по\u00ADка пере\u00ADнос", "пока пере-|нос"],
    ["are at the previous opportunity if there is no space for the hyphen", "пока пере1\u00ADнос", "пока|пере1нос"],
    ["omit the hyphen if there is no previous opportunity", "абвгдеёжзи\u00ADклм", "абвгдеёжзи|клм"],
    ["include explicit ones, even at the end of a paragraph", "а\n\nб\n", "а||б|"],
    ["don't depend on formatting within a word", run("ааа ббб") + run("вввв", "<w:b/>"), "ааа|бббвввв"],
    [
      "take horizontal scaling into account",
      run("ааааа ббббб ввввв ггггг", '<w:w w:val="50%"/>'),
      "ааааа ббббб ввввв|ггггг",
    ],
    ["ignore hidden text", run("ааа ") + run("скрыто ", "<w:vanish/>") + run("ббб"), "ааа ббб"],
  ])("%s", async (_, content, expected) => {
    // At a scaling of 50%, a character takes 4 pixels: three words with their spaces need 68 of
    // 80, and a fourth would need 92.
    expect(textOfFlow(await column(content))).toBe(expected);
  });

  it("follow the rules for ideographs as soon as these are loaded", async () => {
    const text = "中。".repeat(20);
    // The digit before the second paragraph shifts its characters, so that the full stops fall at
    // other places in the lines than in the first.
    const { layout } = await layOut(paragraph(text) + paragraph(`1${text}`) + section(10, 50));
    const endsBeforeMark = () => textOfFlow(layout.pages[0]!.columns[0]).includes("|。");
    // Until the rules are loaded, a line may end between any two ideographs. This first layout
    // also requests the loading, so it has to come before the wait below. An earlier test in this
    // file with such text would break this expectation.
    expect(endsBeforeMark()).toBe(true);
    await layoutExtras.whenLoaded();
    // Loading alone doesn't change existing lines. They are divided again by this update.
    runToEnd(layout.update());
    expect(endsBeforeMark()).toBe(false);
  });
});

describe("the positions of text in its line", () => {
  // Takes the position in characters and converts it from pixels to twips.
  const tab = (kind: string, characters: number) =>
    `<w:tabs><w:tab w:val="${kind}" w:pos="${toTwips(characters * 8)}"/></w:tabs>`;
  // This kind of tab brings its own alignment relative to the margins and doesn't use the
  // paragraph's tab stops.
  const ptab = (alignment: string) =>
    `<w:r><w:ptab w:relativeTo="margin" w:alignment="${alignment}" w:leader="none"/></w:r>`;

  // An indent of 120 twips is one character, and 240 more for the first line make 3. With a
  // right-aligned stop at 9, "бб в" takes 4 characters and starts at 5, as its trailing space
  // doesn't count. With a decimal stop at 4, the two digits before the comma start at 2.
  it.each([
    ["indents", "ааааа бббб", '<w:ind w:left="120" w:firstLine="240"/>', [[3], [1]]],
    ["centred alignment, ignoring trailing spaces", "аааа   ", '<w:jc w:val="center"/>', [[3]]],
    ["the right indent", "аааа", '<w:jc w:val="right"/><w:ind w:right="120"/>', [[5]]],
    ["default tab stops", "а\tб", "", [[0, 6]]],
    ["a hanging indent, which acts as a tab stop", "а\tб", '<w:ind w:left="360" w:hanging="360"/>', [[0, 3]]],
    ["a right-aligned tab stop", "а\tбб в ", tab("right", 9), [[0, 5]]],
    ["a centred tab stop", "\tбббб", tab("center", 5), [[3]]],
    ["a decimal tab stop", "\t12,50 р.", tab("decimal", 4), [[2]]],
    ["a right-aligned tab stop beyond the indent", "а\tбб", `${tab("right", 10)}<w:ind w:right="480"/>`, [[0, 8]]],
    ["a tab without enough space", "ааааааа\tб", "", [[0], [6]]],
    [
      "tabs with their own alignment",
      run("а") + ptab("center") + run("бб") + ptab("right") + run("в"),
      "",
      [[0, 4, 9]],
    ],
  ])("depend on %s", async (_, content, properties, expected) => {
    // The outer array has an entry for each line, the inner one for each visible text in it.
    expect(await places(content, properties)).toEqual(expected);
  });

  // The label and its space take 2 characters. Centred with "аа", they make 4 of 10, so the label
  // starts at 3 and the text at 5. Beside the picture of 4 characters, 6 remain, which leaves a
  // shift of 1 and a start at 5.
  it.each([
    ["left", "аа", [[0, 2]]],
    ["center", "аа", [[3, 5]]],
    ["right", "аа", [[6, 8]]],
    ["both", "а бббббб ввв", [[0, 2], [0]]],
    ["center", floatingPicture({ width: 32 }) + run("аа"), [[5, 7]]],
  ])('include a label before text with the alignment "%s"', async (alignment, content, expected) => {
    // The suffix "space" puts the text right behind the label, so the positions don't depend on
    // tab stops.
    const numbering = `<w:numbering><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:suff w:val="space"/>
      <w:lvlText w:val="№"/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
    const properties = `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr><w:jc w:val="${alignment}"/>`;
    expect(await places(content, properties, { numbering })).toEqual(expected);
  });

  it("can be in the right margin only in older files", async () => {
    // The stop at 12 lies 2 characters beyond the column. Older files let the text end there and
    // start at 11; with the new settings it ends at the column's edge and starts at 9.
    expect(await places("\tб", tab("right", 12))).toEqual([[11]]);
    expect(await places("\tб", tab("right", 12), newFileSettings)).toEqual([[9]]);
  });

  // Widths are in characters. "а б" is 3 wide and grows to 10 before the break, while the last
  // line keeps its 3. In the second case, the only space of the first line is a trailing one, so
  // nothing can be widened.
  it.each([
    ["all lines but the last", "а б вв гггггг д", {}, [10, 8]],
    ["no line with a single word", "ааааааа ббббб", {}, [7, 5]],
    ["a line before a break", "а б\nв г", {}, [10, 3]],
    [
      "no line before a break if the file requires it",
      "а б\nв г",
      compatibilitySettings("<w:doNotExpandShiftReturn/>"),
      [3, 3],
    ],
  ])("are justified in %s", async (_, content, parts, widths) => {
    const lines = linesOf(await column(content, '<w:jc w:val="both"/>', parts));
    expect(lines.map(({ width }) => Math.round(width / 8))).toEqual(widths);
    for (const { width, pieces } of lines) {
      // Skips trailing spaces and marks, which may follow the visible text. The end of that text
      // has to match the line's width, which shows that the widened pieces and the reported width
      // agree.
      const last = pieces.findLast((piece) => piece.kind === "text" && piece.text.trim())!;
      expect(last.x + last.width).toBeCloseTo(width);
    }
  });
});

describe("the height of a line", () => {
  // Font sizes are in half-points, so this is 20 points, twice the size of the other text.
  const large = '<w:sz w:val="40"/>';
  // The approximate height in pixels of a line with single spacing. Comparisons with 0 decimals
  // accept a difference of less than 0.5.
  const single = 15.1;
  // Raising by 6 half-points is 4 pixels and lowering by 3 is 2, which together give the 6 extra
  // pixels expected below.
  const position = (halfPoints: number) => `<w:position w:val="${halfPoints}"/>`;

  // With the rule "auto", the value counts 240ths of a line, so 360 is 1.5 lines. With "exact" and
  // "atLeast" it is in twips, so 150 is 10 pixels and 600 is 40.
  it.each([
    ["line spacing of 1.5", run("а"), 360, "auto", single * 1.5],
    ["its largest text", run("а") + run("б", large), 240, "auto", single * 2],
    ["other text than a large space or tab", run("а") + run(" \t", large) + run("б"), 240, "auto", single],
    ["raised and lowered text", run("а", position(6)) + run("б", position(-3)), 240, "auto", single + 6],
    ["an exact height", run("а", large), 150, "exact", 10],
    ["a minimum height", run("а"), 600, "atLeast", 40],
    ["text that is higher than the minimum height", run("а", large), 150, "atLeast", single * 2],
  ])("is determined by %s", async (_, content, line, rule, height) => {
    const { blocks } = await column(content, `<w:spacing w:line="${line}" w:lineRule="${rule}"/>`);
    expect(blocks[0]!.height).toBeCloseTo(height, 0);
  });

  it("is that of the paragraph mark in an empty paragraph, and 0 if the mark is hidden", async () => {
    const spacing = '<w:spacing w:line="240" w:lineRule="auto" w:after="150"/>';
    // The 150 twips after the paragraph add 10 pixels. A hidden mark removes this spacing along
    // with the line.
    expect((await column("", `${spacing}<w:rPr>${large}</w:rPr>`)).height).toBeCloseTo(single * 2 + 10, 0);
    expect((await column("", `${spacing}<w:rPr><w:vanish/></w:rPr>`)).height).toBe(0);
  });

  it("is a multiple of the section's grid, unless the paragraph ignores the grid", async () => {
    const spacing = '<w:spacing w:line="240" w:lineRule="auto"/>';
    const body =
      paragraph("а", spacing) +
      paragraph(run("а", large), spacing) +
      paragraph("а", `<w:snapToGrid w:val="0"/>${spacing}`);
    // A pitch of 360 twips is 24 pixels. Lines of about 15 and 30 pixels are rounded up to 24 and
    // 48, and the paragraph that ignores the grid keeps its 15.
    const { pages } = await layOut(body + section(10, 9, '<w:docGrid w:type="lines" w:linePitch="360"/>'));
    expect(pages[0]!.columns[0]!.blocks.map(({ height }) => Math.round(height))).toEqual([24, 48, 15]);
  });

  it("is that of text in 10 points if the file sets no font size", async () => {
    const [line] = linesOf(await column("а", "", { styles: "<w:styles/>" }));
    expect(line!.pieces[0]).toMatchObject({ formatting: { fontFamily: "Times New Roman", fontSize: 10 } });
  });
});

describe("the text of a line", () => {
  const math = (text: string) => `<m:r><m:t>${text}</m:t></m:r>`;
  // The field has no result between its code and its end, so the displayed text has to come from
  // the form data.
  const form = (name: string, data: string) =>
    `<w:r><w:fldChar w:fldCharType="begin"><w:ffData>${data}</w:ffData></w:fldChar></w:r>
     <w:r><w:instrText>${name}</w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>`;

  // The box's own state takes precedence over its default of 0. The result of a list counts from
  // 0, so 1 selects the second entry.
  it.each([
    ["a fraction", `<m:oMath><m:f><m:num>${math("a+b")}</m:num><m:den>${math("2")}</m:den></m:f></m:oMath>`, "(a+b)/2"],
    [
      "a root with an exponent",
      `<m:oMathPara><m:oMath><m:rad><m:deg/><m:e><m:sSup><m:e>${math("x")}</m:e><m:sup>${math("2")}</m:sup></m:sSup>${math("+1")}</m:e></m:rad></m:oMath></m:oMathPara>`,
      "√(x2+1)",
    ],
    [
      "a matrix",
      `<m:oMath><m:d><m:e><m:m><m:mr><m:e>${math("1")}</m:e><m:e>${math("2")}</m:e></m:mr><m:mr><m:e>${math("3")}</m:e></m:mr></m:m></m:e></m:d></m:oMath>`,
      "(1, 2; 3)",
    ],
    ["a selected check box", form("FORMCHECKBOX", '<w:checkBox><w:default w:val="0"/><w:checked/></w:checkBox>'), "☒"],
    [
      "the selected list entry",
      form(
        "FORMDROPDOWN",
        '<w:ddList><w:result w:val="1"/><w:listEntry w:val="да"/><w:listEntry w:val="нет"/></w:ddList>',
      ),
      "нет",
    ],
  ])("includes %s", async (_, content, expected) => {
    expect(textOfFlow(await column(content))).toBe(expected);
  });

  it("includes equations between paragraphs", async () => {
    const equation = (text: string) => `<m:oMath>${math(text)}</m:oMath>`;
    const body = `${equation("x")}${paragraph("а")}<m:oMathPara>${equation("yz")}</m:oMathPara>`;
    const column = (await layOut(body + section(10, 9))).pages[0]!.columns[0]!;
    // "yz" takes 2 of 10 characters and is centred, so it starts at 4. The final "|" shows a
    // fourth, empty line, which is included in the height of 60.
    expect([textOfFlow(column), Math.round(linesOf(column)[2]!.x / 8), column.height]).toEqual(["x|а|yz|", 4, 60]);
  });
});

describe("a custom line layout", () => {
  /** Returns the lines of a paragraph with larger text in its second line. */
  async function spaced(lineLayout: object) {
    // The explicit breaks put each run on its own line, so that the larger text affects the second
    // line alone.
    const content = run("a\n") + run("b\n", '<w:sz w:val="40"/>') + run("c");
    const { document, layout } = await layOut(paragraph(content) + section(10, 50));
    // Sets the line layout directly in the model, after the first layout, so the lines are only
    // correct once the update has run.
    (document.sections[0]!.firstChild as ParagraphNode).styles.ownStyles.update({ pPr: { spacing: { lineLayout } } });
    runToEnd(layout.update());
    return linesOf(layout.pages[0]!.columns[0]);
  }
  const leading = (multiplier: number) => spaced({ type: "proportional-leading", multiplier });

  it("distributes the leading above and below the text", async () => {
    const [plain, double] = [await leading(1), await leading(2)];
    expect(plain.map(({ height }) => Math.round(height))).toEqual([15, 30, 15]);
    // Doubling adds one line height, half of it above the text: a line of 15 pixels becomes 30,
    // and its baseline moves down by 7.5.
    expect(double.map(({ height, baseline }) => [height, baseline])).toEqual(
      plain.map(({ height, baseline }) => [expect.closeTo(2 * height), expect.closeTo(baseline + height / 2)]),
    );
  });

  // One step is larger than all three lines, the other smaller, so lines are both spread out and
  // pushed together.
  it.each([40, 12])(
    "keeps a distance of %i between baselines, with the first line centred in its step",
    async (baselineStep) => {
      const [plain] = await leading(1);
      const lines = await spaced({ type: "fixed-baseline", baselineStep });
      // A baseline is measured from the top of its own line, so the heights of the lines before it
      // are added to compare them.
      const baselines = lines.map(
        ({ baseline }, index) => baseline + sum(lines.slice(0, index).map(({ height }) => height)),
      );
      // With a step of 40 and a line of 15, the baseline moves down by 12.5. With a step of 12, it
      // moves up by 1.5.
      const first = plain!.baseline + (baselineStep - plain!.height) / 2;
      expect(baselines).toEqual([0, 1, 2].map((index) => expect.closeTo(first + index * baselineStep)));
    },
  );
});
