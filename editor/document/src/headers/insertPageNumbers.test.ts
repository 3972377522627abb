/*
 * Tests page numbering through the text that the laid-out pages display. Small documents are
 * opened from XML, commands run on their sections, and `footers` reduces each page's header or
 * footer to a short string for comparison. Many tests also save and reopen the document, after
 * which `footers` reads the reopened one. The cases centre on inheritance: a section without its
 * own header or footer shows that of a previous section, so changing one section could alter
 * others.
 */
import "@zorvy/mapper/testing";
import type { FlowLayout } from "@zorvy/mapper";
import { expect, test } from "vitest";
import { allSections } from "../pageSetup/sections.ts";
import { currentPages } from "../testing/currentPages.ts";
import { findFaults } from "../testing/findFaults.ts";
import { openEditor, TestEditor } from "../testing/openEditor.ts";
import { control, field, link, p, run } from "../testing/xml.ts";
import { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
import { resolveAllRevisions } from "../tracking/resolveRevisions.ts";
import { setDifferentFirstPage, setOddAndEvenPages } from "./headerFooterParts.ts";
import { insertPageNumbers, type PageNumberOptions } from "./insertPageNumbers.ts";

const usual: PageNumberOptions = { place: "footer", alignment: "start", isOnFirstPage: true, start: undefined };
/**
 * Passes no separate set of changed options, so every option counts as changed, including those
 * taken from `usual`.
 */
const number = (options: Partial<PageNumberOptions>, sections = allSections()) =>
  insertPageNumbers(sections, { ...usual, ...options });

/** Opens a document with two sections of two pages each. Only the second has a footer. */
const open = () => {
  const page = p("text", "<w:pageBreakBefore/>");
  // The first section ends with the properties in its last, empty paragraph; those of the second
  // are at the end of the body.
  const body = `${p("title")}${page}${p("", "<w:sectPr/>")}${p("part")}${page}
    <w:sectPr><w:footerReference w:type="default" r:id="footer"/></w:sectPr>`;
  return openEditor(body, { footer: `<w:ftr>${p("Co")}</w:ftr>` });
};

/** Returns the lines of each page's footer or header, with ">" before indented or right-aligned ones. */
function footers(kind: "header" | "footer" = "footer"): string[] {
  const linesOf = (story: FlowLayout | undefined) =>
    (story?.blocks ?? []).flatMap((block) => (block.kind === "paragraph" ? block.lines : []));
  // Lines are joined by "/", and pieces other than text, such as tabs, count as empty. "Co/>2" is
  // therefore a line "Co" above an indented or right-aligned "2".
  return currentPages().map((page) =>
    linesOf(page[kind])
      .map(
        ({ x, pieces }) => (x ? ">" : "") + pieces.map((piece) => (piece.kind === "text" ? piece.text : "")).join(""),
      )
      .join("/"),
  );
}

test("all pages get one number, below the existing text of the footer, and keep it after saving", async () => {
  const editor = await open();
  editor.run(() => number({}));
  expect(footers()).toEqual(["1", "2", "Co/3", "Co/4"]);
  editor.run(() => number({ alignment: "end", isOnFirstPage: false, start: 0 }));
  // Counting from 0 gives the pages 0, 1, 2 and 3, and the 0 is hidden on the first page.
  expect(footers()).toEqual(["", ">1", "Co/>2", "Co/>3"]);
  new TestEditor(editor.save());
  expect(footers()).toEqual(["", ">1", "Co/>2", "Co/>3"]);
});

test("a section can be numbered without the pages before it", async () => {
  const editor = await open();
  editor.run(() => number({ place: "header" }, allSections().slice(1)));
  expect(currentPages().map(({ header }) => header !== undefined)).toEqual([false, false, true, true]);
});

test("numbering one section doesn't change the page breaks of the next, which gets an empty footer", async () => {
  // The space of 600 after a paragraph exceeds the 500 between the footer's edge and the text
  // (1000 - 500). An empty footer with this default spacing would push the text up, so new footers
  // must be created without it.
  const spacing = '<w:pPrDefault><w:pPr><w:spacing w:after="600"/></w:pPr></w:pPrDefault>';
  const margins = '<w:pgMar w:top="1000" w:right="1000" w:bottom="1000" w:left="1000" w:footer="500"/>';
  const section = `<w:sectPr><w:pgSz w:w="9000" w:h="9000"/>${margins}</w:sectPr>`;
  const editor = await openEditor(p("a", section) + p("b").repeat(30) + section, {
    styles: `<w:styles><w:docDefaults>${spacing}</w:docDefaults></w:styles>`,
  });
  // Counts the blocks on each page, so a moved page break shows up as different counts.
  const read = () => currentPages().map(({ columns }) => columns.flatMap(({ blocks }) => blocks).length);
  const before = read();
  editor.run(() => number({}, allSections().slice(0, 1)));
  // The second section would inherit the new footer of the first, so it gets an empty one of its
  // own.
  expect([footers().slice(0, 2), read()]).toEqual([["1", ""], before]);
});

test("first and even pages with their own footers are numbered too, and a section can restart the numbering", async () => {
  const editor = await open();
  editor.run(() => setOddAndEvenPages(true));
  editor.run(() => number({ isOnFirstPage: false }));
  // The first page keeps its own footer, which now gets a number; the setting for a different
  // first page isn't switched off.
  editor.run(() => number({}));
  expect(footers()).toEqual(["1", "2", "Co/3", "Co/4"]);
  editor.run(() => number({ isOnFirstPage: false }));
  editor.run(() => number({ start: 11 }, allSections().slice(1)));
  expect(footers()).toEqual(["", "2", "Co/11", "Co/12"]);
});

test("page numbers move between header and footer, also for a section that shares them", async () => {
  const editor = await open();
  editor.run(() => number({}));
  editor.run(() => number({ place: "header" }, allSections().slice(1)));
  // The paragraph that held the number stays behind empty, hence the "/" after "Co".
  expect(footers()).toEqual(["1", "2", "Co/", "Co/"]);
  editor.run(() => number({ place: "header" }));
  expect(footers()).toEqual(["", "", "Co/", "Co/"]);
  expect(footers("header")).toEqual(["1", "2", "3", "4"]);
});

/**
 * Opens a document with two sections of two pages each. All have a letterhead except the first page of the second
 * section.
 */
const openLetter = () => {
  const page = p("text", "<w:pageBreakBefore/>");
  // The second section inherits the letterhead, but its first page is blank, because no section
  // has a header for first pages.
  const body = `${p("letter")}${page}${p("end", '<w:sectPr><w:headerReference w:type="default" r:id="header"/></w:sectPr>')}
    ${p("annex")}${page}<w:sectPr><w:titlePg/></w:sectPr>`;
  return openEditor(body, { header: `<w:hdr>${p(link("Co"))}</w:hdr>` });
};

test.each<[string, () => unknown]>([
  ["a different first page", () => setDifferentFirstPage(allSections()[0]!, true)],
  ["different odd and even pages", () => setOddAndEvenPages(true)],
  ["a first page without a number", () => number({ isOnFirstPage: false }, allSections().slice(0, 1))],
])("all pages keep their letterhead after setting %s", async (_, change) => {
  const editor = await openLetter();
  // The blank third page is the delicate one. Once the first section gets a header for its first
  // page, the second would inherit that too, unless it is given an empty one beforehand.
  expect(footers("header")).toEqual(["Co", "Co", "", "Co"]);
  editor.run(change);
  expect(footers("header")).toEqual(["Co", "Co", "", "Co"]);
  const saved = new TestEditor(editor.save());
  expect(footers("header")).toEqual(["Co", "Co", "", "Co"]);
  expect(findFaults(saved.document)).toEqual([]);
});

const tab = "<w:r><w:tab/></w:r>";
/**
 * The bold total is a separate run, so the phrase "Page 1 of 14" spans several text nodes.
 */
const words = run("Page ") + field("PAGE", "1") + run(" of ") + run("14", "<w:b/>");

/** Two pages with a footer. */
const openFooter = (content: string) =>
  openEditor(
    `${p("one")}${p("two", "<w:pageBreakBefore/>")}
      <w:sectPr><w:footerReference w:type="default" r:id="footer"/></w:sectPr>`,
    { footer: `<w:ftr>${p(content)}</w:ftr>` },
  );

// Each case lists the footer's content, what remains without the number, and the phrase that moves
// on the second page. Tabs and line breaks end a phrase, but the edges of a content control don't.
// In the last case, the text has 37 characters, more than the limit of 30, so the number moves
// alone.
test.each([
  [words, "", "Page 2 of 14"],
  [run("Co") + tab + words, "Co", "Page 2 of 14"],
  [`${words}<w:r><w:br/></w:r>${run("Co")}`, "/Co", "Page 2 of 14"],
  [run("– ") + control(field("PAGE", "1")) + run(" –"), "", "– 2 –"],
  [field("PAGE", "1") + run(" as of May, please check for updates"), " as of May, please check for updates", "2"],
])("a page number moves and is hidden together with the text around it (case %#)", async (content, rest, phrase) => {
  const editor = await openFooter(content);
  const [, before] = footers();
  editor.run(() => number({ isOnFirstPage: false }));
  // The first page now has a copy of the footer without the phrase, while the second still shows
  // the original.
  expect(footers()).toEqual([rest, before]);
  editor.run(() => number({ place: "header" }));
  expect(footers()).toEqual([rest, rest]);
  // The first page has no number when the others move, so it gets one afterwards, with the words
  // copied from the default header.
  expect(footers("header")).toEqual([phrase.replace("2", "1"), phrase]);
  expect(findFaults(new TestEditor(editor.save()).document)).toEqual([]);
});

test("numbers that were moved don't come back with a footer that wasn't shown", async () => {
  const editor = await openFooter(words);
  // Switching on and off leaves a footer for even pages in the document that is no longer
  // displayed but still contains a number.
  for (const isOn of [true, false]) editor.run(() => setOddAndEvenPages(isOn));
  editor.run(() => number({ place: "header" }));
  // Displays even pages separately again. Their footer lost its number in the move, and their
  // header is created as a copy of the default one.
  editor.run(() => setOddAndEvenPages(true));
  expect(footers()).toEqual(["", ""]);
  expect(footers("header")).toEqual(["Page 1 of 14", "Page 2 of 14"]);
});

test("numbers of one section are changed without the sections around it", async () => {
  // The first and the fourth section refer to the same header part. The second and third inherit
  // it from the first, the fifth from the fourth.
  const reference = '<w:headerReference w:type="default" r:id="header"/>';
  const section = (properties: string) => p("end", `<w:sectPr>${properties}</w:sectPr>`);
  const editor = await openEditor(
    `${section(`${reference}<w:titlePg/>`)}${section("")}${section("")}${section(reference)}${p("end")}<w:sectPr/>`,
    { header: `<w:hdr>${p(run("Co") + tab + field("PAGE", "1"))}</w:hdr>` },
  );
  const chosen = allSections().slice(1, 2);
  expect(footers("header")).toEqual(["", "Co2", "Co3", "Co4", "Co5"]);
  editor.run(() => number({ place: "header", start: 7 }, chosen));
  // The restart at 7 carries on through the following sections, which continue the numbering.
  expect(footers("header")).toEqual(["", "Co7", "Co8", "Co9", "Co10"]);
  // Restarting the numbering changes just the section's properties, so the section goes on
  // inheriting its header.
  expect(chosen[0]!.header.defaultId).toBeUndefined();
  editor.run(() => number({ start: 7 }, chosen));
  // Now the section needs its own header without the number, and the third section, which
  // inherited through it, keeps the old content as a copy.
  expect(footers("header")).toEqual(["", "Co", "Co8", "Co9", "Co10"]);
  expect(footers()).toEqual(["", "7", "", "", ""]);
  expect(findFaults(new TestEditor(editor.save()).document)).toEqual([]);
  expect(footers("header")).toEqual(["", "Co", "Co8", "Co9", "Co10"]);
});

test("rejecting all changes restores footers that were shared before one section got its own", async () => {
  const section = p("end", '<w:sectPr><w:footerReference w:type="default" r:id="footer"/></w:sectPr>');
  const editor = await openEditor(`${section}${p("end")}<w:sectPr/>`, { footer: `<w:ftr>${p(words)}</w:ftr>` });
  const before = footers();
  void revisionMode.isTracking;
  setTracking(true);
  editor.run(() => number({ alignment: "center" }));
  // Separating the sections copies the footer together with its tracked centering. Without the
  // revisions in the copy, rejecting couldn't undo the centering there.
  editor.run(() => number({ alignment: "end" }, allSections().slice(0, 1)));
  resolveAllRevisions("reject");
  expect(footers()).toEqual(before);
});

/**
 * Opens a report whose first page has no number. Even and odd pages have theirs on different sides. In the annex, only
 * odd pages have a number, in the header.
 */
const openReport = () => {
  const page = p("text", "<w:pageBreakBefore/>");
  const reference = (kind: "header" | "footer", type: string, id: string) =>
    `<w:${kind}Reference w:type="${type}" r:id="${id}"/>`;
  // The first page is blank because the section asks for a different first page but has no footer
  // for it.
  const report = `${reference("footer", "default", "footer")}${reference("footer", "even", "footer2")}<w:titlePg/>`;
  const annex = reference("footer", "default", "footer3") + reference("footer", "even", "footer4");
  return openEditor(
    `${p("report")}${page}${page}${p("", `<w:sectPr>${report}</w:sectPr>`)}${p("annex")}${page}
      <w:sectPr>${annex}${reference("header", "default", "header")}</w:sectPr>`,
    {
      settings: "<w:settings><w:evenAndOddHeaders/></w:settings>",
      footer: `<w:ftr>${p(field("PAGE", "1"), '<w:jc w:val="right"/>')}</w:ftr>`,
      footer2: `<w:ftr>${p(field("PAGE", "1"))}</w:ftr>`,
      footer3: `<w:ftr>${p()}</w:ftr>`,
      footer4: `<w:ftr>${p()}</w:ftr>`,
      header: `<w:hdr>${p(field("PAGE", "1"))}</w:hdr>`,
    },
  );
};

// Each case gives the changed option, then the expected headers and footers of the five pages.
// Starting at 11, for example, turns 2, 3 and 5 into 12, 13 and 15. In the third case, ">" is the
// emptied, still right-aligned paragraph. In the last, the first page takes its alignment from the
// default footer, hence ">1".
test.each<[Partial<PageNumberOptions>, string[], string[]]>([
  [{}, ["", "", "", "", "5"], ["", "2", ">3", "", ""]],
  [{ start: 11 }, ["", "", "", "", "15"], ["", "12", ">13", "", ""]],
  [{ place: "header" }, ["", "2", ">3", "", "5"], ["", "", ">", "", ""]],
  [{ place: "footer" }, ["", "", "", "", ""], ["", "2", ">3", "", "5"]],
  [{ alignment: "end" }, ["", "", "", "", ">5"], ["", ">2", ">3", "", ""]],
  [{ isOnFirstPage: true }, ["", "", "", "", "5"], [">1", "2", ">3", "", ""]],
])("changing only %j keeps everything else about existing numbers", async (changed, headers, expected) => {
  const editor = await openReport();
  // The second argument describes the complete state, and the third limits what is applied to the
  // changed option.
  editor.run(() => insertPageNumbers(allSections(), { ...usual, isOnFirstPage: false, ...changed }, changed));
  expect([footers("header"), footers()]).toEqual([headers, expected]);
  expect(findFaults(new TestEditor(editor.save()).document)).toEqual([]);
  expect([footers("header"), footers()]).toEqual([headers, expected]);
});

test("sections without any number get numbers even if no option was changed", async () => {
  const editor = await open();
  // With no number present, the empty set of changes is ignored and the complete options apply.
  editor.run(() => insertPageNumbers(allSections(), usual, {}));
  expect(footers()).toEqual(["1", "2", "Co/3", "Co/4"]);
});

test.each(["header", "footer"] as const)("a number in a text box isn't doubled by one in the %s", async (place) => {
  // A number in a text box counts as existing, so none is added, but it isn't among the fields
  // that can be moved or deleted.
  const box = `<v:textbox><w:txbxContent>${p(field("PAGE", "1"))}</w:txbxContent></v:textbox>`;
  const editor = await openFooter(
    `<w:r><w:pict><v:rect style="position:absolute;width:50pt;height:20pt">${box}</v:rect></w:pict></w:r>`,
  );
  editor.run(() => number({ place }));
  // The number in the box doesn't appear here, because `footers` reads just the text pieces of the
  // paragraph's lines. An added number would.
  expect([footers("header"), footers()]).toEqual([
    ["", ""],
    ["", ""],
  ]);
});
