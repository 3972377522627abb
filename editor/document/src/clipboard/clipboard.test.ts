/*
 * Drives copying, cutting, pasting and dragging in test editors opened from short pieces of
 * document XML, and compares the resulting text, saved XML or other saved parts. The usual path
 * selects a source, turns it into a fragment with `copy`, selects a target in the same or a newly
 * opened editor, and pastes there. `copy` reads the shared `editorSelection`, so the fragment has
 * to be taken before the target is selected or another document is opened. In text patterns,
 * brackets enclose a selection, a bar is the caret, ¶ ends a paragraph, ↵ is a line break and ◻
 * stands for a note or chart.
 */
import { relationshipTypes } from "@zorvy/core-contracts";
import { toastStore } from "@zorvy/design-system/core";
import { documentFocus } from "@zorvy/editor-shared";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { service } from "@zorvy/signals";
import { ParagraphGlyphIdentity, type ParagraphNode, type Range, type TextNode } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { beforeEach, describe, expect, it } from "vitest";
import { findCommentTarget } from "../comments/CommentDraft.ts";
import { commentStore } from "../comments/CommentStore.ts";
import { addComment, deleteComment } from "../comments/commentCommands.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { startOf } from "../positions/positions.ts";
import { cellOf } from "../positions/TableRect.ts";
import { revisionGroups } from "../review/groups/RevisionGroups.ts";
import { resolveAll, resolveGroup } from "../review/resolveCommands.ts";
import { galleryStyles } from "../styles/galleryStyles.ts";
import { selectRect } from "../tables/selectRect.ts";
import { caretNodesIn } from "../testApi/StoryText.ts";
import { findFaults } from "../testing/findFaults.ts";
import { openEditor, TestEditor } from "../testing/index.ts";
import { mixedDocumentBody, mixedDocumentParts } from "../testing/mixedDocument.ts";
import { openTable, sketchedTable, sketchOf, tableIn } from "../testing/sketchedTables.ts";
import { bookmark, commented, del, field, ins, link, p, placeholderControl, run, table } from "../testing/xml.ts";
import { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
import { resolveAllRevisions } from "../tracking/resolveRevisions.ts";
import { deleteBackward } from "../typing/handleDeletionKeys.ts";
import { copyContentOf } from "./copy/copyContentOf.ts";
import { copyRangesToModelFragment } from "./copy/copyRanges.ts";
import { toHtml } from "./copy/toHtml.ts";
import { toPlainText } from "./copy/toPlainText.ts";
import { cutRanges } from "./cutRanges.ts";
import { dropContent } from "./drag/dropContent.ts";
import { dropSelected } from "./drag/dropSelected.ts";
import { moveTextRange } from "./drag/moveTextRange.ts";
import type { Fragment } from "./Fragment.ts";
import { pasteFragment, pasteText } from "./paste/pasteFragment.ts";

/**
 * Direct paragraph formatting for the second argument of `p`. It shows whether a paragraph took
 * its formatting from the fragment or kept that of the target, because the alignment appears
 * literally in the saved XML.
 */
const centered = '<w:jc w:val="center"/>';
/**
 * Makes a paragraph an item on the first level of the list with this id. Labels can be computed
 * only if the opened document also defines the list, so tests that check them pass a numbering
 * part along.
 */
const item = (id: number) => `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="${id}"/></w:numPr>`;
/**
 * Refers to the footnote with id 1, so the document needs a footnotes part that contains it. One
 * test replaces the quoted id to point to note 7, which relies on the id being written exactly
 * like this.
 */
const note = '<w:r><w:footnoteReference w:id="1"/></w:r>';
/**
 * A tracked deletion by another author. Its text still shows up in `editor.text` and can be
 * selected, as in "[agoneb]", but an ordinary copy has to leave it out, so that the same selection
 * is pasted as "ab".
 */
const deleted = '<w:del w:id="3" w:author="B"><w:r><w:delText>gone</w:delText></w:r></w:del>';
const textBox = (content: string) =>
  `<w:r><w:pict><v:shape><v:textbox><w:txbxContent>${content}</w:txbxContent></v:textbox></v:shape></w:pict></w:r>`;
/**
 * Splitting yields one piece more than there are occurrences: "a-b-a" split at "-" gives three
 * pieces, so the result is 2. A missing part counts as empty text and gives 0. The searched piece
 * must not be empty, since splitting at "" cuts between characters.
 */
const count = (text: string | undefined, piece: string) => (text ?? "").split(piece).length - 1;

/** Returns the copied fragment as it is after being stored in the clipboard. */
const copy = (): Fragment => JSON.parse(JSON.stringify(copyRangesToModelFragment(editorSelection.ranges)));
/**
 * Offsets count characters of the plain text, where a paragraph mark takes one, so the selection
 * reaches past the last mark. The result of `selectAt` is passed on because some tests go on
 * working with the editor it returns.
 */
const selectAll = (editor: TestEditor) => editor.selectAt(0, editor.plainText.length);

/**
 * `corner` is text in some cell and only serves to find the table: the caret is put before it, and
 * the cell there leads to the table. The rectangle comes from the two index pairs, which start at
 * 0 and include both ends, so rows [1, 2] are the second and the third. Some callers pass an end
 * beyond the last row or column to cover tables of different sizes.
 */
function selectCells(editor: TestEditor, corner: string, rows: [number, number], columns: [number, number]): void {
  editor.select(`|${corner}`);
  selectRect({ table: cellOf(editorSelection.first.from.node)!.table!, rows, columns });
}

// The toast store outlives a single test. Several tests expect that nothing was reported as
// incomplete, and would see the toast left by the one that pastes a note into a footer.
beforeEach(() => toastStore.close("paste-incomplete"));

describe("copying and pasting", () => {
  // The columns are the document, the source selection, the target and the text afterwards with
  // the caret. For "a[b¶c]d" pasted at "x|y", the fragment holds one mark: "b" joins the "x"
  // before the caret, the mark ends that paragraph, and "c" joins the "y" after it, which gives
  // "xb¶c|y¶". Where the target is a selection, it is replaced.
  it.each([
    ["a word", p("one two"), "[one]", "tw|o", "one twone|o¶"],
    ["several paragraphs into another one", p("ab") + p("cd") + p("xy"), "a[b¶c]d", "x|y", "ab¶cd¶xb¶c|y¶"],
    ["a whole paragraph", p("ab") + p("xy"), "[ab¶]", "|xy", "ab¶ab¶|xy¶"],
    ["all text onto itself", p("ab") + p("cd"), "[ab¶cd¶]", "[ab¶cd¶]", "ab¶cd|¶"],
    ["text without deleted parts", p(run("a") + deleted + run("b")) + p(), "[agoneb]", "¶|¶", "agoneb¶ab|¶"],
    ["a table into text", p("x") + table(["a", "b"]) + p("yz"), "[x¶a¶b¶]", "y|z", "x¶a¶b¶yx¶a¶b¶|z¶"],
    ["a table and the empty paragraph below it", p("a") + table(["b"]) + p(), "[a¶b¶¶]", "[a¶b¶¶]", "a¶b¶|¶"],
    [
      "a table and an empty paragraph above another table",
      p("x") + table(["y"]) + p("a") + table(["b"]) + p(),
      "[a¶b¶¶]",
      "x|",
      "x¶a¶b¶|¶y¶a¶b¶¶",
    ],
    ["text into a cell", p("ab") + p("c") + table(["x", "y"]) + p(), "a[b¶c]", "x|", "ab¶c¶xb¶c|¶y¶¶"],
  ])("works for %s", async (_, body, source, target, expected) => {
    // Source and target are in the same document here, so the original text remains in the
    // expected result in addition to the pasted one, unless the target selection covers it.
    const editor = (await openEditor(body)).select(source);
    const fragment = copy();
    editor.select(target).run(() => pasteFragment(fragment));
    expect(editor.text).toBe(expected);
  });

  it("applies the formatting of a pasted paragraph if its mark is pasted, and otherwise keeps that of the target", async () => {
    const editor = (await openEditor(p("ab", centered) + p("cd", centered) + p("xy"))).select("a[b¶c]d");
    const fragment = copy();
    editor.select("x|y").run(() => pasteFragment(fragment));
    // The selection "b¶c" contains the mark of the first paragraph but not that of the second.
    // "xb" ends with the pasted mark and becomes centered, while "cy" ends with the mark that "xy"
    // had, which isn't centered, although "c" comes from a centered paragraph.
    expect(editor.savedBody).toContain(p("xb", centered) + p("cy"));
  });

  // Both ways of transferring text get the same ranges and have to give the same paragraph
  // formatting. The fragment is passed on directly here, without the conversion to JSON that
  // `copy` does.
  it.each([
    ["copied", (ranges: readonly Range[]) => pasteFragment(copyRangesToModelFragment(ranges)!)],
    ["moved", (ranges: readonly Range[]) => moveTextRange(editorSelection.caret!, ranges)],
  ])("keeps the tab stops of text that is %s", async (_, put) => {
    const stops = (...places: number[]) =>
      `<w:tabs>${places.map((pos) => `<w:tab w:val="right" w:pos="${pos}"/>`).join("")}</w:tabs>`;
    const indent = '<w:ind w:left="300"/>';
    const words = `${run("a")}<w:r><w:tab/></w:r>${run("b")}`;
    const editor = await openEditor(p(words + run("c"), stops(3000) + indent) + p("xy", stops(1500)));
    // `select` returns the editor, so the expression continues with `editorSelection`. The ranges
    // are taken out now because the next line moves the selection to the target, and both ways of
    // inserting need the original ones.
    const { ranges } = editor.select("[a\tb]") && editorSelection;
    editor.select("x|y").run(() => put(ranges));
    // The mark of the source paragraph isn't selected, since "c" remains after the selection, yet
    // the tab in the text needs its stop. So the stop at 3000 is added to the target's own one at
    // 1500, in ascending order, and the indentation comes along.
    expect(editor.savedBody).toContain(`<w:pPr>${stops(1500, 3000)}${indent}</w:pPr><w:r><w:t>xa</w:t>`);
  });

  it("keeps the number of a list item when the text of a heading is pasted into it without its mark", async () => {
    const editor = (await openEditor(p("Head", centered) + p("", item(1)) + p(), mixedDocumentParts)).select("[Head]");
    const fragment = copy();
    // "Head" takes the offsets 0 to 3 and its mark offset 4, so 5 is the start of the empty list
    // item.
    editor.selectAt(5).run(() => pasteFragment(fragment));
    // The pattern requires the end of the paragraph properties directly after the numbering.
    // Alignment that was taken over from the heading would follow the numbering there and make the
    // match fail.
    expect(editor.savedBody).toMatch(/<w:numPr>.*<\/w:numPr><\/w:pPr><w:r><w:t>Head</);
  });

  it("pastes plain text with the formatting at the caret, without invalid characters", async () => {
    const editor = (await openEditor(p(run("xy", "<w:b/>"), centered))).select("x|y");
    // Covers the special characters at once: the null character is dropped, "\r\n" counts as a
    // single paragraph break, "\t" stays a tab and "\v" becomes a line break. The second paragraph
    // that this creates has to be centered like the one it was split from, hence the count of 2
    // below.
    editor.run(() => pasteText("a\0\r\nb\tc\vd"));
    expect(editor.text).toBe("xa¶b\tc↵d|y¶");
    expect(editor.savedBody).toContain(run("xa", "<w:b/>"));
    expect(count(editor.savedBody, centered)).toBe(2);
  });

  it("copies text for other applications with tabs between cells", async () => {
    selectAll(
      await openEditor(p(run("a") + deleted) + sketchedTable("b < c / d e f") + p(`<w:r><w:br/><w:softHyphen/></w:r>`)),
    );
    // In the table sketch, "<" extends the cell to its left, so "b" covers two columns and is
    // followed by two tabs, which keeps "c" in the third column. The deleted text is missing. The
    // line break in the last paragraph gives the second of the two newlines after "f".
    expect(toPlainText(copyContentOf(editorSelection.ranges))).toBe("a\nb\t\tc\nd\te\tf\n\n\u00ad");
  });

  it("marks account and bank numbers in cells as text, but not amounts", async () => {
    selectAll(await openEditor(sketchedTable("40802810900000012345 044525225 / 770123456789 0,5")));
    const cells = toHtml(copyContentOf(editorSelection.ranges))({}).match(/<td[^>]*>/g)!;
    // The attribute gives a cell a number format, and "@" is the spreadsheet format for text. It
    // keeps the leading zero of the 9-digit number, and the last digits of the one with 20, which
    // exceed the precision of a floating-point number. The 12-digit number and the decimal
    // fraction remain numbers that can be calculated with.
    expect(cells.map((cell) => cell.includes('sdnum="1033;0;@"'))).toEqual([true, true, false, false]);
  });

  it("copies no links to positions in the document for other applications, because the browser would turn them into the address of the window", async () => {
    selectAll(await openEditor(p(bookmark(run("top")) + link("link"))));
    // The lookahead rejects an `href` anywhere after the start of the tag, so the link text has to
    // be there in an element without an address.
    expect(toHtml(copyContentOf(editorSelection.ranges))({})).toMatch(/<a (?!.*href).*link/);
  });

  // In the first case, the selection begins in the middle of the link, and the pasted "nk" must
  // still be a working link. In the second, the text of the link is replaced by a tracked
  // deletion. As deleted text isn't copied, the link would be left without text, so only " e" may
  // remain.
  it.each([
    ["copies a complete link if part of it is selected", link("link"), "li[nk e]nd", link("nk") + run(" e")],
    [
      "omits a link whose text is marked as deleted",
      link("").replace(/<w:r>.*<\/w:r>/, deleted),
      "go[ne e]nd",
      run(" e"),
    ],
  ])("%s", async (_, start, selection, pasted) => {
    const editor = (await openEditor(p(start + run(" end")) + p())).select(selection);
    const fragment = copy();
    editor.select("¶|¶").run(() => pasteFragment(fragment));
    expect(editor.savedBody).toContain(p(pasted));
  });

  it("keeps notes, bookmarks and comments after cutting, and duplicates no ids when pasting again", async () => {
    const editor = await openEditor(
      p(bookmark(commented(run("one") + note))) + p("two") + p("three"),
      mixedDocumentParts,
    );
    editor.select("[one◻¶]");
    const fragment = copy();
    // The fragment is plain data, so deleting the original together with its note, bookmark and
    // comment doesn't affect it. The first paste then brings back what was removed, and the second
    // one has to create additional objects.
    editor.run(() => cutRanges(editorSelection.ranges));
    editor.select("|three").run(() => pasteFragment(fragment));
    expect([editor.text, toastStore.has("paste-incomplete")]).toEqual(["two¶one◻¶|three¶", false]);
    editor.run(() => pasteFragment(fragment));
    expect([editor.text, toastStore.has("paste-incomplete")]).toEqual(["two¶one◻¶one◻¶|three¶", false]);
    const body = editor.savedBody;
    // After two pastes there are two bookmarks, but only one is still called "top", because the
    // name of a bookmark has to be unique in a document. The comment is referred to twice, and its
    // text is also saved twice, so each copy has a thread of its own.
    expect(["<w:bookmarkStart", 'w:name="top"', "<w:commentReference"].map((piece) => count(body, piece))).toEqual([
      2, 1, 2,
    ]);
    expect(count(editor.savedPart("comments.xml"), "почему?")).toBe(2);
  });

  it("gives the picture in a copied comment a new id", async () => {
    const drawing = '<w:r><w:drawing><wp:inline><wp:docPr id="5" name="a"/></wp:inline></w:drawing></w:r>';
    const comments = `<w:comments><w:comment w:id="1" w:author="A">${p(drawing)}</w:comment></w:comments>`;
    const editor = (await openEditor(p(commented(run("one"))) + p(), { comments })).select("[one]");
    const fragment = copy();
    editor.select("¶|").run(() => pasteFragment(fragment));
    // The original comes first and keeps its id 5. The copy gets 6, the next free one, because two
    // drawings with the same id would be in conflict.
    expect(editor.savedPart("comments.xml")!.match(/docPr id="\d+"/g)).toEqual(['docPr id="5"', 'docPr id="6"']);
  });

  it("continues the list at the caret, and gives another list a definition of its own", async () => {
    // The second list shares the abstract definition of the first, so both look the same and
    // differ only in their ids. The test can therefore tell whether pasted items are assigned by
    // list rather than by appearance.
    const second = '<w:num w:numId="2"><w:abstractNumId w:val="0"/></w:num></w:numbering>';
    const numbering = mixedDocumentParts.numbering!.replace("</w:numbering>", second);
    selectAll(await openEditor(p("a", item(2)) + p("b", item(1)) + p("c"), { numbering }));
    const fragment = copy();
    const editor = (await openEditor(p("x", item(1)) + p("", item(1)), mixedDocumentParts)).select("¶|¶");
    editor.run(() => pasteFragment(fragment));
    const labels = caretNodesIn(editor.document)
      .filter(ParagraphGlyphIdentity.is)
      .map(({ parent }) => (parent as ParagraphNode).numberingNode?.value);
    // "x" is the existing first item. "a" was the first list item in the copy and joins the list
    // at the caret as number 2. "b" belonged to a different list than "a", so it gets a separate
    // one that starts at 1. "c" wasn't in a list and remains without a label.
    expect(labels).toEqual(["1.", "2.", "1.", undefined]);
  });

  it("keeps a style that exists in the other document, and converts a different one to direct formatting", async () => {
    const style = (id: string, name: string, rPr: string, type = "paragraph") =>
      `<w:style w:type="${type}" w:styleId="${id}"><w:name w:val="${name}"/><w:rPr>${rPr}</w:rPr></w:style>`;
    const styled = (text: string, id: string) => p(text, `<w:pStyle w:val="${id}"/>`);
    const styles = (...all: string[]) => ({ styles: `<w:styles>${all.join("")}</w:styles>` });
    const source = styles(style("A", "Same", "<w:i/>"), style("B", "Other", "<w:b/>"));
    selectAll(await openEditor(styled("a", "A") + styled("b", "B"), source));
    const fragment = copy();
    // "Same" exists here as a character style and as a paragraph style, and only the second one,
    // X, fits a paragraph, so styles are matched by name and type and not by id. "Other" has the
    // same id and name as in the source but other formatting: its capitals must not be applied to
    // "b".
    const editor = await openEditor(
      p() + styled("c", "B"),
      styles(style("W", "Same", "<w:i/>", "character"), style("X", "Same", "<w:i/>"), style("B", "Other", "<w:caps/>")),
    );
    editor.run(() => pasteFragment(fragment));
    // The bold formatting of the source style is written both to the text and to the paragraph
    // mark. The reference to style B is dropped, while the existing paragraph "c" keeps it.
    const spelledOut = p(run("b", "<w:b/>"), "<w:rPr><w:b/></w:rPr>");
    expect(editor.savedBody).toBe(styled("a", "X") + spelledOut + styled("c", "B"));
  });

  it("turns off options that only the other document sets, and keeps spacing with its option", async () => {
    const normal = (properties: string) =>
      `<w:styles><w:style w:type="paragraph" w:default="1" w:styleId="a"><w:name w:val="Normal"/>${properties}</w:style></w:styles>`;
    const options = ["keepNext", "keepLines", "pageBreakBefore", "contextualSpacing"].map((name) => `<w:${name}/>`);
    const runOptions = ["b", "i", "strike", "caps", "vanish"].map((name) => `<w:${name}/>`);
    const spacing = '<w:pPr><w:spacing w:before="100"/></w:pPr>';
    const paste = async (source: string, target: string) => {
      selectAll(await openEditor(p("a") + p(), { styles: normal(source) }));
      const fragment = copy();
      const editor = await openEditor(p("b"), { styles: normal(target) });
      editor.run(() => pasteFragment(fragment));
      return editor.savedBody;
    };
    // The source sets none of these options, but the default style of the target sets all nine.
    // Leaving them out would turn them on for the pasted text, so each has to be written with the
    // explicit value 0.
    const inverted = await paste("", `<w:pPr>${options.join("")}</w:pPr><w:rPr>${runOptions.join("")}</w:rPr>`);
    for (const option of [...options, ...runOptions]) expect(inverted).toContain(option.replace("/>", ' w:val="0"/>'));
    // The opposite direction: the spacing comes from the source style and the target has none. As
    // it is pasted as direct formatting, contextual spacing is written along with it, even though
    // neither document turns that on.
    expect(await paste(spacing, "")).toContain('<w:contextualSpacing w:val="0"/>');
  });

  it("keeps the East Asian font when the style's font is converted to direct formatting", async () => {
    const fonts = (attributes: string) => `<w:rFonts ${attributes}/>`;
    const style = `<w:style w:type="paragraph" w:styleId="A"><w:name w:val="A"/><w:rPr>${fonts('w:ascii="B" w:hAnsi="B"')}</w:rPr></w:style>`;
    selectAll(
      await openEditor(p(run("a", fonts('w:eastAsia="C"')), '<w:pStyle w:val="A"/>') + p(), {
        styles: `<w:styles>${style}</w:styles>`,
      }),
    );
    const fragment = copy();
    const editor = await openEditor(p());
    editor.run(() => pasteFragment(fragment));
    // The style supplies the Latin fonts and the run itself the East Asian one, and both end up in
    // the same element. The two lookaheads check for them independently of the order of
    // attributes. Replacing the element instead of merging it would lose one of them.
    expect(editor.savedBody).toMatch(/<w:rFonts (?=[^>]*ascii="B")(?=[^>]*eastAsia="C")/);
  });

  it("keeps the language of text in a document with another one", async () => {
    const lang = (tag: string) => `<w:lang w:val="${tag}"/>`;
    const marked = (tag: string) => ({
      styles: `<w:styles><w:docDefaults><w:rPrDefault><w:rPr>${lang(tag)}</w:rPr></w:rPrDefault></w:docDefaults></w:styles>`,
    });
    selectAll(await openEditor(p(run("favori ") + run("word", lang("en-US"))), marked("tr-TR")));
    const fragment = copy();
    // In the English document, "favori " and the paragraph mark need an explicit Turkish mark,
    // because they had the language only from the defaults of the source. In the Turkish document
    // the defaults already fit and nothing is added. "word" is marked as English in the source and
    // keeps that in both documents.
    for (const [tag, mark] of [
      ["en-US", lang("tr-TR")],
      ["tr-TR", ""],
    ] as const) {
      const editor = await openEditor(p(), marked(tag));
      editor.run(() => pasteFragment(fragment));
      const markOfEnd = mark && `<w:rPr>${mark}</w:rPr>`;
      expect(editor.savedBody).toBe(p(run("favori ", mark) + run("word", lang("en-US")), markOfEnd));
    }
  });

  it("keeps the borders of a table whose style has another definition in the document", async () => {
    const grid = (border: string) =>
      `<w:styles><w:style w:type="table" w:styleId="G"><w:name w:val="Table Grid"/><w:tblPr><w:tblBorders><w:top w:val="${border}"/></w:tblBorders></w:tblPr></w:style></w:styles>`;
    const styled = table(["a"]).replace("<w:tbl>", '<w:tbl><w:tblPr><w:tblStyle w:val="G"/></w:tblPr>');
    selectAll(await openEditor(styled + p(), { styles: grid("double") }));
    const fragment = copy();
    const editor = await openEditor(p(), { styles: grid("single") });
    // Pasting twice checks that the copied style is used again. Both tables refer to G_1, and its
    // double border is found once in the saved styles. Adding the style with each paste would give
    // the second table another id.
    for (const _ of [1, 2]) editor.run(() => pasteFragment(fragment));
    expect(editor.savedBody.match(/<w:tblStyle w:val="\w+"/g)).toEqual(Array(2).fill('<w:tblStyle w:val="G_1"'));
    expect(count(editor.savedPart("styles.xml"), 'w:val="double"')).toBe(1);
  });

  it("keeps references to pasted bookmarks in a document that uses their names", async () => {
    const body = p(bookmark(run("one"))) + p(link("link") + field("PAGEREF top \\h", "1") + field(" REF top \\r", "2"));
    selectAll(await openEditor(body + p()));
    const fragment = copy();
    const editor = (await openEditor(p(bookmark(run("own"))) + p())).select("own¶|¶");
    editor.run(() => pasteFragment(fragment));
    // Collects names from bookmarks, link targets and field instructions in document order. "REF"
    // also matches the end of "PAGEREF", so both fields are included.
    const names = [...editor.savedBody.matchAll(/w:name="(\w+)"|w:anchor="(\w+)"|REF (\w+)/g)].map((match) =>
      match.slice(1).find(Boolean),
    );
    const [kept, ...renamed] = names;
    // The first name is that of the bookmark that was there before, which stays "top". The other
    // four are the pasted bookmark, the link and the two fields. They must share one new name: a
    // set of size 1 proves that the references still lead to the pasted bookmark and not to the
    // existing one.
    expect([kept, renamed.length, new Set(renamed).size, renamed.includes("top")]).toEqual(["top", 4, 1, false]);
  });

  it("keeps links to other applications in another document, but not to scripts and files", async () => {
    const linked = (address: string) =>
      `<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText> HYPERLINK "${address}" </w:instrText></w:r>
        <w:r><w:fldChar w:fldCharType="separate"/></w:r>${run("a")}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;
    const addresses = [
      "consultantplus://offline/ref=1",
      "javascript:alert(1)",
      "file:///C:/a.exe",
      "C:/a.exe",
      "https://x/",
    ];
    selectAll(await openEditor(p(addresses.map(linked).join(" "))));
    const fragment = copy();
    const editor = await openEditor(p());
    editor.run(() => pasteFragment(fragment));
    // An address can be saved as a relationship or remain in the instruction of a field, so both
    // places are searched together.
    const targets = JSON.stringify(editor.save()["word/_rels/document.xml.rels"]) + editor.savedBody;
    // Only the first and the last address may arrive. Script addresses and the two forms of local
    // file paths are dropped, but the line below checks that the text of all five links is still
    // pasted.
    expect(addresses.filter((address) => targets.includes(address))).toEqual([addresses[0], addresses[4]]);
    expect(editor.plainText).toMatch(/^(\W*a){5}\W*¶$/);
  });

  describe("continues the numbers of pasted chapters and clauses", () => {
    const style = (id: string, name: string, pPr: string, rPr = "") =>
      `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/><w:pPr>${pPr}</w:pPr><w:rPr>${rPr}</w:rPr></w:style>`;
    // Connects a list level with a paragraph style in the numbering part. In the label, %1 is
    // replaced by the number of the first level and %2 by that of the second, so "%1.%2." results
    // in "1.1." for the first clause of the first chapter.
    const level = (ilvl: number, styleId: string, label: string) =>
      `<w:lvl w:ilvl="${ilvl}"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:pStyle w:val="${styleId}"/><w:lvlText w:val="${label}"/></w:lvl>`;
    const inList = (ilvl: number) => `<w:numPr><w:ilvl w:val="${ilvl}"/><w:numId w:val="1"/></w:numPr>`;
    const normal = '<w:style w:type="paragraph" w:default="1" w:styleId="N"><w:name w:val="Normal"/></w:style>';
    const heading = (pPr: string, rPr: string) => style("H", "heading 1", `${pPr}<w:outlineLvl w:val="0"/>`, rPr);
    // The style H is on the first and C on the second level of the same list. Paragraphs get their
    // numbers through these styles alone, without numbering of their own, which is the case that
    // pasting has to recognize.
    const contractParts = {
      styles: `<w:styles>${normal}${heading(inList(0) + centered, "<w:b/>")}${style("C", "Clause", inList(1))}</w:styles>`,
      numbering: `<w:numbering><w:abstractNum w:abstractNumId="0">${level(0, "H", "%1.")}${level(1, "C", "%1.%2.")}</w:abstractNum>
        <w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`,
    };
    const styled = (text: string, id: string) => p(text, `<w:pStyle w:val="${id}"/>`);
    const chapter = styled("a", "H") + styled("b", "C");
    // `flatMap` with an empty array drops paragraphs without a label, so the expected lists
    // contain just the numbered ones.
    const labelsIn = ({ document }: TestEditor) =>
      caretNodesIn(document)
        .filter(ParagraphGlyphIdentity.is)
        .flatMap(({ parent }) => (parent as ParagraphNode).numberingNode?.value ?? []);

    async function copyChapter(): Promise<Fragment> {
      // The paragraph "c" is there so that the mark of "b" can be selected, since the last mark of
      // a document isn't copied. The fragment thus holds two complete paragraphs with their
      // styles.
      return (await openEditor(chapter + p("c"), contractParts)).select("[a¶b¶]") && copy();
    }

    it("in a document with the same template", async () => {
      const fragment = await copyChapter();
      const editor = (await openEditor(chapter + p(), contractParts)).select("b¶|¶");
      editor.run(() => pasteFragment(fragment));
      // With equal styles in both documents nothing has to be converted: the body is the same
      // chapter twice, without direct formatting, and the empty paragraph at the caret is
      // replaced. The numbers continue by themselves, because the styles refer to the same list.
      expect(editor.savedBody).toBe(chapter + chapter);
      expect(labelsIn(editor)).toEqual(["1.", "1.1.", "2.", "2.1."]);
    });

    it("in a document with different headings, whose formatting it keeps", async () => {
      const fragment = await copyChapter();
      const styles = `<w:styles>${normal}${heading("", "<w:i/>")}</w:styles>`;
      const { numbering } = mixedDocumentParts;
      const items = p("y", item(1)) + p("", item(1));
      const editor = await openEditor(styled("x", "H") + p() + items, { styles, numbering });
      for (const position of ["x¶|¶", "y¶|¶"]) editor.select(position).run(() => pasteFragment(fragment));
      // "x" has no label, since the heading style of this document isn't numbered. The first paste
      // gives 1. and 1.1. The item "y" belongs to another list and counts from 1 on its own. The
      // second paste comes after it but continues the list of the first one with 2. and 2.1., so
      // both pastes have to share one list definition.
      expect(labelsIn(editor)).toEqual(["1.", "1.1.", "1.", "2.", "2.1."]);
      expect(editor.savedPart("styles.xml")).toContain("<w:i/>");
    });

    it("in an empty document", async () => {
      const fragment = await copyChapter();
      const editor = await openEditor(p(), { styles: `<w:styles>${normal}${heading("", "<w:i/>")}</w:styles>` });
      for (let times = 0; times < 2; times++) editor.run(() => pasteFragment(fragment));
      // The labels are read from a document that is opened again from the saved one. This shows
      // that the numbering was really written to the file and doesn't exist just in the memory of
      // the editor.
      expect(labelsIn(new TestEditor(editor.save()))).toEqual(["1.", "1.1.", "2.", "2.1."]);
    });
  });

  it.each(["copied", "moved", "copied from elsewhere"])(
    "keeps the formatting of text in a paragraph with another style: %s",
    async (way) => {
      const style = (id: string, rPr: string) =>
        `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${id}"/><w:rPr>${rPr}</w:rPr></w:style>`;
      const styles = `<w:styles>${style("Title", '<w:sz w:val="40"/>')}${style("Code", "<w:b/>")}</w:styles>`;
      const open = () =>
        openEditor(p(run("one", "<w:i/>"), '<w:pStyle w:val="Title"/>') + p("xy", '<w:pStyle w:val="Code"/>'), {
          styles,
        });
      let editor = await open();
      // The target has to be read before the source is selected, because both come from the same
      // `editorSelection`. The fragment is taken in all three cases, but moving doesn't use it.
      const target = editor.select("x|y") && editorSelection.caret!;
      const fragment = editor.select("[one]") && copy();
      if (way === "moved") editor.run(() => moveTextRange(target, editorSelection.ranges));
      else {
        if (way !== "copied") editor = await open();
        editor.select("x|y").run(() => pasteFragment(fragment));
      }
      // Each property has another origin. Bold is switched off because the style of the target
      // paragraph sets it, italic was direct formatting of the copied text, and the size comes
      // from the style of the source paragraph. The text around it stays without direct
      // formatting.
      const formatting = '<w:b w:val="0"/><w:i/><w:sz w:val="40"/>';
      expect(editor.savedBody).toContain(run("x") + run("one", formatting) + run("y"));
    },
  );

  it("gives a copied drawing in the old format new ids", async () => {
    const drawing = '<w:r><w:pict><v:rect id="Box" o:spid="_x0000_s1026" style="width:9pt;height:9pt"/></w:pict></w:r>';
    const editor = selectAll(await openEditor(p(run("a") + drawing)));
    const fragment = copy();
    editor.select("|a").run(() => pasteFragment(fragment));
    const ids = [...editor.savedBody.matchAll(/(?:id|spid)="([^"]*)"/g)].map(([, id]) => id);
    // Two drawings with both attributes would have four ids. Three are expected, so one attribute
    // isn't repeated, and the remaining values all have to differ.
    expect([ids.length, new Set(ids).size]).toEqual([3, 3]);
  });

  it("copies the styles used in comments and text boxes, and no references to missing styles", async () => {
    const style = (id: string, name: string) =>
      `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/>`;
    const styled = (text: string, id: string) => p(text, `<w:pStyle w:val="${id}"/>`);
    const by = 'w:author="A" w:date="2024-05-01T10:00:00Z"';
    const box = textBox(styled("in", "A") + styled("it", "none"));
    const ending = '<w:pPr><w:pStyle w:val="A"/><w:sectPr><w:pgSz w:w="9000" w:h="6000"/></w:sectPr></w:pPr>';
    selectAll(
      await openEditor(`${p(box + commented(run("a")))}<w:p>${ending}</w:p>${p("b")}`, {
        styles: `<w:styles>${style("A", "Mine")}<w:rPr><w:b/></w:rPr></w:style></w:styles>`,
        comments: `<w:comments><w:comment w:id="1" ${by}>${styled("why", "A")}</w:comment></w:comments>`,
      }),
    );
    const fragment = copy();
    const editor = await openEditor(p(), { styles: `<w:styles>${style("A", "Other")}</w:style></w:styles>` });
    editor.run(() => pasteFragment(fragment));
    const named = ["document.xml", "comments.xml"].map((part) => editor.savedPart(part)!.match(/pStyle w:val="\w+"/g));
    // The style is copied as A_1 because A is a different style in the target. Exactly one
    // reference is expected in the body, that of the text box. The style "none" doesn't exist in
    // the source, so its reference is removed, and the paragraph that ends the section doesn't
    // refer to a style either.
    expect(named).toEqual([['pStyle w:val="A_1"'], ['pStyle w:val="A_1"']]);
    expect(editor.savedPart("styles.xml")).toMatch(/"A_1".*"Mine".*<w:b\/>/);
  });

  it("copies the list of namespaces that applications may ignore, and undo removes it", async () => {
    const source = await openEditor(p("a"));
    source.document.Ignorable = "w14";
    selectAll(source);
    const fragment = copy();
    const editor = await openEditor(p());
    editor.run(() => pasteFragment(fragment));
    // The prefix from the source is appended to the one that the target already has, separated by
    // a space, as the attribute is a list. Replacing the list would drop the existing prefix.
    expect(editor.document.Ignorable).toBe("qix w14");
  });

  it("keeps the font of text in shapes by a single style however often they are pasted, and doesn't change the original", async () => {
    const styles = (font: string) =>
      `<w:styles><w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:ascii="${font}"/></w:rPr></w:rPrDefault></w:docDefaults>
        <w:style w:type="paragraph" w:default="1" w:styleId="N"><w:name w:val="Normal"/></w:style></w:styles>`;
    const source = await openEditor(p(textBox(p("in", centered))), { styles: styles("Georgia") });
    selectAll(source);
    const fragment = copy();
    // Checks the source after copying. Pasting needs a style reference in the text of the shape,
    // and it must be added to the copy: if the content were shared and changed in place, the
    // properties here would no longer consist of the alignment alone.
    expect(JSON.stringify(source.state)).toContain('"pPr":{"jc":"center"}');
    const editor = await openEditor(p(), { styles: styles("Arial") });
    for (let times = 0; times < 2; times++) editor.run(() => pasteFragment(fragment));
    // The text relies on the default font, which differs between the documents, so its default
    // style is copied under another id and name. Both pastes refer to this one copy. It is a
    // technical style, so the gallery that is checked below must not offer it.
    expect(count(editor.savedBody, '<w:pStyle w:val="N_1"/>')).toBe(2);
    expect(editor.savedPart("styles.xml")).toMatch(/"N_1".*"Normal \(1\)".*"Georgia"/);
    expect(galleryStyles(editor.document).map(({ styleId }) => styleId)).not.toContain("N_1");
  });

  describe("copies everything that a picture with an effect and a link refers to", () => {
    // The picture depends on three relationships: a link, the image itself and a layer for the
    // effect, which is nested in an extension of the image. Their ids are looked up in the
    // relationships that `openPicture` adds.
    const picture = `<w:r><w:drawing><wp:inline><wp:extent cx="9525" cy="9525"/><wp:docPr id="1" name="a">
      <a:hlinkClick r:id="link"/></wp:docPr><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/picture">
      <pic:pic><pic:nvPicPr><pic:cNvPr id="1" name="a"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip r:embed="image">
      <a:extLst><a:ext uri="{BEBA8EAE}"><a14:imgProps><a14:imgLayer r:embed="layer"/></a14:imgProps></a:ext></a:extLst></a:blip>
      </pic:blipFill><pic:spPr/></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;
    const part = (content: string) => ({ t_: "embedded", contents: btoa(content) });

    async function openPicture(withLayer = true): Promise<TestEditor> {
      const snapshot = await documentPackage(p(picture) + p(), mixedDocumentParts);
      const { c_: links } = snapshot["word/_rels/document.xml.rels"] as OOJSON;
      // `links` is the array inside the snapshot, so pushing to it changes the package that is
      // opened below. The target mode is left out for files within the package and is set for the
      // external link.
      const add = (Id: string, Type: string, Target: string, TargetMode?: string) =>
        links!.push({ t_: "rel:Relationship", Id, Type, Target, ...(TargetMode && { TargetMode }) });
      add("image", relationshipTypes.image, "media/a.png");
      add("link", relationshipTypes.hyperlink, "http://x/", "External");
      // Without this relationship, the picture still contains a reference to the layer that leads
      // nowhere, although the file itself is in the package. Pasting has to drop the reference
      // instead of copying it.
      if (withLayer) add("layer", relationshipTypes.hdphoto, "media/a.wdp");
      return new TestEditor({ ...snapshot, "word/media/a.png": part("image"), "word/media/a.wdp": part("layer") });
    }

    /** Returns what the picture in a saved part refers to, in the order of its XML. */
    function targetsIn(editor: TestEditor, name: string): string[] {
      const saved = editor.save();
      const links = (saved[`word/_rels/${name}.rels`] as OOJSON).c_!;
      const ids = editor.savedPart(name)!.matchAll(/(?:hlinkClick|blip|imgLayer) r:\w+="([^"]*)"/g);
      // Resolves each id to what it stands for, as ids and file names may change on pasting. An
      // external target is returned as its address, and a file by its decoded contents, so the
      // result shows that the right data arrived and not just that some relationship exists.
      return Array.from(ids, ([, id]) => {
        const { Target, TargetMode } = links.find(({ Id }) => Id === id)!;
        return TargetMode ? `${Target}` : atob((saved[`word/${Target}`] as any).contents);
      });
    }

    it.each([
      ["into another document", true, ["http://x/", "image", "layer"]],
      ["into another document, but no layer that the file lacks", false, ["http://x/", "image"]],
    ])("%s", async (_, withLayer, expected) => {
      selectAll(await openPicture(withLayer));
      const fragment = copy();
      const editor = await openEditor(p());
      editor.run(() => pasteFragment(fragment));
      expect(targetsIn(editor, "document.xml")).toEqual(expected);
      expect(findFaults(editor.document)).toEqual([]);
    });
  });

  it.each([
    ["accept", "¶one◻◻two¶"],
    ["reject", "one◻◻¶two¶"],
  ] as const)("keeps a note and a chart that are moved while changes are tracked (%s)", async (decision, expected) => {
    const chart = `<w:r><w:drawing><wp:inline><wp:extent cx="9525" cy="9525"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData
      uri="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart r:id="chart"/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;
    const snapshot = await documentPackage(p(run("one") + note + chart) + p("two"), mixedDocumentParts);
    const link = (Id: string, Type: string, Target: string): OOJSON => ({ t_: "rel:Relationship", Id, Type, Target });
    (snapshot["word/_rels/document.xml.rels"] as OOJSON).c_!.push(
      link("chart", relationshipTypes.chart, "charts/c.xml"),
    );
    // The chart has relationships of its own, which lead to the file with its data. Copying just
    // the chart would leave that file behind, so the package contains all three levels: the body,
    // the chart and the data.
    const editor = new TestEditor({
      ...snapshot,
      "word/charts/c.xml": { t_: "c:chartSpace" },
      "word/charts/_rels/c.xml.rels": {
        t_: "rel:Relationships",
        c_: [link("data", "package", "../embeddings/d.xlsx")],
      },
      "word/embeddings/d.xlsx": { t_: "embedded", contents: btoa("data") },
    });
    /** Returns the numbers of notes, charts and chart data files. Checks that each is referred to once. */
    const saved = () => {
      const files = Object.keys(editor.save());
      const body = editor.savedBody!;
      const names = [...body.matchAll(/(?:footnoteReference w:id|c:chart r:id)="([^"]*)"/g)].map(([, name]) => name);
      // No two references may share an id. While both the deleted original and the pasted text
      // exist, each needs its own note and its own chart, or else resolving one of them would
      // affect the other.
      expect(new Set(names).size).toBe(names.length);
      const notes = editor.savedPart("footnotes.xml")!.matchAll(/<w:footnote w:id="(\d+)".*?сноска/g);
      expect(names).toEqual(expect.arrayContaining(Array.from(notes, ([, id]) => id)));
      // The pattern for charts allows no further slash, so the relationships file in the folder
      // below isn't counted as a chart.
      return [
        names.length,
        ...["charts/[^/]*$", "embeddings/"].map((path) => files.filter((file) => RegExp(path).test(file)).length),
      ];
    };
    editor.select("[one◻◻]");
    // The value is dropped, so this line matters just for what reading the property does. The
    // tests here that turn on tracking read it directly before `setTracking`.
    void revisionMode.isTracking;
    setTracking(true);
    const fragment = copy();
    editor.run(() => cutRanges(editorSelection.ranges));
    editor.select("|two").run(() => pasteFragment(fragment));
    // As the cut is tracked, the original note and chart remain next to the pasted ones: four
    // references, two charts and two data files. Saving a second time has to give the same
    // numbers, so saving must not add or remove anything. After resolving, one of the two copies
    // is left, which gives 2, 1 and 1.
    expect([toastStore.has("paste-incomplete"), saved(), saved()]).toEqual([false, [4, 2, 2], [4, 2, 2]]);
    resolveAllRevisions(decision);
    expect([editor.plainText, saved()]).toEqual([expected, [2, 1, 1]]);
  });

  it("pastes a section break with its complete page setup, in the same and in another document", async () => {
    const pages = `<w:footnotePr><w:numRestart w:val="eachSect"/></w:footnotePr><w:pgSz w:w="9000" w:h="6000"/><w:pgBorders>
      <w:top w:val="single" w:sz="4"/></w:pgBorders><w:lnNumType w:countBy="5"/><w:vAlign w:val="center"/>
      <w:docGrid w:type="lines" w:linePitch="400"/>`;
    // The last section has the same page size as the pasted one but another line pitch. The page
    // setup must therefore be copied completely, and can't be taken over from the section at the
    // target because it looks similar.
    const last = '<w:sectPr><w:pgSz w:w="9000" w:h="6000"/><w:docGrid w:linePitch="360"/></w:sectPr>';
    const editor = (await openEditor(p("a", `<w:sectPr>${pages}</w:sectPr>`) + p("b") + p("c") + last)).select("[a¶]");
    const fragment = copy();
    for (const open of [() => editor, () => openEditor(p("b") + p("c") + last)]) {
      const target = (await open()).select("|c");
      target.run(() => pasteFragment(fragment));
      // Searches for the first section properties after the text "b". In the original document the
      // copied section break is before "b", so this finds the pasted one.
      const [, pasted] = /b<.*?(<w:sectPr.*?<\/w:sectPr>)/.exec(target.savedBody)!;
      for (const name of ["numRestart", "pgBorders", 'countBy="5"', "center", 'linePitch="400"'])
        expect(pasted).toContain(name);
    }
  });

  it("copies a whole document into an empty one, with its sections and note", async () => {
    const source = selectAll(await openEditor(mixedDocumentBody, mixedDocumentParts));
    const [text, fragment] = [source.plainText, copy()];
    const editor = await openEditor(p());
    editor.run(() => pasteFragment(fragment));
    // `replace` with a string removes just the first occurrence, so the pasted text may differ
    // from the source by this one word and by nothing else.
    expect(editor.plainText).toBe(text.replace("было", ""));
    expect(editor.savedBody).toContain('<w:pgSz w:w="9000" w:h="6000"');
    expect(editor.savedPart("footnotes.xml")).toContain("сноска");
    expect(toastStore.has("paste-incomplete")).toBe(false);
  });

  it("inserts a note between the existing ones of another document, and undo removes it from the file", async () => {
    const looks = '<w:style w:type="paragraph" w:styleId="FT"><w:name w:val="footnote text"/></w:style>';
    // The copied note has an id that the target doesn't use and a style that the target lacks. Its
    // text includes a tracked deletion and a link, to check that the content of notes is converted
    // like that of the body.
    const parts = {
      styles: `<w:styles>${looks}</w:styles>`,
      footnotes: `<w:footnotes><w:footnote w:id="7">${p(`${run("see ")}${deleted}${link("page")}`, '<w:pStyle w:val="FT"/>')}</w:footnote></w:footnotes>`,
    };
    (await openEditor(p(run("one") + note.replace('"1"', '"7"')) + p(), parts)).select("[one◻¶]");
    const fragment = copy();
    const editor = await openEditor(p(run("a") + note) + p("b") + p(run("c") + note), mixedDocumentParts);
    const notes = () =>
      [...editor.savedPart("footnotes.xml")!.matchAll(/<w:footnote w:id="(\d)".*?<\/w:footnote>/g)].map(
        ([xml, id]) => id + xml.replace(/<.*?>/g, ""),
      );
    editor.select("|b").run(() => pasteFragment(fragment));
    // The saved ids follow the order of the notes in the document, so the pasted one becomes 2 and
    // the one after it 3. The deleted word is missing from its text. Once its reference is cut,
    // the file contains a single note again.
    expect([editor.text, notes()]).toEqual(["a◻¶one◻¶|b¶c◻¶", ["1сноска", "2see page", "3сноска"]]);
    expect(editor.savedPart("styles.xml")).toContain("footnote text");
    editor.select("one[◻]").run(() => cutRanges(editorSelection.ranges));
    expect(notes()).toEqual(["1сноска"]);
  });

  it("notifies the user that a note can't be pasted into a footer", async () => {
    (await openEditor(p(run("one") + note) + p(), mixedDocumentParts)).select("[one◻]");
    const fragment = copy();
    const editor = await openEditor(mixedDocumentBody, mixedDocumentParts);
    editor.run(() => editorSelection.setCaret(startOf(editor.document.traversableRoots[0]!)));
    editor.run(() => pasteFragment(fragment));
    // The toast stays in the store after this test, which is why it is closed before each one.
    expect(toastStore.has("paste-incomplete")).toBe(true);
  });
});

describe("pasting a table", () => {
  // Builds the sketch of a square table with "x" in each cell: spaces separate the cells and
  // slashes the rows, so 2 gives "x x / x x".
  const blank = (size: number) => sketchedTable(Array(size).fill(Array(size).fill("x").join(" ")).join(" / "));
  // Selects the whole document to read it, so the selection from the paste is lost and this has to
  // come last. Trimming removes what the empty paragraph below the table adds.
  const rowsOf = (editor: TestEditor) => {
    selectAll(editor);
    return toPlainText(copyContentOf(editorSelection.ranges)).trim();
  };

  // The same pair of numbers is used for the rows and the columns of the target in a table of four
  // by four. With [0, 3], a copy of two by two fits four times. With [3, 3], it starts in the last
  // cell and adds a row and a column. In the last case, the merged cell is repeated over three by
  // three cells and cut off at the edge of the selection.
  it.each<[string, string, [number, number], string]>([
    ["repeats it over the selected cells", "a b / c d", [0, 3], "a b a b/c d c d/a b a b/c d c d"],
    ["grows the table from one cell", "a b / c d", [3, 3], "x x x x /x x x x /x x x x /x x x a b/   c d"],
    ["grows the table from several cells", "a b / c d / e f", [2, 3], "x x x x/x x x x/x x a b/x x c d/  e f"],
    ["merges cells like those of the copy", "a < / ^ <", [0, 2], "a  a x/   x/a  a x/x x x x"],
  ])("%s", async (_, sketch, lines, expected) => {
    selectCells(await openEditor(sketchedTable(sketch) + p()), "a", [0, 2], [0, 1]);
    const fragment = copy();
    const editor = await openEditor(blank(4) + p());
    selectCells(editor, "x", lines, lines);
    editor.run(() => pasteFragment(fragment));
    expect(rowsOf(editor).replaceAll("\t", " ").replaceAll("\n", "/")).toBe(expected);
  });

  // In the first case all cells are cut, so the table itself disappears and is inserted below "x".
  // In the second, cutting "b" leaves an empty cell, and the copy becomes a table inside the cell
  // of "f", followed by the empty paragraph that ends this cell.
  it.each<[string, [number, number], [number, number], string, string]>([
    ["a table into text", [0, 2], [0, 1], "x|", "x¶a¶b¶c¶d¶e¶f¶¶"],
    ["cells into another one, as a table there", [0, 0], [1, 1], "f|", "a¶¶c¶d¶e¶f¶b¶¶x¶"],
  ])("moves %s", async (_, rows, columns, target, expected) => {
    const editor = await openEditor(table(["a", "b"], ["c", "d"], ["e", "f"]) + p("x"));
    selectCells(editor, "a", rows, columns);
    const fragment = copy();
    editor.run(() => cutRanges(editorSelection.ranges));
    editor.select(target).run(() => pasteFragment(fragment));
    expect(editor.plainText).toBe(expected);
  });

  it("keeps a row with a cell that is merged with those that are cut", async () => {
    const editor = await openEditor(sketchedTable("a b / c ^ / d e") + p());
    selectCells(editor, "a", [1, 2], [0, 1]);
    editor.run(() => cutRanges(editorSelection.ranges));
    // In the sketch, "^" continues the cell above, so "b" covers the first two rows, and the last
    // two are cut. The first row has to stay with "b" although that cell reaches into the cut
    // part. The third mark is that of the paragraph below the table.
    expect(editor.plainText).toBe("a¶b¶¶");
  });

  // The fourth column names the cells to select in the target, and an empty one puts the caret in
  // the paragraph below the table. In sketches, "<" extends the cell to the left and "_" is a
  // place where a row has no cell. Rows are inserted above the row of the caret. If the column
  // borders don't match, existing cells are extended, as when "a b" goes above "x" and splits the
  // wide column into two.
  it.each<[string, string, string, string, string]>([
    ["above that of the caret", "a b / c d", "x y / z w", "w", "x y / a b / z |w"],
    ["above selected rows", "a b / c d", "x y / z w", "zw", "x y / a b / |z w"],
    ["into a wider table", "a b / c d", "x < y / z < <", "y", "a < b / x < |y / z < <"],
    ["next to a row with other cell widths", "a b / c d", "x < y / z < <", "z", "x < < y / a < b < / |z < < <"],
    ["into a narrower table", "a < b / c d e", "x / y", "y", "x < / a b / |y <"],
    [
      "with column borders between those of the table",
      "a b c / d e f",
      "x y / z _",
      "x",
      "a b < c / |x < y < / z < _ _",
    ],
    ["next to a short row", "a b / c d", "x y / z _", "x", "a b / |x y / z _"],
    ["above a short row", "a b / c d", "x y / z _", "z", "x y / a b / |z _"],
    ["next to rows that all end early", "a b c / d e f", "x y _ / z w _", "z", "x < y < _ / a b < c _ / |z < w < _"],
    ["as a separate table into a row that begins late", "a b / c d", "_ x y / z w _", "x", "_ |a¶b¶x y / z w _"],
    ["at the end of a table of the same width before the caret", "a b / c d", "x y", "", "x y / a b"],
    ["as a separate table after one of another width", "a b / c d", "x", "", "x"],
    ["of a complete table into a wider one", "a b", "x < y / z < <", "y", "a < b / x < |y / z < <"],
    ["of a complete table into a narrower one", "a < b", "x / y", "y", "x < / a b / |y <"],
    ["of a complete table at the end of another one", "a b", "x y", "", "x y"],
  ])("inserts whole rows %s, and moves the caret after them", async (_, source, target, letters, expected) => {
    // Selects the first row with all its columns. If the source has a second row, this is a part
    // of the table and may be added to a table before the caret. If it is the only row, the copy
    // is a complete table, which then stays separate from that table.
    selectCells(await openEditor(sketchedTable(source) + p()), "a", [0, 0], [0, 2]);
    const fragment = copy();
    // `openTable` selects cells by their letters, so it gets "x" if none are given, and the caret
    // is moved below the table afterwards.
    const editor = await openTable(target, letters || "x");
    if (!letters) editor.select("|end");
    editor.run(() => pasteFragment(fragment));
    expect(sketchOf(editor)).toBe(expected);
    if (!letters) expect(editor.text).toMatch(/\|end¶$/);
    expect(findFaults(editor.document)).toEqual([]);
  });

  it("inserts whole rows also across a merged cell while changes are tracked", async () => {
    await openTable("a b / c d", "ab");
    const fragment = copy();
    const editor = await openTable("x y / ^ z", "z");
    void revisionMode.isTracking;
    setTracking(true);
    editor.run(() => pasteFragment(fragment));
    // "x" covers both rows, and the new row is inserted between them. The merged cell can't
    // continue through it, so its lower part becomes a cell of its own, shown as a dot before "z".
    expect(sketchOf(editor)).toBe("x y / a b / . |z");
  });

  it("keeps the column widths of existing and of pasted rows", async () => {
    await openTable("a b c / d e f", "ac");
    const fragment = copy();
    const editor = await openTable("x y / z w", "z");
    editor.run(() => pasteFragment(fragment));
    // The tables are equally wide: 200 in these units, with borders at 100 in the target and at
    // about 67 and 133 in the copied row. Together they give the borders 67, 100, 133 and 200, and
    // thus the widths 67, 33, 33 and 67. Existing and pasted cells keep their widths by covering
    // several of these columns.
    expect(tableIn(editor).grid!.map(Math.round)).toEqual([67, 33, 33, 67]);
    editor.run(() => pasteFragment(fragment));
    // The second paste finds all borders that it needs, so the grid has four columns as before.
    // "b" covers the two narrow ones in the middle.
    expect(sketchOf(editor)).toBe("x < y < / a b < c / a b < c / |z < w <");
    const saved = new TestEditor(editor.save());
    // Compares the structure after saving and opening again, because merged cells and the grid are
    // written separately. The caret is left out, as the newly opened document doesn't have the
    // same one.
    expect(sketchOf(saved, { withCaret: false })).toBe(sketchOf(editor, { withCaret: false }));
  });

  it("restores the last row after it was cut", async () => {
    const editor = await openTable("a b / c d", "cd");
    const fragment = copy();
    editor.run(() => cutRanges(editorSelection.ranges));
    // Pastes without selecting anything in between, so it depends on where the cut leaves the
    // caret. From there, the row has to be added to the table again instead of becoming a second
    // table.
    editor.run(() => pasteFragment(fragment));
    expect(editor.text).toBe("a¶b¶c¶d¶|end¶");
  });

  // A table needs a paragraph after it for the caret. Within "xy", the paragraph is split and its
  // second half serves for that. At the end of "xy", the empty paragraph that follows is used and
  // none is added. At the end of the document there is no other paragraph, so an empty one remains
  // after the table.
  it.each([
    ["at the start of a paragraph", "|xy", "¶b¶d¶|xy¶¶z¶"],
    ["within a paragraph", "x|y", "¶x¶b¶d¶|y¶¶z¶"],
    ["at the end of a paragraph", "xy|", "¶xy¶b¶d¶|¶z¶"],
    ["in an empty paragraph", "xy¶|", "¶xy¶b¶d¶|¶z¶"],
    ["at the end of the document", "z|", "¶xy¶¶z¶b¶d¶|¶"],
  ])("moves the caret after it %s", async (_, target, expected) => {
    const editor = await openEditor(table(["a", "b"], ["c", "d"]) + p() + p("xy") + p() + p("z"));
    // Selects the second column of both rows, which makes the copy a table with the cells "b" and
    // "d". The original stays unchanged, so the expected text begins with its four cells.
    selectCells(editor, "a", [0, 1], [1, 1]);
    const fragment = copy();
    editor.select(target).run(() => pasteFragment(fragment));
    expect(editor.text).toBe(`a¶b¶c¶d¶${expected}`);
  });

  it("inserts an empty paragraph between it and the next clause or heading", async () => {
    const styles = `<w:styles><w:style w:type="paragraph" w:default="1" w:styleId="a"><w:name w:val="Normal"/></w:style>
      <w:style w:type="paragraph" w:styleId="h"><w:name w:val="Head"/><w:next w:val="a"/></w:style></w:styles>`;
    // Both paragraphs are numbered and have a style that is followed by normal text. The paragraph
    // after the pasted table is therefore such a clause, and putting the caret there would
    // continue in its number. The saved empty paragraph has no properties, so it takes over
    // neither the style nor the number.
    const clause = `<w:pStyle w:val="h"/>${item(1)}`;
    const editor = await openEditor(table(["a"]) + p("x", clause) + p("y", clause), { ...mixedDocumentParts, styles });
    selectCells(editor, "a", [0, 0], [0, 0]);
    const fragment = copy();
    editor.select("x|").run(() => pasteFragment(fragment));
    expect(editor.text).toBe("a¶x¶a¶|¶y¶");
    expect(editor.savedBody).toContain("</w:tbl><w:p/><w:p><w:pPr>");
  });
});

describe("moving text", () => {
  const move = (editor: TestEditor, source: string, target: string) => {
    // The target is selected first and kept as a position, because the selection has to be on the
    // source when the text is moved.
    editor.select(target);
    const position = editorSelection.caret!;
    editor.select(source).run(() => moveTextRange(position, editorSelection.ranges));
  };

  /** Returns the saved text with signs for the markers of bookmarks and comments. */
  const marksIn = (editor: TestEditor) => {
    // Start and end markers are separate elements without content, so they are mapped by their
    // names, and paragraphs by their closing tags. Other tags are removed. An empty paragraph that
    // is saved as a single self-closing tag leaves no sign, as it has no closing tag.
    const signs = { bookmarkStart: "[", bookmarkEnd: "]", commentRangeStart: "(", commentRangeEnd: ")", "/p": "¶" };
    return editor.savedBody.replace(/<(\/?)w:(\w+)[^>]*>/g, (_, slash, tag) => signs[`${slash}${tag}` as "/p"] ?? "");
  };

  it.each([
    ["down into a restarted list", "[b¶]", "|d", "a1 c1 b2 d2 x e2"],
    ["up from a restarted list", "[d¶]", "a|", "a1 d1 b1 c1 x e2"],
    ["from the end of the document", "[e]", "|b", "a1 e1 b1 c1 d2 x"],
  ])("lets a list item join the other list when it moves %s", async (_, source, target, expected) => {
    // The second list shares the definition of the first but starts at 1 again. The items look
    // alike, so the test reads the list ids from the saved XML instead of the labels.
    const restarted = `<w:num w:numId="2"><w:abstractNumId w:val="0"/><w:lvlOverride w:ilvl="0">
      <w:startOverride w:val="1"/></w:lvlOverride></w:num></w:numbering>`;
    const numbering = mixedDocumentParts.numbering!.replace("</w:numbering>", restarted);
    const lists = [..."abc"].map((text) => p(text, item(1))).join("") + p("d", item(2)) + p("x") + p("e", item(2));
    const editor = await openEditor(lists, { numbering });
    move(editor, source, target);
    // Describes each paragraph by its letter and the id of its list, such as "b2". In the first
    // case "b" moves from the first list to the position before "d" and takes over id 2, while "a"
    // and "c" keep 1.
    const listed = editor.savedBody.split("</w:p>").map((xml) => {
      const list = xml.includes('<w:numId w:val="2"') ? 2 : xml.includes("<w:numId") ? 1 : "";
      return `${/<w:t>(\w)/.exec(xml)?.[1] ?? ""}${list}`;
    });
    expect(listed.join(" ").trim()).toBe(expected);
  });

  it("keeps a paragraph next to a table", async () => {
    const editor = await openEditor(p("ab") + table(["s", "t"]) + p());
    // Removes the empty paragraph below the table, which makes "ab" the only one outside it. When
    // that is moved into a cell, an empty paragraph has to stay in its place, so that the document
    // doesn't consist of a table alone.
    editor.document.sections[0]!.lastChild!.removeSelf();
    move(editor, "[ab¶]", "t|");
    expect(editor.text).toBe("¶s¶t¶[ab]¶");
  });

  // The brackets in the expected text show that the moved text is selected afterwards. For
  // "a[b¶m¶c]d", the remains join to "ad", and the target is split: "x" gets "b", "m" stays a
  // paragraph of its own, and "c" comes before "y". If the target is inside the selection, nothing
  // changes.
  it.each([
    ["text to the end of its paragraph", p("abcdef"), "ab[cd]", "f|", "abef[cd]¶"],
    ["nothing if the target is inside the selection", p("abcdef"), "ab[cd]", "c|d", "ab[cd]ef¶"],
    ["a paragraph", p("one") + p("two") + p("x"), "[two¶]", "|one", "[two¶]one¶x¶"],
    ["the last paragraph", p("one") + p("two"), "[two¶]", "|one", "[two¶]one¶"],
    ["the last paragraphs into other text", p("one") + p("two") + p("x"), "[two¶x¶]", "o|ne", "o[two¶x¶]ne¶"],
    ["parts of paragraphs", p("ab") + p("m") + p("cd") + p("xy"), "a[b¶m¶c]d", "x|y", "ad¶x[b¶m¶c]y¶"],
    ["text within its first paragraph", p("ab") + p("cd"), "a[b¶c]d", "|ab", "[b¶c]ad¶"],
    ["text within its last paragraph", p("ab") + p("cde"), "a[b¶c]d", "d|e", "ad[b¶c]e¶"],
    ["text into a cell", p("one two") + table(["x"]) + p(), "[one ]", "|x", "two¶[one ]x¶¶"],
    [
      "text onto placeholder text, which it replaces",
      p(run("one ") + placeholderControl(run("Name"))),
      "[one]",
      "Na|me",
      " [one]¶",
    ],
  ])("moves %s", async (_, body, source, target, expected) => {
    const editor = await openEditor(body);
    move(editor, source, target);
    expect(editor.text).toBe(expected);
  });

  // Spaces are adjusted at both places. Dragging "two" out of "one two three." removes one of the
  // two spaces that would meet there, and adds one before the word at its new position. The single
  // letter "w" is only part of a word, so no space is added or removed for it.
  it.each([
    ["to the end", "one [two] three.", "three|", false, "one three [two]."],
    ["to the beginning", "one two [three].", "|one", false, "[three] one two."],
    ["after a comma", "[one] two, three.", "two,|", false, "two, [one] three."],
    ["as a copy", "one [two] three", "|three", true, "one two [two] three"],
    ["and none within a word", "one t[w]o three", "|three", false, "one to [w]three"],
  ])("leaves one space between words that are dragged %s", async (_, source, target, isCopy, expected) => {
    // The text must be the same whether or not changes are tracked. With tracking, the deleted
    // original is still there after the drop, so the result is compared once all changes are
    // accepted. The brackets are stripped then, because the selection isn't part of that check.
    for (const tracks of [false, true]) {
      const editor = await openEditor(p(source.replace(/[[\]]/g, "")));
      void revisionMode.isTracking;
      setTracking(tracks);
      const position = editor.select(target) && editorSelection.caret!;
      editor.select(source).run(() => dropContent(position, editorSelection.ranges, isCopy));
      if (tracks) resolveAll("accept");
      else expect(editor.text).toBe(`${expected}¶`);
      expect(editor.plainText).toBe(`${expected.replace(/[[\]]/g, "")}¶`);
      commandManager.undo();
      // Accepting the changes is a step of its own, so with tracking the first undo reverts that
      // and the second the move.
      if (tracks) commandManager.undo();
      expect(editor.plainText).toBe(`${source.replace(/[[\]]/g, "")}¶`);
    }
  });

  it("inserts an empty paragraph without a list number after a table that would end the document", async () => {
    const editor = await openEditor(p("a") + table(["b"]) + p("c", item(1)), mixedDocumentParts);
    move(editor, "[c¶]", "|a");
    expect(editor.text).toBe("[c¶]a¶b¶¶");
    // The moved item keeps its number, and the empty paragraph that now ends the document must not
    // inherit one from the paragraph whose place it takes.
    expect(count(editor.savedBody, "<w:numPr>")).toBe(1);
  });

  it("includes text that another user inserts before the command was loaded", async () => {
    service.mock(documentFocus, { hasFocus: false } as never);
    const editor = await openEditor(p("one two") + p("xy"));
    const target = editor.select("x|y") && editorSelection.caret!;
    editor.select("[one]");
    // The promise isn't awaited yet, so the insertion below happens while the operation is still
    // waiting for its command. Both the dragged text and the target are changed in the meantime.
    const dropped = dropSelected(target, false);
    command({ actionName: "typeText" }, () => {
      // Inserts after the first character of both texts: inside "one", which makes the dragged
      // text "o123ne", and exactly at the target between "x" and "y".
      for (const { node } of [editorSelection.first.from, target]) edit().insertText(node as TextNode, 1, "123");
    })();
    await dropped;
    // The text that was inserted into the selection is moved along. At the target, both were
    // inserted at the same position, so either order is accepted.
    expect(editor.text).toMatch(/^two¶(x \[o123ne\] 123y|x123 \[o123ne\] y)¶$/);
  });

  // The signs "<" and ">" stand for the bounds of the control. Moving a part of its paragraphs
  // takes them out and leaves the control with the others, whereas moving all of them takes the
  // control along instead of leaving it empty.
  it.each([
    ["out of the control, which keeps the others", "[b¶]", "|e", "<a¶c¶>d¶b¶e¶"],
    ["within the control", "[b¶]", "|a", "<b¶a¶c¶>d¶e¶"],
    ["with all others in the control", "[a¶b¶c¶]", "|e", "d¶<a¶b¶c¶>e¶"],
  ])("handles content controls when moving a paragraph %s", async (_, source, target, expected) => {
    const control = `<w:sdt><w:sdtPr><w:id w:val="5"/></w:sdtPr><w:sdtContent>${p("a") + p("b") + p("c")}</w:sdtContent></w:sdt>`;
    const editor = await openEditor(control + p("d") + p("e"));
    move(editor, source, target);
    const signs = { sdtContent: "<", "/sdtContent": ">", "/p": "¶" };
    const text = editor.savedBody.replace(/<(\/?w:\w+)[^>]*>/g, (_, tag) => signs[tag.replace("w:", "") as "/p"] ?? "");
    expect(text).toBe(expected);
  });

  it("moves comments with the text", async () => {
    const editor = await openEditor(p(commented(run("one")) + run(" two")), mixedDocumentParts);
    const [thread] = editor.document.comments.collection;
    move(editor, "[one]", "two|");
    // The node before the comment's range is " two" with its 4 characters, so the range now begins
    // directly before the moved word.
    expect([editor.text, thread!.range!.prevSibling!.length]).toEqual([" two[one]¶", 4]);
  });

  it.each([
    ["dragged", move],
    [
      "cut and pasted",
      (editor: TestEditor, source: string, target: string) => {
        const fragment = editor.select(source) && copy();
        cutRanges(editorSelection.ranges);
        editor.select(target).run(() => pasteFragment(fragment));
      },
    ],
  ])("keeps a comment with the text that is left of a partly deleted phrase when that is %s", async (_, act) => {
    // The comment covers three letters, of which the outer two are already marked as deleted. If
    // it stayed with them after "b" is moved, it would vanish or lose its text as soon as the
    // deletions are accepted. It has to end up around "b", whether or not the selection includes
    // the deleted "a".
    const phrase = commented(del(run("a"), "Boris") + run("b") + del(run("c"), "Boris"));
    for (const tracks of [false, true]) {
      for (const source of ["a[b]c", "[ab]c"]) {
        const editor = await openEditor(p("x") + p(phrase + run("y")), mixedDocumentParts);
        void revisionMode.isTracking;
        setTracking(tracks);
        act(editor, source, "x|");
        resolveAll("accept");
        expect(marksIn(editor)).toBe("x(b)¶y¶");
      }
    }
  });

  // The comment also covers the space next to the word, which the drop may remove or add
  // elsewhere. Without the surrounding spaces, the node that follows the start of the comment has
  // to be "one" at its new place.
  it.each([
    [p(commented(run("one ")) + run("two")), "two|"],
    [p(run("two") + commented(run(" one"))), "|two"],
  ])("moves a comment on dragged words and a space with the words", async (body, target) => {
    for (const tracks of [false, true]) {
      const editor = await openEditor(body, mixedDocumentParts);
      void revisionMode.isTracking;
      setTracking(tracks);
      const position = editor.select(target) && editorSelection.caret!;
      editor.select("[one]").run(() => dropContent(position, editorSelection.ranges, false));
      if (tracks) resolveAll("accept");
      const [thread] = editor.document.comments.collection;
      expect([editor.plainText.trim(), (thread!.range!.nextSibling as TextNode).value.trim()]).toEqual([
        target.startsWith("|") ? "one two¶" : "two one¶",
        "one",
      ]);
    }
  });

  it.each([
    ["accept", "two¶[o-ne¶]x¶"],
    ["reject", "|o-ne¶two¶x¶"],
  ] as const)(
    "is recorded as a deletion and an insertion while changes are tracked (%s)",
    async (decision, expected) => {
      const editor = await openEditor(p(run("o") + ins(run("-"), "Boris") + run("ne")) + p("two") + p("x"));
      void revisionMode.isTracking;
      setTracking(true);
      move(editor, "[o-ne¶]", "|x");
      // The hyphen is an insertion by another user. It is part of the moved text, but at the
      // original position it is no longer shown, while the other letters stay there as a deletion.
      // Rejecting has to bring the hyphen back as well.
      expect(editor.text).toBe("one¶two¶[o-ne¶]x¶");
      // The deletion and the insertion are resolved by one decision on the first group.
      resolveGroup(revisionGroups.groups[0]!, decision);
      expect(editor.text).toBe(expected);
    },
  );

  it.each([
    ["accept", "one¶[x¶]two¶"],
    ["reject", "one¶|two¶x¶"],
  ] as const)(
    "ends the document with the previous paragraph after a tracked move of the last one was accepted (%s)",
    async (decision, expected) => {
      const editor = await openEditor(p("one") + p("two") + p("x"));
      void revisionMode.isTracking;
      setTracking(true);
      move(editor, "[x¶]", "|two");
      // The original "x" at the end is still there as a deletion. Accepting it must also remove
      // the paragraph itself, so that the document ends with "two" and not with an empty
      // paragraph.
      expect(editor.text).toBe("one¶[x¶]two¶x¶");
      resolveGroup(revisionGroups.groups[0]!, decision);
      expect(editor.text).toBe(expected);
    },
  );

  it.each([
    ["accept", "[a](b)(de)¶x¶y¶"],
    ["reject", "x¶[a](b)c(e)¶y¶"],
  ] as const)(
    "moves bookmarks and comments to the remaining text after a tracked move was resolved (%s)",
    async (decision, expected) => {
      // Mixes the kinds of content that a move has to carry: a bookmark, a comment, a deletion and
      // an insertion by another user, and a link. Accepting removes "c" and keeps "d", while
      // rejecting does the reverse, so the expected texts differ in these letters too.
      const rest = commented(run("b")) + del(run("c"), "Boris") + ins(run("d"), "Boris") + link("e");
      const body = p("x") + p(bookmark(run("a")) + rest) + p("y");
      // Resolving everything at once and resolving the move before the rest have to give the same
      // result, although the changes are then handled in another order.
      for (const resolve of [() => resolveAll(decision), () => resolveGroup(revisionGroups.groups[0]!, decision)]) {
        const editor = await openEditor(body, mixedDocumentParts);
        void revisionMode.isTracking;
        setTracking(true);
        move(editor, "[abcde¶]", "|x");
        // The moved text is at the start of the document, so the offsets 3 to 5 cover "de" in it.
        // If the move is rejected, this new comment has to go to the original text, where only "e"
        // is left of the two letters.
        editor.selectAt(3, 5).run(() => addComment(findCommentTarget(), "New"));
        resolve();
        resolveAll(decision);
        expect(marksIn(editor)).toBe(expected);
      }
    },
  );

  // During a tracked move the commented text exists twice, and both places belong to one thread.
  // Each case ends the move's double state or adds to it: by deleting the thread, deleting the
  // moved text, moving the original once more, or copying it. The copy is plain text, so it
  // doesn't bring a comment along.
  it.each([
    ["is deleted with both texts", () => deleteComment(commentStore.threads[0]!), "xb¶abc¶y¶"],
    [
      "returns to the original text when the moved text is deleted",
      (editor: TestEditor) => {
        setTracking(false);
        editor.select("[xb¶]").run(deleteBackward);
      },
      "a(b)c¶y¶",
    ],
    ["moves with the original text", (editor: TestEditor) => move(editor, "[abc¶]", "y|"), "x(b)¶a(b)c¶y¶a(b)c¶"],
    [
      "isn't copied with the text around the original",
      (editor: TestEditor) => {
        const fragment = editor.select("[abc]") && copy();
        editor.select("y|").run(() => pasteFragment(fragment));
      },
      "x(b)¶a(b)c¶yac¶",
    ],
  ])("keeps one comment thread for text that is moved as a tracked change: it %s", async (_, act, expected) => {
    const editor = await openEditor(p("x") + p(run("a") + commented(run("b")) + run("c")) + p("y"), mixedDocumentParts);
    service.instantiate(commentStore);
    void revisionMode.isTracking;
    setTracking(true);
    move(editor, "a[b]c", "x|");
    act(editor);
    editor.select("|y");
    expect(marksIn(editor)).toBe(expected);
    // The number of ranges doesn't matter: there may be three places with the comment but still
    // one thread. If the expected text has no comment signs, the thread has to be gone as well.
    expect(commentStore.threads.length).toBe(expected.includes("(") ? 1 : 0);
  });

  it("keeps a line break and a tab at their original position after they were moved as a tracked change", async () => {
    const editor = await openEditor(p("<w:r><w:t>a</w:t><w:br/><w:tab/><w:t>b</w:t></w:r>") + p("c"));
    void revisionMode.isTracking;
    setTracking(true);
    move(editor, "[a↵\tb]", "c|");
    // The original comes first in the document and the moved text second, so each pair has to be a
    // break followed by a tab. The id attribute is removed before comparing, as its value isn't
    // part of the check.
    const marks = editor.savedBody.match(/<w:(br|tab)[^>]*>/g)!.map((mark) => mark.replace(/ qix:_id="[^"]*"/, ""));
    expect(marks).toEqual(["<w:br/>", "<w:tab/>", "<w:br/>", "<w:tab/>"]);
  });

  it("keeps a note after a tracked move was accepted", async () => {
    const editor = await openEditor(p(run("one") + note + run(" two")), mixedDocumentParts);
    void revisionMode.isTracking;
    setTracking(true);
    move(editor, "[one◻]", "two|");
    resolveAllRevisions("accept");
    // Accepting removes the original reference to the note. The note of the moved text has to
    // survive that, so the two must not depend on each other.
    expect(editor.plainText).toBe(" twoone◻¶");
  });
});
