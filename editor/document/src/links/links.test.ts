/*
 * Runs the link commands on small documents built from XML strings and checks the outcome in the
 * saved XML, in the displayed text or in a second editor opened from the saved file. Selections
 * are written inside the text: `|` is the caret, square brackets enclose a range and `¶` ends a
 * paragraph. Commands act on the shared `editorSelection`, so each test has to open a document and
 * select something before it runs a command, and some checks use the selection that the command
 * leaves behind.
 */
import { readAddress } from "@zorvy/editor-shared/links";
import { service } from "@zorvy/signals";
import { Relationship, RevisionDisplayMode } from "@zorvy/zizove";
import { describe, expect, test } from "vitest";
import { documentOutline } from "../outline/DocumentOutline.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { openEditor, TestEditor } from "../testing/index.ts";
import { bookmark, del, field, link, p, run, table } from "../testing/xml.ts";
import { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
import { handleEnterKey } from "../typing/handleEnterKey.ts";
import { findLinkDestination } from "./followLink.ts";
import { editLink, insertLink, removeLink } from "./linkCommands.ts";
import { linkTargetAt, selectedHyperlink, textOfLink } from "./linksAt.ts";

const url = "https://example.com/";
const HYPERLINK = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/hyperlink";
const heading = (content: string) => p(content, '<w:outlineLvl w:val="0"/>');
const firstHeading = () => documentOutline.outlineList[0]!.heading;

/** Returns the text and target of each link after saving and reopening. */
function savedLinks(editor: TestEditor): string[] {
  const reopened = new TestEditor(editor.save());
  // A link is found again at each offset that it covers, so the set reduces these hits to one per
  // link, in document order. Offsets outside links add a single `undefined`, which is dropped
  // below.
  const links = new Set([...reopened.plainText].map((_, offset) => reopened.selectAt(offset).run(selectedHyperlink)));
  // A link without an address is shown by the text of the place that its anchor leads to. If that
  // place isn't found, the entry ends in "undefined" and the comparison fails.
  return [...links].flatMap((link) =>
    link
      ? `${textOfLink(link)} → ${link.getLink() ?? findLinkDestination({ anchor: link.getAnchor(), isToc: false })?.text}`
      : [],
  );
}

describe("a new link", () => {
  // The last column lists the text of each resulting link. A selection over four paragraphs gives
  // four links, and one that ends inside a field gives two: "ne " before the field and "t" within
  // it.
  test.each([
    ["is inserted at the caret", p("one two"), "one |two", ["new"]],
    ["is put around words", p(run("one ") + run("two three", "<w:b/>")), "o[ne tw]o", ["ne tw"]],
    [
      "is put into each paragraph and cell",
      p("one") + table(["a", "b"]) + p("two"),
      "o[ne¶a¶b¶t]wo",
      ["ne", "a", "b", "t"],
    ],
    ["replaces a link that it touches", p(run("one ") + link("two")), "o[ne t]wo", ["ne t"]],
    ["is divided at the edge of a field", p(run("one ") + field("REF x", "two")), "o[ne t]wo", ["ne ", "t"]],
    ["is put around deleted words", p(run("one ") + del(run("two"))), "one [two]", [""]],
  ])("%s", async (_, body, selection, words) => {
    const editor = await openEditor(body);
    // The text "new" is only expected where nothing is selected. With a range, the selected words
    // become the text of the link.
    editor.select(selection).run(() => insertLink({ url, text: "new" }));
    expect(editorSelection.kind).toBe("caret");
    expect(editor.savedBody).toContain('<w:rStyle w:val="Hyperlink"/>');
    expect(savedLinks(editor)).toEqual(words.map((text) => `${text} → ${url}`));
  });

  test("reuses the bookmark of its heading, also after saving", async () => {
    // The heading already has a bookmark with another name, so finding just any bookmark in it is
    // not enough for the count below.
    const other = '<w:bookmarkStart w:id="9" w:name="_GoBack"/><w:bookmarkEnd w:id="9"/>';
    let editor = await openEditor(heading(other + run("Terms")) + p("one two three"));
    for (const words of ["[one]", "[two]", "[three]"]) {
      editor.select(words).run(() => insertLink({ paragraph: firstHeading() }));
      // The next link is made in a newly opened file, so it can find the bookmark only if that was
      // saved. `firstHeading` is called after each reopening, because a heading of the previous
      // document would no longer fit.
      editor = new TestEditor(editor.save());
    }
    // Only the start tag of a bookmark has a name, so one match means one bookmark for three
    // links.
    expect(editor.savedBody.match(/w:name="_Int/g)).toHaveLength(1);
    expect(savedLinks(editor)).toEqual(["one → Terms", "two → Terms", "three → Terms"]);
  });
});

describe("a link from a file", () => {
  // Only the first word is bold, which shows whose formatting a changed text takes. Both runs have
  // the link style, which removing the link must take away from each.
  const words = run("old", '<w:rStyle w:val="Hyperlink"/><w:b/>') + run(" words", '<w:rStyle w:val="Hyperlink"/>');
  const body = heading("Terms") + p(`${run("see ")}<w:hyperlink r:id="site">${words}</w:hyperlink>${run("!")}`);

  async function open(): Promise<TestEditor> {
    const editor = await openEditor(body);
    // The body refers to its address by the id "site" only, so the relationship has to be added
    // before a test reads or saves the link.
    editor.document.rels.add(
      Relationship.new({ id: "site", type: HYPERLINK, target: "https://old.example/", targetMode: "External" }),
    );
    return editor.select("ol|d");
  }

  // The requests are functions because this table is built before a document is open, when there
  // is no first heading yet.
  test.each([
    ["address", () => ({ url }), `old words → ${url}`],
    ["text", () => ({ text: "new" }), "new → https://old.example/"],
    ["address to that of a heading", () => ({ paragraph: firstHeading() }), "old words → Terms"],
  ])("changes its %s, and keeps the formatting of its first word", async (_, request, expected) => {
    const editor = await open();
    editor.run(() => editLink(request()));
    // The caret is expected behind the whole link, just before "!", although it was inside "old".
    expect(editor.text).toMatch(/(new|words)\|!/);
    expect(editor.savedBody).toMatch(/<w:b\/><\/w:rPr><w:t>(old|new)</);
    expect(savedLinks(editor)).toEqual([expected]);
  });

  test("gets its new text in the first of its paragraphs", async () => {
    const editor = (await openEditor(p(link("old words")))).select("old| words");
    // Enter divides the link, so that "old" and " words" are in two paragraphs of the same link.
    // Changing the text then empties the second paragraph but doesn't remove it, hence "new¶¶".
    editor.run(handleEnterKey);
    editor.select("o|ld").run(() => editLink({ text: "new" }));
    expect([editor.plainText, textOfLink(editor.select("n|ew").run(selectedHyperlink)!)]).toEqual(["new¶¶", "new"]);
  });

  test("is removed without its text, which keeps its own formatting", async () => {
    const editor = await open();
    editor.run(() => removeLink(selectedHyperlink()!));
    // Without the link style, " words" is formatted like "!", so both are expected in one run.
    // "old" stays separate because it is bold.
    expect(editor.savedBody).toBe(heading("Terms") + p(run("see ") + run("old", "<w:b/>") + run(" words!")));
  });

  test("is removed with its text on request", async () => {
    const editor = await open();
    editor.run(() => removeLink(selectedHyperlink()!, { deleteContent: true }));
    expect(editor.savedBody).toBe(heading("Terms") + p(run("see !")));
  });

  test("keeps its old address while changes are tracked, for rejecting the new one", async () => {
    const editor = await open();
    service.instantiate(revisionMode);
    setTracking(true);
    editor.run(() => editLink({ paragraph: firstHeading() }));
    // The new target is a bookmark, so the link has no address until the original state is
    // displayed.
    expect(selectedHyperlink()!.getLink()).toBeUndefined();
    editor.document.revisions.mode = RevisionDisplayMode.Original;
    expect(selectedHyperlink()!.getLink()).toBe("https://old.example/");
  });
});

test("all of an entry in a table of contents leads to its heading, but in other paragraphs only the link does", async () => {
  // The page number has the `\h` switch and is the only link in the entry; the word "entry" is
  // plain text beside it.
  const number = field("PAGEREF top \\h", "1");
  const contents = `<w:fldSimple w:instr="TOC \\o">${run("entry")}${number}</w:fldSimple>`;
  const editor = await openEditor(p(contents) + p(run("plain") + link("link")) + p(bookmark(run("place"))));
  const targetAt = (text: string) => editor.select(text).run(() => linkTargetAt(editorSelection.first.from.node));
  // The page number is the only target of its paragraph that is in a table of contents, so its
  // anchor "top" applies to the entire entry.
  expect(targetAt("[entry]")).toEqual({ anchor: "top", isToc: true });
  // `toEqual` ignores properties that are `undefined`, so the missing address of this link needs
  // no mention.
  expect(targetAt("[link]")).toEqual({ anchor: "top", isToc: false });
  expect(targetAt("[plain]")).toBeUndefined();
});

// Outer spaces are removed but inner ones stay, a port is not taken for a scheme, and an existing
// scheme keeps its capitals. The texts in the last rows give no address: a word without a dot,
// other schemes, a scheme broken by a line break, and file paths.
test.each([
  [" example.com/a b ", "https://example.com/a b"],
  ["пример.рф:8080", "https://пример.рф:8080"],
  ["anna@example.com", "mailto:anna@example.com"],
  ["HTTP://example.com", "HTTP://example.com"],
  ...["", "word", "file:///etc/passwd", "java\nscript:alert(1)", "C:\\run.exe", "\\\\host.lan\\share"].map((text) => [
    text,
    undefined,
  ]),
])("%j is read as the address %j", (typed, address) => {
  expect(readAddress(typed!)).toBe(address);
});
