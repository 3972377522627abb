// @vitest-environment happy-dom
import { toastStore } from "@zorvy/design-system/core";
import { ParagraphGlyphIdentity, type ParagraphNode } from "@zorvy/zizove";
import { describe, expect, it } from "vitest";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { selectedRect } from "../../positions/TableRect.ts";
import { caretNodesIn } from "../../testApi/StoryText.ts";
import { openEditor, type TestEditor } from "../../testing/index.ts";
import { mixedDocumentBody, mixedDocumentParts } from "../../testing/mixedDocument.ts";
import { openTable, sketchOf } from "../../testing/sketchedTables.ts";
import { equation, field, p, run } from "../../testing/xml.ts";
import { copyContentOf } from "../copy/copyContentOf.ts";
import { toHtml } from "../copy/toHtml.ts";
import { toPlainText } from "../copy/toPlainText.ts";
import { pasteFragment } from "../paste/pasteFragment.ts";
import { htmlToFragment } from "./htmlToFragment.ts";

/**
 * The document starts as one empty paragraph, so the text, labels and XML that the tests check
 * come from the pasted HTML alone.
 */
async function paste(html: string): Promise<TestEditor> {
  const editor = await openEditor(p());
  editor.run(() => pasteFragment(htmlToFragment(html)));
  return editor;
}

/** Returns the labels of all paragraphs, with a star after bold ones. */
const labelsIn = ({ document }: TestEditor) =>
  caretNodesIn(document)
    .filter(ParagraphGlyphIdentity.is)
    .map(({ parent }) => (parent as ParagraphNode).numberingNode)
    .map((label) => (label?.value ? label.value + (label.getCharStyle("b") ? "*" : "") : ""));

/**
 * Selects the whole text and leaves it selected. `copyContentOf` gets its ranges from the imported
 * `editorSelection`, not from the `editor` argument, so the selection has to be made immediately
 * before they are read.
 */
const allOf = (editor: TestEditor) => {
  editor.selectAt(0, editor.plainText.length);
  return copyContentOf(editorSelection.ranges);
};

describe("pasting HTML", () => {
  it.each([
    ["adds rows that were copied in another window", "data-lm-rows", "a b / x |y"],
    ["puts other tables into the text of a cell", "data-other", "x |a¶b¶y"],
  ])("%s", async (_, mark, expected) => {
    // The selection covers a and b, a complete row with both columns, so the HTML carries the
    // attribute for whole rows. The HTML is created before the second editor opens, because the
    // selection comes from the shared `editorSelection`.
    await openTable("a b / c d", "ab");
    const html = toHtml(copyContentOf(editorSelection.ranges))({});
    const editor = await openTable("x y", "y");
    // The first case replaces the attribute's name with itself. The second renames it, so
    // `convert` finds no `data-lm-rows` and leaves `wholeRows` undefined, although the table in
    // the HTML is the same. That alone decides between a new row above x and y and text inside the
    // cell y.
    editor.run(() => pasteFragment(htmlToFragment(html.replace("data-lm-rows", mark))));
    expect(sketchOf(editor)).toBe(expected);
  });

  // In the spreadsheet case, "31 мая 2026 г." gets a non-breaking space only before its unit: the
  // space after 31 is followed by further digits, and the space before 2026 has digits in front of
  // it. The last cell keeps its normal space because it has no `sdval`. In the last case, the
  // control character is dropped along with the hidden elements.
  it.each([
    ["collapses white space", "<p>\n a  <b> b </b>\n c </p>\n<p>d</p>", "a b c¶d¶"],
    ["treats a single line break as an empty paragraph", "<p>a<br>b<br></p><p><br></p><p></p><div>c</div>", "a↵b¶¶c¶"],
    ["keeps the lines of preformatted text", "<pre>a  b\n\n\tc</pre>", "a  b¶¶\tc¶"],
    [
      "keeps consecutive non-breaking spaces",
      '<p>a<span style="mso-spacerun:yes">&nbsp;&nbsp; </span>b&nbsp;</p>',
      "a   b\u00a0¶",
    ],
    [
      "keeps numbers from spreadsheets on one line with their units",
      '<table><tr><td sdval="1">$ 1 </td><td sdval="2">2,00 ₽</td><td sdval="3">31 мая 2026 г.</td><td>4 ₽</td></tr></table>',
      "$\u00a01¶2,00\u00a0₽¶31 мая 2026\u00a0г.¶4 ₽¶¶",
    ],
    ["ignores hidden elements", '<style>p{}</style>a<i hidden>b</i><i style="display:none">c</i>&#1;', "a¶"],
  ])("%s", async (_, html, text) => {
    expect((await paste(html)).plainText).toBe(text);
  });

  // A string only has to occur in the saved XML, while the patterns also check order and absence.
  // Lengths are saved in twentieths of a point and font sizes in half points: 20px are 15pt, so
  // 2em are 30pt and `w:sz` is 60. A line height of 150% is 1.5 × 240 = 360, and the margins `6`
  // and `9` without a unit count as points, giving 120 and 180. The pattern for the page break
  // requires exactly one, although the `div` contains two paragraphs.
  it.each([
    ['<b>a<span style="font-weight:400">b</span></b>', run("a", "<w:b/>") + run("b", '<w:b w:val="0"/>')],
    ['<i style="text-underline:wave red">a</i>', '<w:u w:val="wave" w:color="FF0000"/>'],
    [
      '<p style="font-size:20px"><span style="font-size:2em;color:green">a</span></p>',
      '<w:color w:val="008000"/><w:sz w:val="60"/>',
    ],
    [
      '<p style="margin:6pt 0 0 1in;text-indent:-18pt;line-height:150%">a</p><p>b</p>',
      /w:before="120".*w:line="360".*="1440".*w:hanging="360"/,
    ],
    [
      '<div style="line-height:150%"><p style="line-height:12pt;margin:6 0 9">a</p></div><p>b</p>',
      /^(?!.*w:line=).*w:before="120" w:beforeAutospacing="0" w:after="180"/,
    ],
    [
      '<p>a</p><div style="page-break-before:always"><p>b</p><p>c</p></div>',
      /a<(?!.*pageBreakBefore.*pageBreakBefore).*pageBreakBefore.*b</,
    ],
    ['<p>a<span style="break-before:page">b</span></p>', /a<.*<w:br w:type="page"\/>.*b</],
    ["<h2>a</h2>", '<w:pStyle w:val="Heading2"/>'],
    [
      '<table><tr><td>a</td><td sdval="1">1</td><td sdval="2" align="center">2</td></tr></table>',
      /a<.*"(end|right)".*1<.*"center".*2</,
    ],
    [
      '<font color="blue"><span data-zrv-format-color="#ff0000">-1</span></font>',
      run("-1", '<w:color w:val="FF0000"/>'),
    ],
    ['<a href="https://example.org/a b">a</a>', "https://example.org/a%20b"],
    [
      '<style>p{background:url(http://x/y)} .a,.b{color:#123456} @media print{i{} .b{color:red}}</style><i class="b">a</i>',
      "123456",
    ],
  ])("reads the formatting of %s", async (html, xml) => {
    expect((await paste(html)).savedBody).toMatch(xml);
  });

  it.each([
    [
      '<ol start="3"><li>a<ul><li><p>b</p><p>c</p></li></ul></li><li>d<ol type="I"><li>e</li></ol></li></ol>',
      ["3.", "◦", "", "4.", "I."],
    ],
    ['<ol><li>a</li><ol><li style="list-style-type:upper-alpha">b</li></ol><li>c</li></ol>', ["1.", "A.", "2."]],
    [
      `<style>@list l0:level1{mso-level-text:"§%1"}</style>
        <ol start="3"><li style="mso-list:l0 level1 lfo1">a</li></ol>b<ol start="4"><li style="mso-list:l0 level1 lfo1">c</li></ol>`,
      ["§3", "", "§4"],
    ],
  ])("converts list elements: %s", async (html, labels) => {
    expect(labelsIn(await paste(html))).toEqual(labels);
  });

  it("converts the list paragraphs of word processors to lists", async () => {
    const item = (level: number, text: string) =>
      `<p style="mso-list:l0 level${level} lfo1"><span style="mso-list:Ignore">x</span>${text}</p>`;
    // `String.raw` keeps the backslashes, which are CSS escapes here: `\)` is a parenthesis and
    // `\2013` an en dash. There is no rule for level 3, so it gets the defaults of `HtmlLists`:
    // decimal, the text "%3." and the start number 1.
    const rules = String.raw`@list l0:level1 {mso-level-number-format:alpha-lower; mso-level-text:"%1\)"; mso-level-start-at:2}
      @list l0:level2 {mso-level-number-format:bullet; mso-level-text:\2013}`;
    const editor = await paste(`<style><!-- ${rules} --></style>${item(1, "a")}${item(2, "b")}${item(3, "c")}`);
    // The x of each item is missing from the text because its span has the value `Ignore`. Level 1
    // starts at 2, which is b in lower-case letters.
    expect([editor.plainText, labelsIn(editor)]).toEqual(["a¶b¶c¶", ["b)", "–", "1."]]);
  });

  it("creates a complete grid for merged cells, and computes column widths that keep the space for text", async () => {
    const padded = 'style="padding:0 5.4pt"';
    // The empty second row has to stay, since the cell a extends into it. The third row defines
    // only its first cell, so the remaining two are created by `buildTable`.
    const rows = `<tr><td colspan="2" rowspan="2" width="150" ${padded}>a</td><td width="40">b</td></tr><tr></tr><tr><td width="100" ${padded}>c</td></tr>`;
    const editor = await paste(`<table>${rows}</table>`);
    expect(toPlainText(allOf(editor))).toBe("a\t\tb\n\t\t\nc\t\t\n");
    // The widths are pixels and are saved as twentieths of a point, 15 for each pixel. Column 1 is
    // 100 × 15 = 1500. Column 2 is what remains of the merged cell, (150 − 100) × 15 = 750. Column
    // 3 is 40 × 15 = 600 plus 216 for both cell margins, because b has no padding. The padding of
    // a and c already equals these margins, so their columns don't grow.
    expect(editor.savedBody).toMatch(/"1500".*"750".*"816".*gridSpan w:val="2".*vMerge/);
  });

  it("gives cells no indents and spacing of the document's text, and keeps the formatting of cells from other spreadsheet applications", async () => {
    // The default paragraph style has an indent, line spacing and space after that the cells would
    // inherit. They have to state 0, 0 and 240 themselves, so checking that the attributes are
    // merely absent would not be enough.
    const formatting =
      '<w:ind w:firstLine="700"/><w:spacing w:line="360" w:lineRule="auto" w:after="200"/><w:jc w:val="both"/>';
    const styles = `<w:styles><w:style w:type="paragraph" w:default="1" w:styleId="a"><w:name w:val="Normal"/><w:pPr>${formatting}</w:pPr></w:style></w:styles>`;
    const editor = await openEditor(p(), { styles });
    // The widths come from `colgroup` elements without children, the second of which counts for
    // two columns. With this generator, x-small is expected to be 10pt, saved as 20 half points.
    const html = `<meta name="generator" content="LibreOffice"><style>td { font-size:x-small }</style>
      <table><colgroup width="197"></colgroup><colgroup span="2" width="89"></colgroup>
      <tr><td>a</td><td sdval="1">1</td><td></td></tr></table>`;
    editor.run(() => pasteFragment(htmlToFragment(html)));
    const table = editor.selectAt(0, 1).run(() => selectedRect()!.table);
    const [wide, ...others] = table.grid!.map((width) => Math.round(width));
    // Compares differences, because each column also grows by the missing cell margins. These
    // cancel out: 197 − 89 = 108, and the last two columns are equal.
    expect([wide! - others[0]!, others[0]! - others[1]!]).toEqual([108, 0]);
    for (const [, cell] of editor.savedBody.matchAll(/<w:tc>(.*?)<\/w:tc>/g)) {
      expect(cell).toMatch(/<w:ind [^>]*w:firstLine="0"/);
      expect(cell).toMatch(/<w:spacing [^>]*w:after="0"[^>]*w:line="240"/);
    }
    expect(editor.savedBody).toContain('<w:sz w:val="20"/>');
  });

  it("reduces the cell margins instead of the space for text if a table is too wide", async () => {
    // Seven columns of 80 pixels need 560 for their text alone, and the normal margins of 7.2 on
    // both sides of each cell would add about 100 more.
    const editor = await paste(`<table><tr>${"<td width=80>a</td>".repeat(7)}</tr></table>`);
    const { tcMar, table } = editor.selectAt(0, 1).run(() => selectedRect()!.table.meta.matrix[0]![0]!.positionNode);
    // The margin must be below its normal 7.2 pixels, and the width left between the margins must
    // still be 80, to within half a pixel.
    expect(tcMar.start).toBeLessThan(7);
    for (const width of table!.grid!) expect(width - tcMar.start - tcMar.end).toBeCloseTo(80, 0);
  });

  // The bar marks the caret, both in the target and in the result. At the start or end of a
  // clause, the list items remain paragraphs of their own. In the middle, a joins the text before
  // the caret and b the text after it.
  it.each([
    ["a list before a clause", "<ul><li>a<li>b</ul>", "|xy", "a¶b¶|xy¶z¶"],
    ["a list after a clause", "<ul><li>a<li>b</ul>", "xy|", "xy¶a¶b|¶z¶"],
    ["a list into a clause", "<ul><li>a<li>b</ul>", "x|y", "xa¶b|y¶z¶"],
    ["a list into a paragraph whose text is marked as deleted", "<ul><li>a<li>b</ul>", "xy¶|z", "xy¶a¶b|z¶"],
    ["a word of a heading before a clause", "<h2>a</h2>", "|xy", "a|xy¶z¶"],
  ])("inserts %s", async (_, html, target, expected) => {
    // The second paragraph contains nothing but a tracked deletion. Its z still appears in `text`,
    // but the last list item joins this paragraph even though the caret is at its start, unlike in
    // the case before "xy".
    const deleted = '<w:del w:id="1" w:author="B"><w:r><w:delText>z</w:delText></w:r></w:del>';
    const editor = (await openEditor(p("xy") + p(deleted))).select(target);
    editor.run(() => pasteFragment(htmlToFragment(html)));
    expect(editor.text).toBe(expected);
  });

  describe("restores clauses from its own HTML", () => {
    // Each level differs in a way that the labels reveal: the first starts at 3 and is bold, the
    // second includes the number of the first, and the third contains `</style>`, which must not
    // end a style element in the copied HTML.
    const levels = [
      ["decimal", "%1.", 3, '<w:ind w:left="500" w:hanging="500"/>'],
      ["decimal", "%1.%2.", 1, '<w:ind w:left="700" w:hanging="600"/>'],
      ["lowerLetter", "(%3) &lt;/style>", 1, ""],
    ].map(
      ([format, text, start, indent], level) => `<w:lvl w:ilvl="${level}"><w:start w:val="${start}"/>
        <w:numFmt w:val="${format}"/><w:lvlText w:val="${text}"/><w:pPr>${indent}</w:pPr>
        <w:rPr>${level ? "" : "<w:b/>"}</w:rPr></w:lvl>`,
    );
    const numbering = `<w:numbering><w:abstractNum w:abstractNumId="0">${levels.join("")}</w:abstractNum>
      <w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
    const clause = (text: string, level: number) =>
      p(text, `<w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="1"/></w:numPr>`);
    // The labels in the source are 3., 3.1., (a), none, 3.2., 4. and 4.1. The paragraph d has no
    // number and must not interrupt the count.
    const body = `${clause("a", 0) + clause("b", 1) + clause("c", 2) + p("d") + clause("e", 1) + clause("f", 0) + clause("g", 1)}${p()}`;

    // Brackets mark what is copied, and a paragraph keeps its number only if its mark is among it.
    // So e alone is still 3.2. and doesn't restart at 3.1., while g loses its label if the
    // selection ends before its mark.
    it.each([
      [
        "if all are copied",
        "[a¶b¶c¶d¶e¶f¶g¶]",
        "|x",
        "a¶b¶c¶d¶e¶f¶g¶|x¶",
        ["3.*", "3.1.", "(a) </style>", "", "3.2.", "4.*", "4.1.", ""],
      ],
      ["if one of a lower level is copied", "[e¶]", "|x", "e¶|x¶", ["3.2.", ""]],
      ["if some of one level are copied", "[f¶g¶]", "x|", "xf¶g¶|¶", ["4.*", "4.1.", ""]],
      ["if only their text is copied", "[b]", "|x", "b|x¶", [""]],
      ["if the last paragraph mark isn't copied", "[f¶g]", "|x", "f¶g|x¶", ["4.*", ""]],
    ])("%s", async (_, source, target, text, labels) => {
      (await openEditor(body, { numbering })).select(source);
      const html = toHtml(copyContentOf(editorSelection.ranges))({});
      const editor = (await openEditor(p("x"))).select(target);
      editor.run(() => pasteFragment(htmlToFragment(html)));
      expect([editor.text, labelsIn(editor)]).toEqual([text, labels]);
    });
  });

  it("keeps the paragraph style of its own HTML if the document has it, and the borders of paragraphs in any case", async () => {
    const line = '<w:left w:val="single" w:color="4F81BD" w:sz="8" w:space="4"/>';
    const lined = `<w:pPr><w:pBdr>${line}</w:pBdr><w:ind w:left="300"/></w:pPr>`;
    const style = (name: string, id: string, more = "", type = "paragraph") =>
      `<w:style w:type="${type}" w:styleId="${id}"><w:name w:val="${name}"/>${more}</w:style>`;
    const body = ["a", "b", "c"].map((id) => p(id, `<w:pStyle w:val="${id}"/>`)).join("");
    // All three styles define the same border and indent, so the result shows whether this
    // formatting survives without the style.
    const own = style("Title", "a", lined) + style("Mine", "b", lined) + style("Strong", "c", lined);
    (await openEditor(body + p(), { styles: `<w:styles>${own}</w:styles>` })).select("[a¶b¶c¶]");
    const html = toHtml(copyContentOf(editorSelection.ranges))({});
    // The target has a style with the id "b", but its name matches Title and not Mine. Its Strong
    // has the right name and id but is a character style. Only the first paragraph may therefore
    // keep a style, found by its name regardless of case.
    const styles = `<w:styles>${style("title", "b") + style("Strong", "c", "", "character")}</w:styles>`;
    const editor = await openEditor(p(), { styles });
    editor.run(() => pasteFragment(htmlToFragment(html)));
    const pasted = editor.savedBody.match(/<w:pPr>.*?<w:ind [^>]*>/g)!;
    expect(pasted.map((pPr) => pPr.match(/<w:(pStyle|left|ind) .*?>/g))).toEqual([
      ['<w:pStyle w:val="b"/>', line, '<w:ind w:left="300"/>'],
      [line, '<w:ind w:left="300"/>'],
      [line, '<w:ind w:left="300"/>'],
    ]);
  });

  it("keeps notes and tab stops from its own HTML, and reports missing content", async () => {
    const stops =
      '<w:tabs><w:tab w:val="center" w:pos="3000"/><w:tab w:val="right" w:leader="dot" w:pos="9000"/></w:tabs>';
    const mark = "<w:r><w:endnoteRef/></w:r>";
    const address = field("HYPERLINK &quot;https://example.org/&quot;", "page");
    const endnotes = `<w:endnotes><w:endnote w:id="4">${p(mark + run("see ") + address)}${p("more")}</w:endnote></w:endnotes>`;
    // The reference says that its custom mark follows, which is the asterisk in the next run. The
    // number 4 is the note's id in the source. The target has no notes yet, so the pasted note is
    // expected to get 1.
    const reference = '<w:r><w:endnoteReference w:customMarkFollows="1" w:id="4"/></w:r>';
    for (const [more, isIncomplete] of [
      ["", false],
      [equation, true],
    ] as const) {
      // `toastStore` is shared by both rounds, so a message from an earlier paste has to be closed
      // before checking whether this one causes it.
      toastStore.close("paste-incomplete");
      const source = await openEditor(p(reference + run("*\t1") + address + more, stops) + p(), { endnotes });
      const editor = await paste(toHtml(allOf(source))({}));
      // The equation can't be represented in the HTML, so only the second round may report missing
      // content. The tab stops must be saved unchanged in both.
      expect([editor.savedBody.includes(stops), toastStore.has("paste-incomplete")]).toEqual([true, isIncomplete]);
      expect(editor.savedBody).toMatch(/<w:endnoteReference w:customMarkFollows="1" w:id="1"\/>.*\*/);
      const saved = editor.savedPart("endnotes.xml")!;
      expect(saved).toMatch(/<w:endnoteRef\/>.*see .*HYPERLINK "https:\/\/example.org\/".*page.*<\/w:p>.*more/);
    }
  });

  it("restores a whole document from its own HTML", async () => {
    const source = await openEditor(mixedDocumentBody, mixedDocumentParts);
    const [content, labels] = [allOf(source), labelsIn(source).filter(Boolean)];
    const [text, html] = [toPlainText(content), toHtml(content)({})];
    const told = Array.from(html.matchAll(/ data-zrv-label="(.*?)"/g), ([, label]) => label);
    // Only labels with a letter, digit or underscore are expected in the attribute, so bullets are
    // filtered out here. The comparison of the pasted labels below includes them.
    expect(told).toEqual(labels.filter((label) => /\w/.test(label!)));
    const editor = await paste(html);
    // Tabs are removed from both sides, so this compares the text and its paragraphs but not the
    // tabs.
    expect(toPlainText(allOf(editor)).replaceAll("\t", "")).toBe(text.replaceAll("\t", ""));
    expect(labelsIn(editor).filter(Boolean)).toEqual(labels);
    expect(editor.savedBody).toMatch(/<w:pgSz w:w="9000" w:h="6000"/);
  });
});
