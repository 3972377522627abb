import { runToEnd, sum } from "@zorvy/utils";
import type { ParagraphNode } from "@zorvy/zizove";
import { describe, expect, it } from "vitest";
import { floatingPicture } from "../../testing/floatXml.ts";
import {
  compatibility,
  layOut,
  linesOf,
  newRules,
  paragraph,
  run,
  section,
  textOfFlow,
  twips,
} from "../../testing/layOut.ts";
import { layoutExtras } from "../LayoutExtras.ts";

/** The column of a paragraph on a page that has room for 10 characters in a line. */
async function column(content: string, properties = "", parts = {}) {
  const { pages } = await layOut(paragraph(content, properties) + section(10, 50), parts);
  return pages[0]!.columns[0]!;
}

/** Where each text of each line begins, in characters. */
async function places(content: string, properties = "", parts = {}) {
  return linesOf(await column(content, properties, parts)).map(({ x, pieces }) =>
    pieces.flatMap((piece) =>
      piece.kind === "text" && piece.text.trim() ? Math.round((x + piece.x) / 4) / 2 + 0 : [],
    ),
  );
}

describe("the ends of lines", () => {
  it.each([
    ["lie at spaces, which hang over the edge", "один и два     три", "один и два|три"],
    ["lie behind hyphens, also between numbers", "годы 1941-1945 кто-нибудь", "годы 1941-|1945 кто-|нибудь"],
    [
      "lie neither at slashes nor at fixed spaces",
      "номера п/пп 5\u00A0000\u00A0руб",
      "номера|п/пп|5\u00A0000\u00A0руб",
    ],
    ["keep a closing mark with its dash", "да и «нет-», ок", "да и|«нет-», ок"],
    ["cut a word that is longer than a line", "да абвгдеёжзийклм", "да|абвгдеёжзи|йклм"],
    ["cut no character in two", "ааааааааае\u0308бб", "ааааааааае\u0308|бб"],
    ["show a soft hyphen only at the end", "по\u00ADка пере\u00ADнос", "пока пере-|нос"],
    ["go back where the hyphen has no room", "пока пере1\u00ADнос", "пока|пере1нос"],
    ["drop the hyphen where there is no way back", "абвгдеёжзи\u00ADклм", "абвгдеёжзи|клм"],
    ["follow breaks, the last one too", "а\n\nб\n", "а||б|"],
    ["take no notice of formatting in a word", run("ааа ббб") + run("вввв", "<w:b/>"), "ааа|бббвввв"],
    ["follow narrowed letters", run("ааааа ббббб ввввв ггггг", '<w:w w:val="50%"/>'), "ааааа ббббб ввввв|ггггг"],
    ["leave hidden text out", run("ааа ") + run("скрыто ", "<w:vanish/>") + run("ббб"), "ааа ббб"],
  ])("%s", async (_, content, expected) => {
    expect(textOfFlow(await column(content))).toBe(expected);
  });

  it("follow the rules for ideographs as soon as these are loaded", async () => {
    const text = "中。".repeat(20);
    const { layout } = await layOut(paragraph(text) + paragraph(`1${text}`) + section(10, 50));
    const endsBeforeMark = () => textOfFlow(layout.pages[0]!.columns[0]).includes("|。");
    expect(endsBeforeMark()).toBe(true);
    await layoutExtras.whenLoaded();
    runToEnd(layout.update());
    expect(endsBeforeMark()).toBe(false);
  });
});

describe("the places of text in its line", () => {
  const tab = (kind: string, characters: number) =>
    `<w:tabs><w:tab w:val="${kind}" w:pos="${twips(characters * 8)}"/></w:tabs>`;
  const ptab = (alignment: string) =>
    `<w:r><w:ptab w:relativeTo="margin" w:alignment="${alignment}" w:leader="none"/></w:r>`;

  it.each([
    ["indents", "ааааа бббб", '<w:ind w:left="120" w:firstLine="240"/>', [[3], [1]]],
    ["the middle, without the spaces at the end", "аааа   ", '<w:jc w:val="center"/>', [[3]]],
    ["the right indent", "аааа", '<w:jc w:val="right"/><w:ind w:right="120"/>', [[5]]],
    ["default stops", "а\tб", "", [[0, 6]]],
    ["a hanging indent as a stop", "а\tб", '<w:ind w:left="360" w:hanging="360"/>', [[0, 3]]],
    ["a right stop", "а\tбб в ", tab("right", 9), [[0, 5]]],
    ["a stop for the middle", "\tбббб", tab("center", 5), [[3]]],
    ["a decimal comma", "\t12,50 р.", tab("decimal", 4), [[2]]],
    ["a right stop beyond the indent", "а\tбб", `${tab("right", 10)}<w:ind w:right="480"/>`, [[0, 8]]],
    ["a tab without room", "ааааааа\tб", "", [[0], [6]]],
    ["tabs that name their place", run("а") + ptab("center") + run("бб") + ptab("right") + run("в"), "", [[0, 4, 9]]],
  ])("follow %s", async (_, content, properties, expected) => {
    expect(await places(content, properties)).toEqual(expected);
  });

  it.each([
    ["left", "аа", [[0, 2]]],
    ["center", "аа", [[3, 5]]],
    ["right", "аа", [[6, 8]]],
    ["both", "а бббббб ввв", [[0, 2], [0]]],
    ["center", floatingPicture({ width: 32 }) + run("аа"), [[5, 7]]],
  ])("keep a label in front of text aligned %s", async (alignment, content, expected) => {
    const numbering = `<w:numbering><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:suff w:val="space"/>
      <w:lvlText w:val="№"/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
    const properties = `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr><w:jc w:val="${alignment}"/>`;
    expect(await places(content, properties, { numbering })).toEqual(expected);
  });

  it("reach into the margin only in older files", async () => {
    expect(await places("\tб", tab("right", 12))).toEqual([[11]]);
    expect(await places("\tб", tab("right", 12), newRules)).toEqual([[9]]);
  });

  it.each([
    ["all lines but the last", "а б вв гггггг д", {}, [10, 8]],
    ["no line of one word", "ааааааа ббббб", {}, [7, 5]],
    ["a line before a break", "а б\nв г", {}, [10, 3]],
    ["no such line where the file says so", "а б\nв г", compatibility("<w:doNotExpandShiftReturn/>"), [3, 3]],
  ])("justify %s", async (_, content, parts, widths) => {
    const lines = linesOf(await column(content, '<w:jc w:val="both"/>', parts));
    expect(lines.map(({ width }) => Math.round(width / 8))).toEqual(widths);
    for (const { width, pieces } of lines) {
      const last = pieces.findLast((piece) => piece.kind === "text" && piece.text.trim())!;
      expect(last.x + last.width).toBeCloseTo(width);
    }
  });
});

describe("the height of a line", () => {
  const large = '<w:sz w:val="40"/>';
  const single = 15.1;
  const position = (halfPoints: number) => `<w:position w:val="${halfPoints}"/>`;

  it.each([
    ["one and a half lines", run("а"), 360, "auto", single * 1.5],
    ["its largest text", run("а") + run("б", large), 240, "auto", single * 2],
    ["no large space or tab", run("а") + run(" \t", large) + run("б"), 240, "auto", single],
    ["raised and lowered text", run("а", position(6)) + run("б", position(-3)), 240, "auto", single + 6],
    ["an exact height", run("а", large), 150, "exact", 10],
    ["a least height", run("а"), 600, "atLeast", 40],
    ["text above the least height", run("а", large), 150, "atLeast", single * 2],
  ])("follows %s", async (_, content, line, rule, height) => {
    const { blocks } = await column(content, `<w:spacing w:line="${line}" w:lineRule="${rule}"/>`);
    expect(blocks[0]!.height).toBeCloseTo(height, 0);
  });

  it("follows the mark of an empty paragraph, and is none where that is hidden", async () => {
    const spacing = '<w:spacing w:line="240" w:lineRule="auto" w:after="150"/>';
    expect((await column("", `${spacing}<w:rPr>${large}</w:rPr>`)).height).toBeCloseTo(single * 2 + 10, 0);
    expect((await column("", `${spacing}<w:rPr><w:vanish/></w:rPr>`)).height).toBe(0);
  });

  it("takes whole steps of the section's grid, unless the paragraph is off it", async () => {
    const spacing = '<w:spacing w:line="240" w:lineRule="auto"/>';
    const body =
      paragraph("а", spacing) +
      paragraph(run("а", large), spacing) +
      paragraph("а", `<w:snapToGrid w:val="0"/>${spacing}`);
    const { pages } = await layOut(body + section(10, 9, '<w:docGrid w:type="lines" w:linePitch="360"/>'));
    expect(pages[0]!.columns[0]!.blocks.map(({ height }) => Math.round(height))).toEqual([24, 48, 15]);
  });

  it("is that of 10 points where a file names no size", async () => {
    const [line] = linesOf(await column("а", "", { styles: "<w:styles/>" }));
    expect(line!.pieces[0]).toMatchObject({ look: { fontFamily: "Times New Roman", fontSize: 10 } });
  });
});

describe("what is no plain text", () => {
  const math = (text: string) => `<m:r><m:t>${text}</m:t></m:r>`;
  const form = (name: string, data: string) =>
    `<w:r><w:fldChar w:fldCharType="begin"><w:ffData>${data}</w:ffData></w:fldChar></w:r>
     <w:r><w:instrText>${name}</w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>`;

  it.each([
    ["a fraction", `<m:oMath><m:f><m:num>${math("a+b")}</m:num><m:den>${math("2")}</m:den></m:f></m:oMath>`, "(a+b)/2"],
    [
      "a root with a power",
      `<m:oMathPara><m:oMath><m:rad><m:deg/><m:e><m:sSup><m:e>${math("x")}</m:e><m:sup>${math("2")}</m:sup></m:sSup>${math("+1")}</m:e></m:rad></m:oMath></m:oMathPara>`,
      "√(x2+1)",
    ],
    [
      "a matrix",
      `<m:oMath><m:d><m:e><m:m><m:mr><m:e>${math("1")}</m:e><m:e>${math("2")}</m:e></m:mr><m:mr><m:e>${math("3")}</m:e></m:mr></m:m></m:e></m:d></m:oMath>`,
      "(1, 2; 3)",
    ],
    ["a ticked box", form("FORMCHECKBOX", '<w:checkBox><w:default w:val="0"/><w:checked/></w:checkBox>'), "☒"],
    [
      "a choice",
      form(
        "FORMDROPDOWN",
        '<w:ddList><w:result w:val="1"/><w:listEntry w:val="да"/><w:listEntry w:val="нет"/></w:ddList>',
      ),
      "нет",
    ],
  ])("shows %s", async (_, content, expected) => {
    expect(textOfFlow(await column(content))).toBe(expected);
  });

  it("shows equations that stand between paragraphs", async () => {
    const equation = (text: string) => `<m:oMath>${math(text)}</m:oMath>`;
    const body = `${equation("x")}${paragraph("а")}<m:oMathPara>${equation("yz")}</m:oMathPara>`;
    const column = (await layOut(body + section(10, 9))).pages[0]!.columns[0]!;
    expect([textOfFlow(column), Math.round(linesOf(column)[2]!.x / 8), column.height]).toEqual(["x|а|yz|", 4, 60]);
  });
});

describe("a line layout in place of the line rule", () => {
  /** The lines of a paragraph whose second line has larger letters. */
  async function spaced(lineLayout: object) {
    const content = run("a\n") + run("b\n", '<w:sz w:val="40"/>') + run("c");
    const { document, layout } = await layOut(paragraph(content) + section(10, 50));
    (document.sections[0]!.firstChild as ParagraphNode).styles.ownStyles.update({ pPr: { spacing: { lineLayout } } });
    runToEnd(layout.update());
    return linesOf(layout.pages[0]!.columns[0]);
  }
  const leading = (multiplier: number) => spaced({ type: "proportional-leading", multiplier });

  it("shares the leading out above and below the text", async () => {
    const [plain, double] = [await leading(1), await leading(2)];
    expect(plain.map(({ height }) => Math.round(height))).toEqual([15, 30, 15]);
    expect(double.map(({ height, baseline }) => [height, baseline])).toEqual(
      plain.map(({ height, baseline }) => [expect.closeTo(2 * height), expect.closeTo(baseline + height / 2)]),
    );
  });

  it.each([40, 12])("keeps baselines %i apart, with the first line in the middle of its step", async (baselineStep) => {
    const [plain] = await leading(1);
    const lines = await spaced({ type: "fixed-baseline", baselineStep });
    const baselines = lines.map(
      ({ baseline }, index) => baseline + sum(lines.slice(0, index).map(({ height }) => height)),
    );
    const first = plain!.baseline + (baselineStep - plain!.height) / 2;
    expect(baselines).toEqual([0, 1, 2].map((index) => expect.closeTo(first + index * baselineStep)));
  });
});
