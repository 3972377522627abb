/*
 * Checks how notes share pages with text, by laying out small documents and comparing each page as
 * a compact string. Bodies are written in a shorthand that becomes WordprocessingML, and the
 * resulting pages are turned back into text with their notes appended. The table of cases covers
 * layouts from scratch. The last two tests change the node tree of a finished layout, run its
 * update to the end, and only then read the pages again.
 */
import { runToEnd } from "@zorvy/utils";
import {
  type DocumentNode,
  type NotesNode,
  nodesBetween,
  readNoteReference,
  type UnsupportedRunChild,
} from "@zorvy/zizove";
import { expect, it } from "vitest";
import { layOut, paragraph, run, section, textOfFlow, textOfPage } from "../../testing/layOut.ts";
import { DocumentLayout } from "../DocumentLayout.ts";
import type { PageLayout } from "../PageLayout.ts";

/**
 * Without this, widow and orphan control would keep lines of a paragraph together, and the
 * expected breaks between single lines would shift.
 */
const loose = '<w:widowControl w:val="0"/>';

/**
 * Returns a paragraph in which "{1}" refers to the first footnote, "[1]" to the first endnote, and "{1}*" has a custom
 * mark.
 */
function text(content: string, properties = ""): string {
  // The capturing group keeps the references in the result, so they are at the odd indexes:
  // "a{1}b" becomes "a", "{1}", "b". A string that ends with a reference yields an empty last
  // part.
  const runs = content.split(/([{[]\d+[}\]](?:\*)?)/).map((part, index) => {
    if (index % 2 === 0) return run(part);
    const isCustom = part.endsWith("*");
    // The unary plus turns the flag into 1 or 0. With 1, the reference displays no number of its
    // own, so the run with "*" has to follow it.
    const reference = `<w:${part[0] === "{" ? "foot" : "end"}noteReference w:customMarkFollows="${+isCustom}" w:id="${/\d+/.exec(part)}"/>`;
    return `<w:r>${reference}</w:r>${isCustom ? run("*") : ""}`;
  });
  // The properties can also be a section, which then ends with this paragraph. The test that
  // restarts numbering in each section relies on this.
  return paragraph(runs.join(""), loose + properties);
}

/** Lays out a document whose footnotes and endnotes have the same text. The height of the separators is one line. */
function withNotes(body: string, notes: readonly string[]) {
  const part = (kind: string) => {
    const separators = ["separator", "continuationSeparator"].map(
      (type) => `<w:${kind} w:type="${type}" w:id="0">${paragraph(`<w:r><w:${type}/></w:r>`)}</w:${kind}>`,
    );
    const mark = `<w:r><w:${kind}Ref/></w:r>`;
    // Ids start at 1 because both separators use 0, so "{1}" finds the first note. A reference
    // such as "{9}" has no note here, and the expected text shows no number for it.
    const all = notes.map(
      (note, at) => `<w:${kind} w:id="${at + 1}">${paragraph(mark + run(note), loose)}</w:${kind}>`,
    );
    return `<w:${kind}s>${separators.join("")}${all.join("")}</w:${kind}s>`;
  };
  return layOut(body, { footnotes: part("footnote"), endnotes: part("endnote") });
}

/** Returns the text of the page, followed by "_" and the endnotes, and by "=" and the footnotes. */
function textWithNotes(page: PageLayout): string {
  const { endnotes, notes } = page;
  // A separator paragraph has no text but counts as a line, so notes below one start with "|", as
  // in "=|1x".
  return textOfPage(page) + (endnotes ? ` _${textOfFlow(endnotes)}` : "") + (notes ? ` =${textOfFlow(notes)}` : "");
}

const page = (lines: number, properties?: string) => section(30, lines, properties);
const counting = (rules: string) => `<w:footnotePr>${rules}</w:footnotePr>`;
const cell = (content: string) => `<w:tc>${text(content)}</w:tc>`;
const table = (...rows: string[]) =>
  `<w:tbl><w:tblGrid><w:gridCol w:w="1500"/><w:gridCol w:w="1500"/></w:tblGrid>${rows.map((row) => `<w:tr>${row}</w:tr>`).join("")}</w:tbl>`;

// Each case has a name, a body, the notes and the expected text of each page. "|" divides lines
// and "||" columns. In the first case, a page has 4 lines: the separator and the note take one
// each, which leaves 2 for "a1" and "b", and moves "c" and "d" to the next page.
it.each<[string, string, string[], string[]]>([
  ["reduces the text by the height of a note", text("a{1}\nb\nc\nd") + page(4), ["x"], ["a1|b =|1x", "c|d"]],
  [
    "moves a line to the next page if its note doesn't fit",
    text("a\nb\nc{1}\nd") + page(4),
    ["x"],
    ["a|b", "c1|d =|1x"],
  ],
  [
    "continues a long note on the next page",
    text("a\nb{1}\nc{2}") + page(5),
    ["x\ny\nz", "w"],
    ["a|b1 =|1x|y", "c2 =|z|2w"],
  ],
  [
    "adds pages for a note after the end of the text",
    text("a{1}") + page(3),
    ["x\ny\nz\nw"],
    ["a1 =|1x", " =|y|z", " =|w"],
  ],
  [
    "assigns notes to the parts of a divided row",
    table(cell("a\nb\nc\nd{1}") + cell("e{2}")) + text("f") + page(4),
    ["x", "y"],
    ["a|b|e2 =|2y", "c|d1 =|1x", "f"],
  ],
  [
    "reduces the height of all columns",
    text("a\nb\nc\nd{1}\ne") + page(4, '<w:cols w:num="2" w:space="0"/>'),
    ["x"],
    ["a|b || c|d1 =|1x", "e"],
  ],
  [
    "numbers notes in the format of the section, and skips custom marks",
    text("a{2}b{3}*c{1}d{9}") + page(9, counting('<w:numFmt w:val="upperRoman"/><w:numStart w:val="3"/>')),
    ["x", "y", "z"],
    ["aIIIb*cIVd =|IIIy|z|IVx"],
  ],
  [
    "restarts the numbering in each section",
    text("a{1}", page(9)) +
      text("b{2}", page(9)) +
      text("c{3}") +
      page(9, counting('<w:numRestart w:val="eachSect"/>')),
    ["x", "y", "z"],
    ["a1 =|1x", "b2 =|2y", "c1 =|1z"],
  ],
  [
    "restarts the numbering on each page, even if marks in a paragraph change their length",
    text("a{1}b{2}\ncd{3}e") + page(4, counting('<w:numFmt w:val="lowerRoman"/><w:numRestart w:val="eachPage"/>')),
    ["x", "y", "z"],
    ["aibii =|ix|iiy", "cdie =|iz"],
  ],
  ["repeats a note for each copy of its reference", text("a{1}b{2}c{1}") + page(9), ["x", "y"], ["a1b2c3 =|1x|2y|3x"]],
  [
    "puts endnotes between the text and its footnotes",
    text("a[2]b[1]c{3}") + page(5),
    ["x", "y", "z"],
    ["aibiic1 _|iy =|1z", " _|iix"],
  ],
])("%s", async (_, body, notes, expected) => {
  const { pages } = await withNotes(body, notes);
  expect(pages.map(textWithNotes)).toEqual(expected);
});

it("updates notes after references were deleted, and keeps all other pages", async () => {
  // Page breaks give each paragraph its own page, so a deletion affects the text of known pages
  // only.
  const body = ["a{1}", "b", "c{2}", "d{3}[1]", "e[2]", "f"].map((line) => text(line, "<w:pageBreakBefore/>"));
  const { document, layout } = await withNotes(body.join("") + page(9), ["x", "y", "z"]);
  // Finds a reference by its id, which stays the same when displayed numbers change. After
  // footnote 2 is gone, the reference with id 3 displays 2. Comparing with a new layout of the
  // same document reveals any page that was wrongly kept.
  const remove = (kind: string, id: number) => {
    const nodes = [...nodesBetween(document, document.tail!)];
    nodes.find((node) => readNoteReference(node)?.kind === kind && node.unsupported.id === id)!.removeSelf();
    runToEnd(layout.update());
    expect(layout.pages.map(textWithNotes)).toEqual(freshPages(document).map(textWithNotes));
  };
  const [first] = layout.pages;
  remove("footnote", 2);
  remove("endnote", 2);
  expect(layout.pages.map(textWithNotes)).toEqual(["a1 =|1x", "b", "c", "d2i =|2z", "e", "f _|ix"]);
  // Compares identity, not content: the page before the deleted references must be the same
  // object, not an equal copy.
  expect(layout.pages[0]).toBe(first);
});

it("displays the notes of references that were pasted into a document without notes, until they are deleted", async () => {
  const body = ["a{1}[1]", "b{1}[1]"].map((line) => text(line, "<w:pageBreakBefore/>")).join("");
  const { document, layout } = await layOut(body + page(9));
  // In text order, indexes 0 and 1 are the footnote and endnote of the first page, 2 and 3 those
  // of the second. Each note displays its index.
  const references = [...nodesBetween(document, document.tail!)].filter(({ unsupported }) => unsupported.id === 1);
  for (const [index, reference] of references.entries()) {
    const displayed = paragraph(String(index));
    const story = (await layOut(displayed + page(9))).document.sections[0]!.firstChild!.serialize({ withId: false });
    const ownNote = { _typeName: "NotesNode", children: [{ _typeName: "NoteNode", children: [story] }] };
    // The value is plain serialized data instead of a node, hence the cast.
    (reference as UnsupportedRunChild).ownNote = ownNote as unknown as NotesNode;
  }
  runToEnd(layout.update());
  expect(layout.pages.map(textWithNotes)).toEqual(["a1i =0", "b2ii _1|3 =2"]);
  // The steps build on each other, while the indexes still refer to the original list. There is no
  // separator paragraph here, so the notes follow "=" and "_" directly.
  for (const [gone, expected] of [
    [[0], ["ai", "b1ii _1|3 =2"]],
    [
      [2, 3],
      ["ai", "b _1"],
    ],
    [[1], ["a", "b"]],
  ] as const) {
    for (const index of gone) references[index]!.removeSelf();
    runToEnd(layout.update());
    expect(layout.pages.map(textWithNotes)).toEqual(expected);
  }
});

function freshPages(document: DocumentNode): readonly PageLayout[] {
  const layout = new DocumentLayout(document);
  runToEnd(layout.update());
  return layout.pages;
}
