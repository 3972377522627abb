/*
 * Checks that text and its formatting survive opening and saving, and pins down the cases in which
 * a save deliberately differs from the file. The tests pass body markup through openAndSave, some
 * with a change to the model in between, and compare the resulting XML as a string. The order of
 * attributes and elements, the ids and the self-closing tags therefore all matter.
 */
import { describe, expect, it, test } from "vitest";
import { TextNode } from "../model/inline/TextNode.ts";
import type { ParagraphNode } from "../model/paragraphs/ParagraphNode.ts";
import { openAndSave } from "../testing/openAndSave.ts";
import { by, run } from "../testing/textXml.ts";

// Each row has a name for the test title and a body that must come back character for character.
// Revisions are numbered from 0 on saving, so the bodies already use those ids. The order isn't
// always that of the markup: in the formatting revision, the change of the run has id 0 and that
// of its paragraph, which comes first, has id 1. Bookmarks can keep other ids, such as 4.
describe("a save preserves", () => {
  it.each([
    ["exact line spacing", `<w:p><w:pPr><w:spacing w:before="120" w:line="360" w:lineRule="exact"/></w:pPr></w:p>`],
    ["less than single spacing", `<w:p><w:pPr><w:spacing w:line="200" w:lineRule="auto"/></w:pPr></w:p>`],
    [
      "unknown properties",
      `<w:p><w:pPr><w:pageBreakBefore/><w:widowControl w:val="0"/><w:contextualSpacing/></w:pPr></w:p>`,
    ],
    [
      "indentation and tabs",
      `<w:p><w:pPr><w:tabs><w:tab w:val="right" w:leader="dot" w:pos="9000"/></w:tabs><w:ind w:left="480" w:hanging="480"/></w:pPr></w:p>`,
    ],
    [
      "the formatting of a run in its original order",
      `<w:p>${run("a", `<w:rFonts w:ascii="Arial"/><w:b/><w:bCs/><w:caps w:val="0"/><w:color w:val="FF0000"/><w:w w:val="90"/><w:kern w:val="28"/><w:position w:val="-3"/><w:sz w:val="21"/><w:szCs w:val="21"/><w:lang w:val="ru-RU" w:eastAsia="ja-JP"/>`)}</w:p>`,
    ],
    ["a language for East Asian text only", `<w:p>${run("a", `<w:lang w:eastAsia="ja-JP"/>`)}</w:p>`],
    [
      "a highlight over a background",
      `<w:p>${run("a", `<w:highlight w:val="yellow"/><w:shd w:val="clear" w:fill="C0C0C0"/>`)}</w:p>`,
    ],
    ["spaces at the ends of text", `<w:p><w:r><w:t xml:space="preserve"> a  b </w:t></w:r></w:p>`],
    [
      "tabs, breaks, hyphens and symbols",
      `<w:p>${["<w:tab/>", `<w:br w:type="page"/>`, "<w:softHyphen/>", "<w:noBreakHyphen/>", `<w:sym w:font="Wingdings" w:char="F0E0"/>`].map((child) => `<w:r>${child}</w:r>`).join("")}</w:p>`,
    ],
    ["the attributes of a run", `<w:p w:rsidR="001"><w:r w:rsidR="002"><w:t>a</w:t></w:r></w:p>`],
    ["proofing marks", `<w:p><w:proofErr w:type="spellStart"/>${run("a")}<w:proofErr w:type="spellEnd"/></w:p>`],
    ["a footnote reference", `<w:p><w:r><w:footnoteReference w:id="2"/></w:r></w:p>`],
    ["unknown elements", `<w:p><x14:a><x14:b x14:c="1">text</x14:b></x14:a></w:p><w:altChunk r:id="rId1"/><w:p/>`],
    [
      "equations between paragraphs, in a content control and at the end",
      `<m:oMath/><w:p/><w:sdt><w:sdtContent><m:oMath/><w:p/></w:sdtContent></w:sdt><m:oMathPara><m:oMath/></m:oMathPara>`,
    ],
    [
      "embedded documents between paragraphs, in a cell and at the end",
      `<w:altChunk r:id="rId1"/><w:p/><w:tbl><w:tblPr/><w:tblGrid/><w:tr><w:tc><w:tcPr/><w:altChunk r:id="rId1"/><w:p/></w:tc></w:tr></w:tbl><w:altChunk r:id="rId1"><w:altChunkPr><w:matchSrc/></w:altChunkPr></w:altChunk>`,
    ],
    [
      "a bookmark over three words",
      `<w:p><w:bookmarkStart w:id="4" w:name="b"/>${run("one")}</w:p><w:p>${run("two")}<w:bookmarkEnd w:id="4"/>${run("three")}</w:p>`,
    ],
    [
      "a bookmark that ends within unsupported content",
      `<w:p><w:bookmarkStart w:id="4" w:name="b"/></w:p><w:sdt><w:sdtContent><w:p><w:bookmarkEnd w:id="4"/></w:p></w:sdtContent></w:sdt><w:p/>`,
    ],
    [
      "a deletion within inserted text",
      `<w:p><w:ins w:id="0" ${by("A")}>${run("a")}${run("b", "<w:i/>")}<w:del w:id="1" ${by("B")}><w:r><w:delText>c</w:delText></w:r></w:del></w:ins>${run("d")}</w:p>`,
    ],
    [
      "moved text next to a bookmark",
      `<w:p><w:bookmarkStart w:id="2" w:name="b"/><w:bookmarkEnd w:id="2"/><w:moveFromRangeStart w:id="3" w:name="m" ${by("A")}/><w:moveFrom w:id="0" ${by("A")}>${run("a")}</w:moveFrom><w:moveFromRangeEnd w:id="3"/><w:moveToRangeStart w:id="4" w:name="m" ${by("A")}/><w:moveTo w:id="1" ${by("A")}>${run("a")}</w:moveTo><w:moveToRangeEnd w:id="4"/></w:p>`,
    ],
    [
      "a formatting revision",
      `<w:p><w:pPr><w:jc w:val="center"/><w:pPrChange w:id="1" ${by("A")}><w:pPr><w:keepNext/></w:pPr></w:pPrChange></w:pPr>${run("a", `<w:b/><w:kern w:val="2"/><w:rPrChange w:id="0" ${by("A")}><w:rPr><w:i/></w:rPr></w:rPrChange>`)}</w:p>`,
    ],
    [
      "an inserted and a deleted paragraph mark",
      `<w:p><w:pPr><w:rPr><w:ins w:id="0" ${by("A")}/><w:b/></w:rPr></w:pPr></w:p><w:p><w:pPr><w:rPr><w:del w:id="1" ${by("A")}/></w:rPr></w:pPr></w:p><w:p/>`,
    ],
    [
      "three sections, one ended by an empty paragraph",
      `${[16000, 12240].map((width) => `<w:p>${run("a")}</w:p><w:p><w:pPr><w:sectPr><w:pgSz w:w="${width}" w:h="9000"/><w:docGrid w:linePitch="360"/></w:sectPr></w:pPr></w:p>`).join("")}<w:p/><w:sectPr><w:type w:val="continuous"/><w:cols w:space="300" w:num="2"/></w:sectPr>`,
    ],
    [
      "an empty section after a table",
      `<w:tbl><w:tblPr/><w:tblGrid/></w:tbl><w:p><w:pPr><w:sectPr><w:pgSz w:w="9000" w:h="9000"/></w:sectPr></w:pPr></w:p><w:p/>`,
    ],
    [
      "a revision of the page size",
      `<w:p/><w:sectPr><w:pgSz w:w="9000" w:h="8000"/><w:sectPrChange w:id="0" ${by("A")}><w:sectPr><w:pgSz w:w="8000" w:h="9000"/><w:pgNumType w:start="3"/></w:sectPr></w:sectPrChange></w:sectPr>`,
    ],
  ])("%s", async (_, body) => {
    expect((await openAndSave(body)).body).toBe(body);
  });

  it("omits the markers of a move without moved text", async () => {
    // Start and end are adjacent, so the range is empty. The moved text itself is in separate
    // elements that carry no move name.
    const marks = (side: string) => `<w:move${side}RangeStart w:id="7" w:name="m"/><w:move${side}RangeEnd w:id="7"/>`;
    const moved = (side: string, id: number) => `<w:move${side} w:id="${id}" ${by("A")}>${run("a")}</w:move${side}>`;
    const body = `<w:p>${moved("From", 0)}${run("b")}${moved("To", 1)}</w:p>`;
    // In the replacement, $& stands for the matched run. The result is the text moved away, an
    // empty "From" range, the run "b", an empty "To" range and the text moved here, so neither
    // range encloses its text.
    const marked = body.replace(run("b"), `${marks("From")}$&${marks("To")}`);
    expect((await openAndSave(marked)).body).toBe(body);
  });
});

// The case without any text is absent because the block would then be unchanged.
test.each([
  ["a", ""],
  ["", "b"],
  ["a", "b"],
])("text next to an embedded document (%s, %s) is saved in paragraphs around it", async (before, after) => {
  // Empty text gives an empty string instead of an empty paragraph, so the expected body has
  // nothing on that side of the embedded document.
  const paragraph = (text: string) => text && `<w:p>${run(text)}</w:p>`;
  const chunk = `<w:altChunk r:id="rId1"/>`;
  const { body } = await openAndSave(`${chunk}<w:p/>`, {
    change(document) {
      // The first block is the embedded document, not the empty paragraph after it. Text is added
      // inside this block, yet has to end up outside the element when saved, since the element
      // can't hold paragraphs.
      const block = document.sections[0]!.firstChild!;
      if (before) block.prepend(TextNode.new({ value: before }));
      if (after) block.append(TextNode.new({ value: after }));
    },
  });
  // Removes the id attributes that the saved elements can carry, as their values don't matter
  // here. For "a" and "b" the rest is a paragraph with "a", the embedded document, a paragraph
  // with "b" and the original empty paragraph.
  expect(body.replace(/ qix:_id="[^"]*"/g, "")).toBe(`${paragraph(before)}${chunk}${paragraph(after)}<w:p/>`);
});

test("spaces at the ends of text are dropped unless the file preserves them, as in other programs", async () => {
  const { body } = await openAndSave(`<w:p><w:r><w:t xml:space="default">\n  one  two </w:t></w:r></w:p>`);
  // The line break and two spaces at the start and the space at the end are gone, while both
  // spaces between the words stay. Text marked with "preserve" is covered by the table of cases
  // above.
  expect(body).toBe(`<w:p>${run("one  two")}</w:p>`);
});

test("a shape with alternative versions keeps all of them until it is changed", async () => {
  const alternatives = `<mc:AlternateContent><mc:Choice Requires="wps"><w:drawing/></mc:Choice><mc:Fallback><w:pict/></mc:Fallback></mc:AlternateContent>`;
  const { body } = await openAndSave(`<w:p><w:r>${alternatives}</w:r></w:p>`);
  // Looks only for the alternatives, so the markup around them may differ. Both the choice and the
  // fallback must be there, in their original order.
  expect(body).toContain(alternatives);
});

test("each part of a run is written as a run of its own, and formatting revisions within an insertion by the same author are dropped", async () => {
  // Has the same author as the insertion around it, which is the condition for dropping it.
  const change = `<w:rPrChange w:id="5" ${by("A")}><w:rPr/></w:rPrChange>`;
  const { body } = await openAndSave(
    `<w:p><w:ins w:id="9" ${by("A")}><w:r><w:rPr><w:b/>${change}</w:rPr><w:t>a</w:t><w:tab/></w:r></w:ins></w:p>`,
  );
  const bold = "<w:rPr><w:b/></w:rPr>";
  // The one run with a text and a tab becomes two, each with its own copy of the bold formatting,
  // but both stay in a single insertion. Its id changes from 9 to 0 because revisions are numbered
  // again.
  expect(body).toBe(
    `<w:p><w:ins w:id="0" ${by("A")}><w:r>${bold}<w:t>a</w:t></w:r><w:r>${bold}<w:tab/></w:r></w:ins></w:p>`,
  );
});

test("changed formatting replaces equivalent formatting from the file", async () => {
  const { body } = await openAndSave(`<w:p>${run("a", `<w:caps w:val="0"/><w:highlight w:val="yellow"/>`)}</w:p>`, {
    change: (document) => {
      // The first child of the first paragraph is the text. The cast only gives it a type that has
      // styles.
      const text = document.sections[0]!.firstChild!.firstChild as ParagraphNode["glyphNode"];
      // The run has formatting in the file, so its own run properties exist. Both values compete
      // with one from the file: small caps with the capitals that are switched off, and the
      // background with the highlight.
      text.styles.ownStyles.rPr!.update({ caps: "small", shd: { val: "clear", fill: "#00FF00" } });
    },
  });
  // The old elements must disappear, not just be joined by the new ones, as a remaining highlight
  // would compete with the new background. The color is saved without its number sign.
  expect(body).toBe(`<w:p>${run("a", `<w:smallCaps/><w:shd w:val="clear" w:fill="00FF00"/>`)}</w:p>`);
});

test("an ignored spelling error is saved as ignored", async () => {
  // The name refers to the bookmark in the text below, which is how the rejected suggestion is
  // tied to a word.
  const bookmark = `<int2:bookmark int2:id="i" int2:bookmarkName="_Int_1" int2:hashCode="abcdefghijklmn"><int2:state int2:type="spell" int2:value="Rejected"/></int2:bookmark>`;
  const intelligence = `<int2:intelligence><int2:observations>${bookmark}</int2:observations></int2:intelligence>`;
  const text = `<w:p><w:bookmarkStart w:id="3" w:name="_Int_1"/>${run("wrod")}<w:bookmarkEnd w:id="3"/></w:p>`;
  let found: string | undefined;
  const saved = await openAndSave(text, {
    parts: { intelligence },
    // Changes nothing and only records the type of the first node, to show that the bookmark was
    // recognized when the file was opened.
    change: (document) => (found = document.sections[0]!.firstChild!.firstChild!._typeName),
  });
  expect(found).toBe("SpellingErrorIgnoreRange");
  // The body and the part must both be the same as before: the ignored word is written into the
  // existing content without a duplicate entry. One id attribute is removed from the body before
  // the comparison.
  expect([saved.body.replace(/ qix:_id="[^"]*"/, ""), saved.part("intelligence.xml")]).toEqual([text, intelligence]);
});

test("settings keep unknown elements, but not the proofing state", async () => {
  // Builds the same settings with and without an element in the middle, so the expectation also
  // covers the order of the elements that remain.
  const settings = (inner: string) =>
    `<w:settings><w:zoom w:percent="100"/>${inner}<w:defaultTabStop w:val="708"/></w:settings>`;
  const saved = await openAndSave("<w:p/>", { parts: { settings: settings(`<w:proofState w:spelling="clean"/>`) } });
  // The settings part is rewritten although nothing was edited, because the file already has one.
  // That is why the proofing state disappears even from an unchanged document.
  expect(saved.part("settings.xml")).toBe(settings(""));
});
