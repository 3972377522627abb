/*
 * Tests how paragraph styles are applied, redefined from the selection and imported. Most cases
 * open a body in XML together with the shared `styles`, run one command, and compare the saved
 * XML. Others read the stores that describe the selection, and place the cursor in the paragraph
 * of interest first.
 */
import { tocStyleSet } from "@zorvy/zizove/testing";
import { describe, expect, it } from "vitest";
import { command } from "../editing/command.ts";
import { formatText } from "../formatting/formatText.ts";
import { selectionFontStyleStore } from "../formatting/SelectionFontStyleStore.ts";
import { formatParagraphs } from "../paragraphs/formatParagraphs.ts";
import { paragraphSettingsStore } from "../paragraphs/ParagraphSettingsStore.ts";
import { openEditor, TestEditor } from "../testing/index.ts";
import { link, p, run } from "../testing/xml.ts";
import { insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { typeText } from "../typing/typeText.ts";
import { applyParagraphStyle } from "./applyParagraphStyle.ts";
import { importStyle } from "./importStyle.ts";
import { redefineStyleFromSelection } from "./redefineStyleFromSelection.ts";

const [b, i] = ["<w:b/>", "<w:i/>"];
const centered = '<w:jc w:val="center"/>';
const title = '<w:pStyle w:val="Title"/>';
/**
 * Paragraphs that name no style are in "a", the default. The id "Heading2" is taken by a character
 * style, so a paragraph style of that id has to be stored under another one, "Heading2_1". "Title"
 * isn't defined here, so cases that use it also cover a style that the file lacks.
 */
const styles = `<w:styles><w:style w:type="paragraph" w:default="1" w:styleId="a"><w:name w:val="Normal"/></w:style>
<w:style w:type="character" w:styleId="Heading2"><w:name w:val="Strong"/></w:style></w:styles>`;

describe("styles", () => {
  // Each row gives the body, the id to apply and the body expected after saving. Bold on both runs
  // is removed, while italic on one of the two stays. If the paragraph is in "Title" already, even
  // a single bold run is cleared, and the text is then saved as one run, "ab".
  it.each([
    [
      "removes formatting that all runs have",
      p(run("a", b) + run("b", b + i)),
      "Title",
      p(run("a") + run("b", i), title),
    ],
    ["keeps a single bold word", p(run("a", b) + run("b")), "Title", p(run("a", b) + run("b"), title)],
    [
      "clears all formatting if the paragraph has the style already",
      p(run("a", b) + run("b"), title),
      "Title",
      p("ab", title),
    ],
    ["takes the outline level of the style", p("a", '<w:outlineLvl w:val="0"/>'), "Title", p("a", title)],
    ["keeps the formatting of a link", p(link("a")), "Title", p(link("a"), title)],
    ["stores no id for the default style", p("a", title), "a", p("a")],
    ["ignores a character style of the same name", p("a"), "Heading2", p("a", '<w:pStyle w:val="Heading2_1"/>')],
  ])("%s", async (_, body, styleId, expected) => {
    const editor = await openEditor(body, { styles });
    editor.run(() => applyParagraphStyle(styleId));
    expect(editor.savedBody).toBe(expected);
  });

  it("gives all paragraphs of a style the formatting of the selected one", async () => {
    // The left indent is in twentieths of a point: 300 are 15 points, which the store reports as
    // 20 pixels. No size is set in the body, so the expected 26 checks that redefining the style
    // keeps what the selection doesn't override.
    const model = p(run("a", `${i}<w:color w:val="FF0000"/>`), `${title}<w:ind w:left="300"/><w:jc w:val="center"/>`);
    const editor = (await openEditor(model + p("b", title), { styles })).select("a|");
    editor.run(() => redefineStyleFromSelection("Title"));
    // "b" has no formatting of its own, so after reopening the file its look can only come from
    // the stored style.
    new TestEditor(editor.save()).select("b|");
    expect(selectionFontStyleStore.values).toMatchObject({ italic: true, color: "#FF0000", fontSize: 26 });
    expect(paragraphSettingsStore.values).toMatchObject({ textAlign: "center", indentStart: 20 });
  });

  it("changes text that was typed after a selected paragraph each time the style is updated", async () => {
    const editor = (await openEditor(p("a"), { styles })).select("[a]");
    // Formats the selection directly and then lets the style adopt it, so the right paragraph must
    // be selected before each call.
    const update = (textAlign: "center" | "end", size: number) => {
      formatParagraphs({ textAlign, indentStart: size });
      formatText({ fontSize: size, bold: true });
      editor.run(() => redefineStyleFromSelection("a"));
    };
    update("center", 20);
    editor.select("a|");
    // Splitting the paragraph must not give "b" direct formatting with the values of the first
    // update. These would take precedence over the style, and "b" would stay at 20 when the style
    // changes to 30.
    insertParagraphMark();
    typeText("b");
    editor.select("[a]");
    update("end", 30);
    for (const position of ["|a", "|b"]) {
      editor.select(position);
      expect(selectionFontStyleStore.values).toMatchObject({ fontSize: 30, bold: true });
      expect(paragraphSettingsStore.values).toMatchObject({ textAlign: "end", indentStart: 30 });
    }
    // All the formatting is in the style now, so neither paragraph keeps any of its own.
    expect(editor.savedBody).toBe(p("a") + p("b"));
  });

  it("removes formatting that a style has adopted from the selected paragraphs only", async () => {
    const bold = p(run("a", b), centered);
    // The selection covers the first two of three equal paragraphs. The third looks the same as
    // the redefined style, but has to keep its direct formatting because it isn't selected.
    const editor = (await openEditor(bold.repeat(3), { styles })).select("[a¶a]");
    editor.run(() => redefineStyleFromSelection("a"));
    expect(editor.savedBody).toBe(p("a").repeat(2) + bold);
  });

  // Each row gives the formatting of the run, that of the paragraph, and a fragment expected in
  // the saved style. The theme font displaces both "A" fonts but leaves "B", which is for another
  // script.
  it.each([
    ["the font of one script", '<w:rFonts w:eastAsia="C"/>', "", '<w:rFonts w:ascii="A" w:hAnsi="A" w:eastAsia="C"/>'],
    [
      "a theme font",
      '<w:rFonts w:hAnsiTheme="minorHAnsi"/>',
      "",
      '<w:rFonts w:eastAsia="B" w:hAnsiTheme="minorHAnsi"/>',
    ],
    ["a border", "", '<w:pBdr><w:top w:val="single"/></w:pBdr>', '<w:top w:val="single"/><w:bottom w:val="double"/>'],
    ["an indent", "", '<w:ind w:right="30"/>', '<w:ind w:left="300" w:right="30"/>'],
  ])("adopts %s without the others", async (_, rPr, pPr, expected) => {
    // The style starts with fonts, a bottom border and a left indent, and each row supplies
    // another part of one of these groups. Replacing a group as a whole would lose the rest, such
    // as the left indent of 300 when a right one of 30 is adopted.
    const old = `<w:pPr><w:pBdr><w:bottom w:val="double"/></w:pBdr><w:ind w:left="300"/></w:pPr>
      <w:rPr><w:rFonts w:ascii="A" w:hAnsi="A" w:eastAsia="B"/></w:rPr>`;
    // Ends with the closing tag that it replaces below, which makes this the last style of the
    // part.
    const own = `<w:style w:type="paragraph" w:styleId="Title"><w:name w:val="Title"/>${old}</w:style></w:styles>`;
    const editor = await openEditor(p(run("a", rPr), title + pPr), { styles: styles.replace("</w:styles>", own) });
    editor.select("a|").run(() => redefineStyleFromSelection("Title"));
    expect(editor.savedPart("styles.xml")).toContain(expected);
    expect(editor.savedBody).toBe(p("a", title));
  });

  // A style may only adopt what all selected text has in common. Something in each selection lacks
  // the formatting here, so both the body and the styles must stay as they were.
  it.each([
    ["a bold word", p(run("a", b) + run("b", i))],
    ["a bold title", p(run("a", b), centered) + p("b")],
    ["the line spacing of one paragraph", p("a", '<w:spacing w:line="360" w:lineRule="auto"/>') + p("b")],
  ])("doesn't adopt %s that other selected text lacks", async (_, body) => {
    const editor = await openEditor(body, { styles });
    const before = editor.savedPart("styles.xml");
    editor.select(editor.plainText.includes("¶b") ? "[a¶b]" : "[ab]").run(() => redefineStyleFromSelection("a"));
    expect([editor.savedBody, editor.savedPart("styles.xml")]).toEqual([body, before]);
  });

  it("changes the default style, and leaves formatted notes unchanged", async () => {
    // The note names no style, so it's in the default style too, with the same bold and centring
    // that the style adopts. Its direct formatting must survive nevertheless.
    const footnote = `<w:footnote w:id="1">${p(run("note", b), '<w:jc w:val="center"/>')}</w:footnote>`;
    const editor = await openEditor(p(`${run("a", b)}<w:r><w:footnoteReference w:id="1"/></w:r>`, centered), {
      styles,
      footnotes: `<w:footnotes>${footnote}</w:footnotes>`,
    });
    const notes = editor.savedPart("footnotes.xml");
    editor.select("a|").run(() => redefineStyleFromSelection("a"));
    expect([editor.savedBody.includes("<w:b/>"), editor.savedPart("footnotes.xml")]).toEqual([false, notes]);
  });

  it.each([
    ["the default style", "a", ""],
    ["another style", "Title", title],
  ])("gives %s the formatting of a numbered paragraph without its list", async (_, styleId, pStyle) => {
    const numbering = `<w:numbering><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="decimal"/>
<w:lvlText w:val="%1."/><w:pPr><w:ind w:left="720" w:hanging="360"/></w:pPr></w:lvl></w:abstractNum>
<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
    // The list level indents its items by 720. Neither this indent nor the list may reach the
    // style, so "b" ends up centred with an indent of 0. In the first row "b" is in "Title" while
    // "a" is redefined, so the centring has to be inherited.
    const item = p("a", `${pStyle}<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr><w:jc w:val="center"/>`);
    const editor = (await openEditor(item + p("b", title), { styles, numbering })).select("a|");
    editor.run(() => redefineStyleFromSelection(styleId));
    const titled = editor.document.paragraphs!.inOutline(new Set(["Title"])).at(-1);
    expect(titled?.styles.numberingId).toBeUndefined();
    editor.select("b|");
    expect(paragraphSettingsStore.values).toMatchObject({ textAlign: "center", indentStart: 0 });
  });

  it("imports a style by its name with its base style, and lets it refer to existing styles", async () => {
    const editor = await openEditor(p(), { styles });
    // With "Heading1" gone, the import has to bring it along as the base of "TOCHeading".
    editor.document.styles.removeClass("Heading1");
    editor.run(command({ actionName: "import" }, () => importStyle("paragraph", "toc heading", tocStyleSet("zorvy"))));
    const heading = editor.document.styles.getById("TOCHeading");
    // The imported "Heading1" is based on "a", the document's own default style, and "a" also
    // follows the heading.
    expect([heading?.basedOn, heading?.basedOnStyle?.basedOn, heading?.next]).toEqual(["Heading1", "a", "a"]);
  });
});
