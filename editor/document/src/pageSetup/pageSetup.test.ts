/*
 * Runs page setup commands in a test editor and compares the resulting text, saved XML and page
 * layout. Most lengths in the XML are in twentieths of a point, 15 to a pixel, while commands and
 * layout use pixels. Rejected changes must leave the document as it was, and Backspace after
 * inserting a section break must restore the original XML.
 */
import "@zorvy/mapper/testing";
import { describe, expect, test } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { currentPages } from "../testing/currentPages.ts";
import { openEditor, type TestEditor } from "../testing/openEditor.ts";
import { p, table } from "../testing/xml.ts";
import { deleteBackward } from "../typing/handleDeletionKeys.ts";
import { insertPageBreak, insertSectionBreak } from "./breaks.ts";
import { changeGeometry, setSectionMargins } from "./changeGeometry.ts";
import type { GeometryChange, GeometryFault } from "./geometry.ts";
import { rotatePage } from "./presets.ts";
import { allSections, currentSection, sectionsIn } from "./sections.ts";
import { setSectionColumns } from "./setSectionColumns.ts";

/** Returns section properties with a page of 600 by 800 pixels, and 500 between the side margins. */
const sectPr = (before = "", after = "") =>
  `<w:sectPr>${before}<w:pgSz w:w="9000" w:h="12000"/><w:pgMar w:top="750" w:right="750" w:bottom="750" w:left="750"
    w:header="300" w:footer="300" w:gutter="0"/>${after}</w:sectPr>`;

/**
 * In pixels the columns are 200, 100 and 160 wide with two gaps of 20, which exactly fills the 500
 * between the margins.
 */
const threeColumns = `<w:cols w:num="3" w:equalWidth="0"><w:col w:w="3000" w:space="300"/><w:col w:w="1500" w:space="300"/>
  <w:col w:w="2400"/></w:cols>`;

/** Returns the text with the selection, and the number of columns before each section. */
function sketch(editor: TestEditor): string {
  // Both lists are consumed from the front during the replacement, so they must be in document
  // order. The first count is the prefix, and each paragraph that holds a section break takes the
  // next one.
  const counts = allSections().map((section) => section.getCols().num ?? 1);
  const marks = [...editor.savedBody.matchAll(/<w:p[ >/].*?(?=<w:p[ >/]|$)/g)].map(([xml]) =>
    xml.includes("<w:sectPr"),
  );
  // Needs one mark per paragraph of the text. The optional bracket keeps the end of a selection
  // before the next count, as in `2:[one¶] 1:two¶`.
  return `${counts.shift()}:${editor.text.replace(/¶]?/g, (mark) => (marks.shift() ? `${mark} ${counts.shift()}:` : mark))}`;
}

describe("inserting a break", () => {
  // A section break is stored in the last paragraph of its section. After a table there is none to
  // hold it, so `|two` adds an empty one, seen as `a¶¶`. Inside a cell nothing is inserted.
  test.each([
    ["on|e", "1:on¶ 1:|e¶a¶two¶"],
    ["one|", "1:one¶ 1:|¶a¶two¶"],
    ["|two", "1:one¶a¶¶ 1:|two¶"],
    ["t[w]o", "1:one¶a¶t¶ 1:[w]o¶"],
    ["|a", "1:one¶|a¶two¶"],
  ])('begins a section at "%s"', async (position, expected) => {
    const editor = await openEditor(p("one") + table(["a"]) + p("two"));
    editor.select(position).run(() => insertSectionBreak("nextPage"));
    expect(sketch(editor)).toBe(expected);
  });

  // For `|head` the paragraph before it can hold the break. Nothing precedes `|one`, so an empty
  // paragraph is added there.
  test.each([
    ["|head", "1:one¶ 1:|head¶"],
    ["|one", "1:¶ 1:|one¶head¶"],
  ])(
    'begins a section at "%s" without leaving an empty heading, and Backspace reverts it',
    async (position, expected) => {
      const heading = '<w:pStyle w:val="Heading1"/>';
      const editor = await openEditor(p("one") + p("head", heading) + sectPr("", "<w:titlePg/>"));
      const original = editor.savedPart("document.xml");
      editor.select(position).run(() => insertSectionBreak("nextPage"));
      // Splitting into exactly two parts proves that the heading style occurs once, so no added
      // paragraph has copied it.
      expect([sketch(editor), editor.savedBody.split(heading)]).toEqual([
        expected,
        [expect.anything(), expect.anything()],
      ]);
      editor.run(deleteBackward);
      expect(editor.savedPart("document.xml")).toBe(original);
    },
  );

  test("keeps the empty paragraph that contains the next section break, also after Backspace", async () => {
    const editor = await openEditor(p("one") + p("two") + p("", sectPr()) + p("three") + sectPr());
    const original = editor.savedBody;
    editor.select("on|e").run(() => insertSectionBreak("nextPage"));
    // `[^p]*` can't run past the end of the paragraph, so the one with the section break must
    // directly follow "two" and can't have been merged into it.
    expect(editor.savedBody).toMatch(/two<[^p]*<\/w:p><w:p><w:pPr><w:sectPr>/);
    editor.run(deleteBackward);
    expect(editor.savedBody).toBe(original);
  });

  test("begins a section that inherits headers and page numbers, and Backspace restores the old one", async () => {
    const footer = '<w:footerReference w:type="default" r:id="footer"/>';
    const editor = await openEditor(p("one") + sectPr(footer, '<w:pgNumType w:start="5"/><w:titlePg/>'), {
      footer: `<w:ftr>${p("foot")}</w:ftr>`,
    });
    const original = editor.savedPart("document.xml");
    editor.select("on|e").run(() => insertSectionBreak("evenPage"));
    expect([currentSection().type, currentSection().footer.defaultId]).toEqual(["evenPage", undefined]);
    // The title page setting hides the footer on page 5. The new section must copy neither that
    // setting nor the start number: its page is 6 and shows the inherited footer.
    expect(currentPages().map(({ number, footer }) => [number, !!footer])).toEqual([
      [5, false],
      [6, true],
    ]);
    editor.run(deleteBackward);
    expect(editor.savedPart("document.xml")).toBe(original);
  });

  test("gives lines the grid of their new section, and undo restores the old one", async () => {
    const grid = (pitch: number) => sectPr("", `<w:docGrid w:type="lines" w:linePitch="${pitch}"/>`);
    const editor = await openEditor(p("one") + p("two", grid(600)) + p("three") + grid(900));
    const heights = () =>
      currentPages()
        .flatMap(({ columns }) =>
          columns.flatMap(({ blocks }) => blocks.flatMap((block) => ("lines" in block ? block.lines : []))),
        )
        .map(({ height }) => Math.round(height));
    // The heights 46 and 69 have the same ratio as the line pitches 600 and 900.
    expect(heights()).toEqual([46, 46, 69]);
    editor.select("|three").run(deleteBackward);
    // The properties of the later section survive when the break is deleted, so the remaining
    // lines all take its wider pitch. Text from the earlier section must be laid out again, not
    // just the line at the caret.
    expect(heights()).toEqual([69, 69]);
    commandManager.undo();
    expect(heights()).toEqual([46, 46, 69]);
  });

  test("begins a new paragraph after a page break", async () => {
    const editor = await openEditor(p("one") + sectPr());
    editor.select("on|e").run(insertPageBreak);
    expect(currentPages().map(({ columns }) => columns[0]!.blocks.length)).toEqual([1, 1]);
    expect(editor.savedBody).toMatch(/on<.*<w:br w:type="page"\/><\/w:r><\/w:p><w:p><w:r><w:t>e</);
  });
});

describe("setting columns", () => {
  // A caret changes the whole section, a selection only its own blocks. `[two¶a]` takes in the
  // whole table, cell b included, and then needs an empty paragraph for the break after it.
  // `[one¶]` already starts its section, so it only gets a break behind it.
  test.each([
    ["t|wo", "2:one¶t|wo¶a¶b¶three¶"],
    ["t[w]o", "1:one¶ 2:t[w]o¶ 1:a¶b¶three¶"],
    ["[two]", "1:one¶ 2:[two]¶ 1:a¶b¶three¶"],
    ["[one¶]", "2:[one¶] 1:two¶a¶b¶three¶"],
    ["thr[ee]", "1:one¶two¶a¶b¶¶ 2:thr[ee]¶"],
    ["[two¶a]", "1:one¶ 2:[two¶a]¶b¶¶ 1:three¶"],
    ["[b¶th]ree", "1:one¶two¶ 2:a¶[b¶th]ree¶"],
  ])('for "%s" puts the selected paragraphs into a section of their own if necessary', async (selection, expected) => {
    const editor = await openEditor(p("one") + p("two") + table(["a", "b"]) + p("three") + sectPr());
    editor.select(selection).run(() => setSectionColumns({ num: 2 }));
    expect(sketch(editor)).toBe(expected);
    // The inserted breaks are continuous, so the text must not move to a new page.
    expect(currentPages()).toHaveLength(1);
  });

  test("keeps the orientation of sections that share a page equal", async () => {
    const editor = await openEditor(p("cover", sectPr()) + p("one") + p("two") + p("three") + sectPr());
    editor.select("[two]").run(() => setSectionColumns({ num: 2 }));
    editor.run(() => changeGeometry(sectionsIn("section"), ({ pgSz }) => ({ pgSz: rotatePage(pgSz, "landscape") })));
    // Only "two" is selected, but its neighbours on the page rotate with it. The cover, on a page
    // of its own, stays 600 wide.
    expect(currentPages().map(({ width }) => width)).toEqual([600, 800]);
    expect(editor.savedPart("document.xml")!.match(/w:orient="landscape"/g)).toHaveLength(3);
  });
});

describe("page size and margins", () => {
  // The limits follow from the page of 600 by 800: a left margin of 502 leaves exactly 48 pixels,
  // 503 leaves 47. With top -400 and bottom 400 no height is left, because the sign is ignored. A
  // header may take up to (800 - 48) / 2 = 376. Six columns need 6 * 48 + 5 * 48 = 528, more than
  // 500.
  test.each<[GeometryChange, GeometryFault | undefined]>([
    [{ pgMar: { left: 502 } }, undefined],
    [{ pgMar: { left: 503 } }, "no_width"],
    [{ pgMar: { top: -400, bottom: 400 } }, "no_height"],
    [{ pgSz: { h: 120 } }, "no_height"],
    [{ pgMar: { header: 400 } }, "no_header_room"],
    [{ cols: { num: 6, space: 48 } }, "no_columns"],
  ])("change %j with the result %s", async (change, fault) => {
    const editor = await openEditor(p("one") + sectPr());
    const before = editor.state;
    expect(editor.run(() => changeGeometry(allSections(), () => change))).toBe(fault);
    if (fault) expect(editor.state).toEqual(before);
  });

  test("aren't changed, and no breaks are inserted, if the columns don't fit", async () => {
    const editor = await openEditor(p("one") + sectPr());
    // Fitting is checked before the selection is isolated, otherwise a refusal would leave breaks
    // behind.
    expect(editor.select("o[n]e").run(() => setSectionColumns({ num: 9 }))).toBe("no_columns");
    expect(sketch(editor)).toBe("1:o[n]e¶");
  });

  test("resize the adjacent one of unequal columns for a margin, and all of them for another page size", async () => {
    const editor = await openEditor(p("one") + sectPr("", threeColumns));
    const widths = () => currentSection().cols.col.map(({ w }) => w);
    editor.run(() => setSectionMargins(currentSection(), { left: 90, right: 30 }));
    // The left margin grows by 40 and takes it from the first column, 200 to 160. The right one
    // shrinks by 20 and gives it to the last, 160 to 180.
    expect(widths()).toEqual([160, 100, 180]);
    // Another 120 pixels would leave the first column 40 wide, below the minimum of 48.
    expect(setSectionMargins(currentSection(), { left: 210 })).toBe("no_columns");
    // The text is now 380 - 90 - 30 = 260 wide. Without the gaps 220 remain for columns that took
    // 440, so each is halved.
    editor.run(() => changeGeometry(allSections(), () => ({ pgSz: { w: 380 } })));
    expect(widths()).toEqual([80, 50, 90]);
  });

  test("narrow tables that are too wide, including nested ones, but leave space for text", async () => {
    // A string pattern replaces only the first match, so the outer table alone gets a preferred
    // width.
    const wide = table([table(["a"]) + p(), "b", "c", "d"]).replace(
      "<w:tblGrid>",
      (grid) => `<w:tblPr><w:tblW w:w="6000" w:type="dxa"/></w:tblPr>${grid}`,
    );
    const editor = await openEditor(wide + p() + table(["e"]) + p() + sectPr());
    editor.run(() => setSectionMargins(currentSection(), { left: 350 }));
    const widths = () =>
      [...editor.savedBody.matchAll(/<w:(?:tblW|gridCol) w:w="([1-9]\d*)"/g)].map(([, w]) => Number(w));
    // 200 pixels are available, or 3000 in the file, shared by four columns of 750. The last table
    // already fits and keeps its 1500.
    expect(widths()).toEqual([3000, 750, 750, 750, 750, expect.toSatisfy((inner) => inner <= 750), 1500]);
    editor.run(() => setSectionMargins(currentSection(), { left: 490 }));
    // Only 60 pixels, or 900, are available now, but the outer columns stop at 351. The table
    // width follows their sum of 1404 instead of the available width.
    expect(widths()).toEqual([1404, 351, 351, 351, 351, 351, 900]);
  });

  test("are all saved after one was changed in a file without margins", async () => {
    const editor = await openEditor(p("one"));
    editor.run(() => setSectionMargins(currentSection(), { left: 20 }));
    // Counts the attributes: all seven margins are written, not just the changed one.
    expect(/<w:pgMar[^>]*>/.exec(editor.savedPart("document.xml")!)![0].match(/=/g)).toHaveLength(7);
  });
});
