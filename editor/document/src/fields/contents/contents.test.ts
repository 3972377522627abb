/*
 * Opens small documents built from XML, lays them out, and checks how a table of contents is
 * inserted, updated, restyled, dragged into and tracked. The helpers follow one path: openPages
 * gives the shared view a builder for the new document, then insertAt or updateAt selects a place
 * and waits for the page numbers. Results are compared as text, where ¶ ends a paragraph, a tab
 * precedes the page number and | is the caret, or as saved XML where formatting matters. An
 * unchanged undo point shows that an update changed nothing.
 */
import "@zorvy/mapper/testing";
import { LayoutBuilder } from "@zorvy/core";
import { toastStore } from "@zorvy/design-system/core";
import { service } from "@zorvy/signals";
import { TextIdentity, TocIdentity, type TocNode } from "@zorvy/zizove";
import type { AdditionalParts } from "@zorvy/zizove/testing";
import { describe, expect, onTestFinished, test } from "vitest";
import { copyContentTo, moveTextRange } from "../../clipboard/drag/moveTextRange.ts";
import { commandManager } from "../../editing/CommandManager.ts";
import { insertPictureFromAsset } from "../../pictures/insertion/insertPictureFromAsset.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { openEditor, type TestEditor } from "../../testing/index.ts";
import { readableContentOf } from "../../testing/readableContentOf.ts";
import { sampleImage } from "../../testing/sampleImage.ts";
import { bookmark, field, link, p, run } from "../../testing/xml.ts";
import { revisionMode, setTracking } from "../../tracking/RevisionMode.ts";
import { resolveAllRevisions } from "../../tracking/resolveRevisions.ts";
import { deleteBackward } from "../../typing/handleDeletionKeys.ts";
import { insertBreak, typeText } from "../../typing/typeText.ts";
import { documentView } from "../../view/DocumentView.ts";
import { correctPageNumbers, selectedFields, updateFields, updateSelectedFields } from "../updateFields.ts";
import { entryParagraphsOf, tocLevelOf } from "./entries.ts";
import { insertContents } from "./insertContents.ts";
import { applyTocSettings } from "./settings/applyTocSettings.ts";
import { detectTocPreset, getTocSettings, tocPresets } from "./settings/tocSettings.ts";
import { buildTocSwitches } from "./settings/tocSwitches.ts";

const heading = (content: string, level = 1, more = "") => p(content, `<w:pStyle w:val="Heading${level}"/>${more}`);
const NEW_PAGE = "<w:pageBreakBefore/>";
/**
 * A page 5000 twips high is 250 points, room for few lines, so a dozen entries are enough to push
 * headings to later pages.
 */
const section = (numbering: string) =>
  `<w:sectPr><w:pgSz w:w="9000" w:h="5000"/><w:pgNumType ${numbering}/></w:sectPr>`;
const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
/**
 * Leaves the field open. The caller adds the old result and the end mark, which may come in a
 * later paragraph, so that a field can span several.
 */
const begin = (instruction: string) =>
  `${mark("begin")}<w:r><w:instrText>${instruction}</w:instrText></w:r>${mark("separate")}`;

/**
 * Page numbers come from the layout, so this waits until it is done. The builder's removal is
 * registered before the wait, so that it is destroyed even if the layout fails.
 */
async function openPages(body: string, parts?: AdditionalParts): Promise<TestEditor> {
  const editor = await openEditor(body, parts);
  const builder = (documentView.builder = new LayoutBuilder(editor.document));
  builder.runInit();
  onTestFinished(() => builder.destroy());
  await builder.whenLaidOut();
  return editor;
}

/**
 * The insertion itself can move the headings, so the page numbers are right only after the second
 * step. The first step runs before the await, so it is already done when the caller gets the
 * promise.
 */
async function insertAt(editor: TestEditor, caret: string): Promise<TocNode> {
  editor.select(caret);
  const contents = insertContents()!;
  await correctPageNumbers([contents]);
  return contents;
}

/**
 * A pattern such as "O|ne" hits the entry, because the table stands above the heading with the
 * same words. To reach the heading, tests include its neighbours, as in "text¶One|".
 */
function updateAt(editor: TestEditor, selection: string): Promise<void> {
  editor.select(selection);
  return updateFields(selectedFields());
}

describe("inserting a table of contents", () => {
  // A caret inside a paragraph splits it, so "a|b" ends up as "a", the entries and "b". At the end
  // of the last paragraph, an empty one is left below the table for the caret. An empty paragraph
  // with the caret stays, below the table.
  test.each([
    ["|One¶ab", "One\t1¶|One¶ab¶"],
    ["One|¶ab", "One¶One\t1¶|ab¶"],
    ["a|b", "One¶a¶One\t1¶|b¶"],
    ["ab|", "One¶ab¶One\t1¶|¶"],
    ["|¶One", "One\t1¶|¶One¶ab¶", p()],
  ])("puts it next to the caret at %j", async (caret, expected, above = "") => {
    const editor = await openPages(above + heading("One") + p("ab"));
    editor.select(caret).run(insertContents);
    expect(editor.text).toBe(expected);
    // The entry repeats the words of the heading but must not count as a heading itself.
    expect(editor.document.paragraphs.headings).toHaveLength(1);
  });

  test("lists paragraphs that have an outline level but no heading style", async () => {
    // The file counts outline levels from 0, so this is a paragraph of the first level.
    const editor = await openPages(p("One", '<w:outlineLvl w:val="0"/>') + p("ab"));
    editor.select("|One").run(insertContents);
    expect(editor.plainText).toBe("One\t1¶One¶ab¶");
  });

  // The content never lands in the cell. A copy joins the start of "ab" and leaves the source
  // "xOldy" in place, while a move leaves just one "xOldy".
  test.each([
    ["inserted", () => insertContents(), /form.*One\t1¶ab¶xOldy¶$/],
    ["copied", copyContentTo, /form.*xOldyab¶xOldy¶$/],
    ["moved", moveTextRange, /form¶xOldyab¶$/],
  ])("puts it after a table whose cell is in a content control if it is %s there", async (_, put, expected) => {
    const cell = `<w:sdt><w:sdtContent><w:tc>${p("form")}</w:tc></w:sdtContent></w:sdt>`;
    const contents = `<w:p>${run("x")}${begin("TOC")}${run("Old")}${mark("end")}${run("y")}</w:p>`;
    const editor = await openPages(`${heading("One")}<w:tbl><w:tr>${cell}</w:tr></w:tbl>${p("ab")}${contents}`);
    editor.select("fo|rm");
    // Read now, because selecting the source below replaces the caret.
    const target = editorSelection.caret!;
    editor.select("[xOldy]");
    const { ranges } = editorSelection;
    // The caret returns to the cell because insertContents takes no target and works at the
    // selection, whereas the other two use the arguments.
    editor.select("fo|rm").run(() => put(target, ranges));
    expect(editor.text.replace(/[[\]|]/g, "")).toMatch(expected);
  });

  test("uses the page numbers from after its insertion has moved the headings, in one undo step", async () => {
    const titles = Array.from({ length: 12 }, (_, index) => `Title ${index}`);
    const editor = await openPages(titles.map((title) => heading(title)).join("") + section(""));
    const start = editor.state;
    await insertAt(editor, "|Title 0");
    // Looks the heading up by node, not by text, since its entry has the same words.
    const pageOf = (heading: object) =>
      documentView.layout.pages.find((page) => page.columns[0]!.blocks.some(({ node }) => node === heading))!.number;
    const { headings } = editor.document.paragraphs;
    // Without this the test could pass with the old numbers, as it proves that the entries have
    // pushed even the first heading off page 1.
    expect(pageOf(headings[0]!)).toBeGreaterThan(1);
    expect(editor.plainText.split("¶", 12)).toEqual(
      titles.map((title, index) => `${title}\t${pageOf(headings[index]!)}`),
    );
    // One undo must revert both the insertion and the later correction of the page numbers.
    commandManager.undo();
    expect(editor.state).toEqual(start);
  });

  test("leaves no field in the text below after its entries are deleted", async () => {
    const editor = await openPages(heading("One") + heading("Two"));
    await insertAt(editor, "|One");
    // The "One" after the bracket isn't selected. It ties the end of the selection to the start of
    // the first heading.
    editor.select("[One\t1¶Two\t1¶]One");
    deleteBackward();
    // The empty list shows that the field itself is gone, not only its visible entries.
    expect([editor.plainText, [...editor.document.tocs]]).toEqual(["One¶Two¶", []]);
  });

  test("updates no page numbers after it was undone", async () => {
    const editor = await openPages(heading("One"));
    // Not awaited, so that the undo comes between the insertion and the correction of its page
    // numbers.
    const inserted = insertAt(editor, "|One");
    commandManager.undo();
    await inserted;
    // A late correction would be a new change after the undo, so redo must still be possible.
    expect([editor.plainText, commandManager.canRedo]).toEqual(["One¶", true]);
  });
});

describe("content put into a table of contents", () => {
  const entries = (end: string) => `<w:p>${begin("TOC")}${run("One")}</w:p>${p("Two")}${p(`${run("Three")}${end}`)}`;
  // The field ends in the paragraph of its last entry, whereas in the next variant it ends in an
  // otherwise empty paragraph below.
  const same = entries(mark("end"));
  const own = `${entries("")}<w:p>${mark("end")}</w:p>`;

  // None of the old entries matches the only heading, "Title", so the update replaces them all and
  // would take the dragged content along if it counted as an entry. A word dropped into "Two"
  // therefore becomes a paragraph of its own below the new entry.
  test.each([
    ["a word", "[ab]", "T|wo", same, "Title\t1¶ab¶x¶cd¶Title¶"],
    ["a paragraph", "[ab¶]", "|Two", same, "Title\t1¶ab¶x¶cd¶Title¶"],
    ["paragraphs", "[ab¶c]d", "Three|", own, "Title\t1¶¶ab¶c¶x¶d¶Title¶"],
    ["a paragraph at the line where it ends", "[ab¶]", "Three¶|", own, "Title\t1¶ab¶x¶cd¶Title¶"],
    ["a paragraph before it", "[ab¶]", "|One", own, "ab¶Title\t1¶¶x¶cd¶Title¶"],
  ])("remains when it is updated: %s", async (_, source, target, contents, expected) => {
    const editor = await openPages(`${contents}${p("x")}${p("ab")}${p("cd")}${heading("Title")}`);
    // The select call returns the editor, so && merely reads the caret after the selection has
    // changed. The target is read before the source is selected, which moves the caret.
    const position = editor.select(target) && editorSelection.caret!;
    const { ranges } = editor.select(source) && editorSelection;
    editor.run(() => moveTextRange(position, ranges));
    await updateFields([...editor.document.tocs].filter(TocIdentity.is));
    expect(editor.plainText).toBe(expected);
  });

  test("leaves the table as it was if a word was dragged to the line where it ends and that is rejected", async () => {
    const editor = await openPages(`${own}${p("ab cd")}`);
    // The value is discarded, only the access matters.
    void revisionMode.isTracking;
    setTracking(true);
    const original = readableContentOf(editor.document);
    const position = editor.select("Three¶|") && editorSelection.caret!;
    const { ranges } = editor.select("[ab] cd") && editorSelection;
    editor.run(() => moveTextRange(position, ranges));
    // Makes sure that the drag did reach the last line, as otherwise the comparison after the
    // rejection would prove nothing.
    expect(editor.plainText).toContain("Three¶ab¶");
    resolveAllRevisions("reject");
    expect(readableContentOf(editor.document)).toBe(original);
  });

  test("remains when it is updated: a picture", async () => {
    const editor = await openPages(`${same}${heading("Title")}`);
    editor.select("T|wo").run(() => insertPictureFromAsset({ asset: sampleImage, width: 60, height: 40 }));
    await updateFields([...editor.document.tocs].filter(TocIdentity.is));
    // The picture, shown as ◻, was inside the entry "Two", which is gone, and now has its own
    // paragraph.
    expect(editor.plainText).toBe("Title\t1¶◻¶Title¶");
  });
});

describe("updating a table of contents", () => {
  test("supports Roman numerals, restarted numbering, chapter numbers and a page break in a heading", async () => {
    const item = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>';
    // The list starts at 7, so the heading "Annex" gets the number "7.", which also serves as the
    // chapter number in its page number.
    const numbering = `<w:numbering><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="7"/><w:numFmt w:val="decimal"/>
      <w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
    // Section properties in a paragraph apply to the section that ends there. So "Preface" is on
    // the second page of a Roman section, ii, "Body" starts at 5, and "Annex" is on page 1 of
    // chapter 7, written 7.1.
    const editor = await openPages(
      p("start") +
        heading("Preface", 1, NEW_PAGE + section('w:fmt="lowerRoman"')) +
        heading("Body", 2, section('w:start="5"')) +
        heading("Annex", 1, item) +
        section('w:start="1" w:chapStyle="1" w:chapSep="period"'),
      { numbering },
    );
    await insertAt(editor, "|start");
    expect(editor.plainText).toMatch(/^Preface\tii¶Body\t5¶7\. Annex\t7\.1¶start/);
    for (const caret of ["start¶|Preface", "Preface¶|Body"]) editor.select(caret).run(() => insertBreak("page"));
    // The layout hasn't processed the page breaks yet.
    await updateAt(editor, "Pre|face");
    // The two breaks move "Preface" from ii to iii and "Body" from 5 to 6. "Annex" stays at 7.1
    // because its section restarts the count.
    expect(editor.plainText).toMatch(/^Preface\tiii¶Body\t6¶7\. Annex\t7\.1¶start/);
  });

  test("changes no correct entries, updates those of changed headings, and removes empty paragraphs between them", async () => {
    // "Deep" has level 4 and gets no entry, as the expected texts below show.
    const editor = await openPages(p("text") + heading("One") + heading("Two", 2) + heading("Deep", 4));
    await insertAt(editor, "|text");
    const point = commandManager.currentPoint;
    await updateAt(editor, "O|ne");
    expect(commandManager.currentPoint).toBe(point);
    // The tab in the pattern picks the entry, as the heading has none. The line break leaves an
    // empty paragraph between the entries.
    editor.select("|Two\t").run(() => typeText("\n"));
    await updateAt(editor, "O|ne");
    expect(editor.text).toMatch(/^\|One\t1¶Two\t1¶text/);
    editor.select("Two|¶Deep").run(() => typeText("\tmore"));
    await updateAt(editor, "O|ne");
    expect(editor.text).toMatch(/^\|One\t1¶Two\tmore\t1¶text/);
    // The tab from the heading needs a stop of its own on the left, before the one with dots for
    // the page number.
    expect(editor.savedBody).toMatch(/"TOC2"\/><w:tabs><w:tab w:val="(left|start)"[^>]*><w:tab [^>]*w:leader="dot"/);
  });

  test("sets a tab stop within the line for a tab after text of several lines", async () => {
    const editor = await openPages(p("text") + heading("One"));
    editor.select("One|").run(() => typeText(` ${"word ".repeat(200)}\tmore`));
    await insertAt(editor, "|text");
    // One stop is for the tab in the heading, one for the page number. Measured as a single line,
    // the 1000 characters before the tab would put the first far beyond 15,000 twips.
    const stops = [...editor.savedBody.matchAll(/<w:tab [^>]*w:pos="(\d+)"/g)].map(([, pos]) => Number(pos));
    expect([stops.length, Math.max(...stops) < 15_000]).toEqual([2, true]);
  });

  test("keeps the entries of other headings, and removes a link that was split into two paragraphs", async () => {
    const editor = await openPages(p("text") + heading("One") + heading("Two") + heading("Three"));
    const contents = await insertAt(editor, "|text");
    // An entry that is kept still has the same text node, so equal ids show which entries were not
    // written anew.
    const words = () => entryParagraphsOf(contents).map(({ children }) => [...children].find(TextIdentity.is)!._id);
    const old = words();
    editor.select("Two|¶Three").run(() => typeText("!"));
    await updateAt(editor, "O|ne");
    expect(words().map((id) => old.includes(id))).toEqual([true, false, true]);
    // Splits the entry within its link, so that each half holds a part of it.
    editor.select("T|wo!\t").run(() => typeText("\n"));
    await updateAt(editor, "O|ne");
    expect(editor.plainText).toMatch(/^One\t1¶Two!\t1¶Three\t1¶text/);
    // One link for each heading: a remnant of the split one would make a fourth.
    expect(editor.savedBody.match(/HYPERLINK/g)).toHaveLength(3);
  });

  test("works from anywhere in the document", async () => {
    const editor = await openPages(p("text") + heading("One"));
    await insertAt(editor, "|text");
    // The caret is now in the heading, outside any field, yet the table is updated and the caret
    // stays where it was.
    editor.select("text¶One|").run(() => typeText("!"));
    await updateSelectedFields();
    expect(editor.text).toBe("One!\t1¶text¶One!|¶");
  });

  test("changes nothing if links and page numbers are turned off and all entries are correct", async () => {
    const editor = await openPages(p("text") + heading("One") + heading("Two"));
    const contents = await insertAt(editor, "|text");
    // This already rewrites the entries, so the update that follows has nothing left to do and
    // must not add an undo step.
    applyTocSettings(contents, { hyperlinks: false, showPageNumbers: false });
    const point = commandManager.currentPoint;
    await updateFields([contents]);
    expect([editor.plainText, commandManager.currentPoint]).toEqual(["One¶Two¶text¶One¶Two¶", point]);
  });

  test("records revisions while changes are tracked", async () => {
    const editor = await openPages(p("text") + heading("One") + heading("Two", 2));
    const contents = await insertAt(editor, "|text");
    // Typed before tracking starts, so rejecting the revisions later restores the old entry but
    // leaves the heading as "One!".
    editor.select("text¶One|").run(() => typeText("!"));
    service.instantiate(revisionMode);
    setTracking(true);
    await updateFields([contents]);
    const point = commandManager.currentPoint;
    // Entries that are only marked as deleted must not look like wrong ones, or each further
    // update would record more revisions.
    await updateFields([contents]);
    expect([commandManager.currentPoint, toastStore.has("untracked-change")]).toEqual([point, false]);
    resolveAllRevisions("reject");
    expect(editor.plainText).toMatch(/^One\t1¶Two\t1¶text/);
    // Takes back the rejection, so that the same revisions can be accepted instead.
    commandManager.undo();
    resolveAllRevisions("accept");
    expect(editor.plainText).toMatch(/^One!\t1¶Two\t1¶text/);
    expect(entryParagraphsOf(contents).map(tocLevelOf)).toEqual([1, 2]);
  });

  const old = begin('TOC \\o "1-3"') + run("old");
  // Text that shares a paragraph with the field gets its own, above or below the entries. In the
  // last case the section after the break starts on a new page by default, since the continuous
  // type belongs to the section before it, so the heading is on page 2.
  test.each([
    ["between other text", p(run("a") + old + mark("end") + run("b")), "a¶One\t1¶b¶One¶"],
    ["and keeps the empty paragraph in which they end", p(old) + p("older") + p(mark("end")), "One\t1¶¶One¶"],
    [
      "that end in the next section",
      p(old, '<w:sectPr><w:type w:val="continuous"/></w:sectPr>') + p(mark("end") + run("b")),
      "One\t2¶b¶One¶",
    ],
  ])("rebuilds entries %s", async (_, body, expected) => {
    const editor = await openPages(body + heading("One"));
    await updateAt(editor, "o|ld");
    expect(editor.plainText).toBe(expected);
  });

  test.each([
    ["no tab stop", "", 6000],
    ["a tab stop beyond the margin", '<w:tab w:val="right" w:pos="9500"/>', 6000],
    ["only a tab stop for heading numbers", '<w:tab w:val="left" w:pos="200"/>', 6000],
    ["a suitable tab stop", '<w:tab w:val="right" w:pos="5000"/>', undefined],
  ])(
    "adds a tab stop at the margin unless the file's style has a suitable one (%s), and excludes the text from the spelling check",
    async (_, stops, pos) => {
      const style = `<w:style w:type="paragraph" w:styleId="T"><w:name w:val="toc 1"/><w:pPr><w:tabs>${stops}</w:tabs></w:pPr></w:style>`;
      // The width of 8000 less two margins of 1000 leaves 6000 twips, where an added stop is
      // expected.
      const pages = '<w:sectPr><w:pgSz w:w="8000" w:h="9000"/><w:pgMar w:left="1000" w:right="1000"/></w:sectPr>';
      const line = `${old}<w:r><w:tab/></w:r>${field("PAGEREF one", "1")}${mark("end")}`;
      const editor = await openPages(p(line, '<w:pStyle w:val="T"/>') + heading("One") + pages, {
        styles: `<w:styles>${style}</w:styles>`,
      });
      await updateAt(editor, "o|ld");
      // The body doesn't include the styles, so a match is a stop set on the entry itself. No
      // match means that the stop of the style is used.
      expect(editor.savedBody.match(/<w:tab [^>]*pos="(\d+)"/)?.[1]).toBe(pos?.toString());
      expect(editor.savedBody).toMatch(/<w:noProof\/><\/w:rPr><w:t>One/);
      const point = commandManager.currentPoint;
      await updateAt(editor, "O|ne");
      expect(commandManager.currentPoint).toBe(point);
    },
  );

  test("updates a page reference whose result ends in a new paragraph", async () => {
    // The old result is "9" and a paragraph mark. The new number goes before the end of the field,
    // in the second paragraph, and deleting the old result then joins the two paragraphs.
    const reference = p(run("see ") + begin("PAGEREF top") + run("9")) + p(mark("end") + run("!"));
    const editor = await openPages(reference + p(bookmark(run("page")), NEW_PAGE));
    await updateAt(editor, "see [9]");
    expect(editor.plainText).toBe("see 2!¶page¶");
  });

  test("updates the page numbers in a table of figures, keeps locked and broken references, and notifies the user", async () => {
    const reference = (name: string, more = "") =>
      `<w:fldSimple w:instr="PAGEREF ${name}" ${more}>${run("9", "<w:b/>")}</w:fldSimple>`;
    const editor = await openPages(
      p(begin('TOC \\c "Figure"') + run("figure ") + reference("top") + mark("end")) +
        p(reference("top") + reference("gone") + reference("top", 'w:fldLock="1"')) +
        p(bookmark(run("page ")) + field("PAGE", "9"), NEW_PAGE),
    );
    await updateAt(editor, "[figure 9¶999¶page ◻¶]");
    // Of the three references in "999" only the first changes: the second has no bookmark to point
    // to, and the third is locked.
    expect(editor.plainText).toBe("figure 2¶299¶page ◻¶");
    expect(editor.savedBody).toContain(run("2", "<w:b/>"));
    // The text shows this field as ◻, so its number can only be checked in the saved file.
    expect(editor.savedBody).toContain(field("PAGE", "2"));
    expect(toastStore.has("field-not-updated")).toBe(true);
  });

  test.each([
    ["notifies the user if only an unsupported field is selected", field("IF 1 = 1 a", "a"), true],
    ["doesn't notify the user if only a link is selected", link("a"), false],
  ])("%s", async (_, content, isTold) => {
    // An earlier test may have left this message open.
    toastStore.close("field-not-updated");
    (await openPages(p(content))).select("|a");
    await updateSelectedFields();
    expect(toastStore.has("field-not-updated")).toBe(isTold);
  });
});

describe("settings of a table of contents", () => {
  const body = p("text") + heading("One") + heading("Two", 2);

  test("include a preset that is recognised after it was chosen, also after an update", async () => {
    const editor = await openPages(body);
    const contents = await insertAt(editor, "|text");
    expect(detectTocPreset(getTocSettings(contents))).toBe("dots");
    for (const preset of ["links", "plain", "dots"] as const) {
      applyTocSettings(contents, tocPresets[preset]);
      // Changes the heading, so that the update has to write an entry with the chosen settings.
      editor.select("text¶One|").run(() => typeText("!"));
      await updateFields([contents]);
      expect(detectTocPreset(getTocSettings(contents))).toBe(preset);
      expect(editor.plainText.includes("\t")).toBe(preset !== "links");
    }
  });

  test("store the leader in the styles, and the levels in the field instruction", async () => {
    const editor = await openPages(body);
    const contents = await insertAt(editor, "|text");
    applyTocSettings(contents, { tabLeader: "hyphen", levelIndents: { 2: 40 } });
    expect(editor.savedBody).not.toContain("<w:tabs>");
    // The levels in the result count from 0, so index 1 is level 2, whose indent was set.
    expect(getTocSettings(contents)).toMatchObject({ tabLeader: "hyphen", levels: { 1: { indentStart: 40 } } });
    applyTocSettings(contents, { headingLevels: [2, 2] });
    expect(editor.savedBody).toContain('TOC \\o "2-2" \\h');
    expect(editor.plainText).toMatch(/^Two\t1¶text/);
  });

  test("set all indents and line spacings explicitly, so that other applications display the same", async () => {
    const editor = await openPages(p("text") + heading("One") + heading("Two", 2));
    await insertAt(editor, "|text");
    // Zeros are written too, because a missing value would be inherited. A line value of 315 means
    // 315/240, about 1.31 lines.
    const indents = editor.savedPart("styles.xml")!.match(/<w:spacing[^>]*"auto"\/><w:ind [^>]*>/g);
    expect(indents).toEqual(
      [0, 360].map((left) =>
        expect.stringMatching(`w:line="315".*<w:ind w:left="${left}" w:right="0" w:firstLine="0"/>`),
      ),
    );
  });

  test("add a number to the name and id of a style whose id is taken, only once", async () => {
    const styles = '<w:styles><w:style w:type="paragraph" w:styleId="TOC1"><w:name w:val="Mine"/></w:style></w:styles>';
    const editor = await openPages(p("text") + heading("One"), { styles });
    // Inserting and then changing settings must use the same new style, so no second number
    // appears.
    applyTocSettings(await insertAt(editor, "|text"), { levelIndents: { 1: 10 } });
    expect(editor.savedPart("styles.xml")!.match(/"toc 1[^"]*"|"TOC1[^"]*"/g)).toEqual([
      '"TOC1"',
      '"TOC1_1"',
      '"toc 1 (1)"',
    ]);
  });

  // The invalid changes are a descending range, a style name with a leading space and one with a
  // semicolon.
  test.each([
    [{ headingLevels: [3, 1] }, "ascending order"],
    [{ styles: [[" Note", 1]] }, "style name"],
    [{ styles: [["a;b", 1]] }, "style name"],
  ] as const)("reject the change %j", (change, words) => {
    expect(() => buildTocSwitches(change)).toThrow(words);
  });
});
