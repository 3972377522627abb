/*
 * Checks that a layout updated after edits has the same pages as one made from scratch, and that
 * it does no more work than needed. The main test makes a long chain of pseudo-random edits to one
 * document and compares the updated layout with a fresh `DocumentLayout`. The others count pauses
 * and measurements, compare pages and lines by identity, or check the displayed text, where `|`
 * separates lines.
 */
import { fontRuler } from "@zorvy/graphics";
import { FileRuler, LayoutTextMeasurer } from "@zorvy/graphics/testing";
import { runToEnd } from "@zorvy/utils";
import {
  BreakNode,
  type DocumentNode,
  ModelNode,
  type ModelTreeNode,
  ParagraphNode,
  SectionNode,
  showRevisedTree,
  TextNode,
} from "@zorvy/zizove";
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { layOut, linesOf, paragraph, run, section, textOfPage } from "../testing/layOut.ts";
import { DocumentLayout } from "./DocumentLayout.ts";

/**
 * The lengths 5, 4, 3 and 2 repeat, so that lines break at uneven places: `words(4)` is "слово
 * лово ово во", 17 characters. `words(0)` is empty.
 */
const words = (count: number) => Array.from({ length: count }, (_, index) => "слово".slice(index % 4)).join(" ");
const repeat = (count: number, make: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => make(index)).join("");
const tracked = (tag: string, id: number, content = "") => `<w:${tag} w:id="${id}" w:author="А">${content}</w:${tag}>`;
const deleted = (id: number, text: string) => tracked("del", id, `<w:r><w:delText>${text}</w:delText></w:r>`);

function nodesOf<Node extends ModelTreeNode>(
  root: ModelTreeNode,
  Class: abstract new (...args: any[]) => Node,
): Node[] {
  return [...root.stableChildren].flatMap((node) => [
    ...(node instanceof Class ? [node] : []),
    ...nodesOf(node, Class),
  ]);
}

const newParagraph = (text: string) => new ParagraphNode().append(new TextNode().setValue(text));

/** Returns everything about the pages, with nodes replaced by their ids. */
function describePages({ pages }: DocumentLayout): string[] {
  return pages.map((page) =>
    JSON.stringify(page, function (key, value) {
      // `value` may already be the result of a `toJSON` method, so the raw property is read from
      // its holder. Replacing nodes keeps the document tree out of the string.
      const own = this[key];
      return own instanceof ModelNode ? ((own as ModelTreeNode)._id ?? own._typeName) : value;
    }),
  );
}

describe("DocumentLayout", () => {
  const item = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>';
  const cell = (text: string) => `<w:tc>${paragraph(text)}</w:tc>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol w:w="1500"/><w:gridCol w:w="1500"/></w:tblGrid>
    ${repeat(8, (row) => `<w:tr>${cell(words(row * 2))}${cell("да")}</w:tr>`)}</w:tbl>`;
  // Uses the revision ids from `id` to `id + 2`, so the arguments of two calls must differ by at
  // least 3. The last two paragraphs are separated by a deleted paragraph mark, so the revision
  // mode decides whether they are displayed as one.
  const text = (id: number) =>
    repeat(8, (index) => paragraph(words(index * 4), ["", item, "<w:keepNext/>"][index % 3])) +
    paragraph(run("до ") + deleted(id, words(9)), `<w:rPr>${tracked("del", id + 1)}</w:rPr>`) +
    paragraph(tracked("ins", id + 2, run(words(9))) + run(" после"));
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const entry = `<w:hyperlink w:anchor="a">${run("глава", '<w:rStyle w:val="Hyperlink"/>')}</w:hyperlink>`;
  const contents =
    paragraph(`${mark("begin")}<w:r><w:instrText>TOC</w:instrText></w:r>${mark("separate")}${entry}`) +
    repeat(3, () => paragraph(entry)) +
    paragraph(mark("end"));
  // Section properties apply to the text before them, which gives four sections: one with the
  // footer, one with two columns, a continuous one that contains a page break, and one that begins
  // on an odd page.
  const mixed =
    contents +
    text(10) +
    table +
    paragraph("конец", section(30, 8, '<w:footerReference w:type="default" r:id="footer"/>')) +
    text(20) +
    paragraph("колонки", section(30, 8, '<w:type w:val="continuous"/><w:cols w:num="2" w:space="150"/>')) +
    paragraph("разрыв\f") +
    paragraph("ещё", section(30, 8, '<w:type w:val="continuous"/>')) +
    text(30) +
    section(30, 8, '<w:type w:val="oddPage"/>');
  // The total in the footer makes pages depend on the length of the document, so an edit far below
  // can invalidate them.
  const parts = {
    footer: `<w:ftr>${paragraph(`${run("с. ")}<w:fldSimple w:instr="PAGE"/><w:fldSimple w:instr="NUMPAGES"/>`)}</w:ftr>`,
    numbering: `<w:numbering><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/>
      <w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum>
      <w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`,
  };

  type Pick = <T>(choices: readonly T[]) => T;
  // The order of these entries, and of the `pick` calls in them, determines what a seed does.
  const edits: Record<string, (document: DocumentNode, pick: Pick) => unknown> = {
    type: (document, pick) => pick(nodesOf(document, TextNode)).setValue(words(pick([0, 1, 7, 40]))),
    "change a place in a text": (document, pick) => {
      const text = pick(nodesOf(document, TextNode));
      // For 10 characters, 0.3 gives index 3, and the character there is replaced or removed. With
      // 1, the index is the length, so the choice is appended.
      const at = Math.floor(text.length * pick([0.3, 0.6, 0.9, 1]));
      text.setValue(text.value.slice(0, at) + pick([" ", "", "оооо"]) + text.value.slice(at + 1));
    },
    "add a paragraph": (document, pick) =>
      newParagraph(words(6)).appendToTarget(pick(nodesOf(document, ParagraphNode))),
    "begin a section anew": (document, pick) => pick(document.sections).prepend(newParagraph("начало")),
    "remove a paragraph": (document, pick) =>
      pick(nodesOf(document, ParagraphNode).filter(({ parent }) => parent!.childrenCount > 1)).removeSelf(),
    "add a break": (document, pick) =>
      pick(nodesOf(document, ParagraphNode)).append(BreakNode.new({ type: pick(["page", "column"] as const) })),
    format: (document, pick) =>
      pick(nodesOf(document, ParagraphNode)).styles.ownStyles.update({
        pPr: pick([
          { keepNext: true },
          { numPr: { numId: 1, ilvl: 0 } },
          { spacing: { before: 30 } },
          { pageBreakBefore: true },
        ]),
      }),
    "change a margin": (document, pick) => (pick(document.sections).pgMar.right = pick([20, 40, 60])),
    "change a break": (document, pick) =>
      (pick(document.sections).type = pick(["continuous", "nextPage", "evenPage", "nextColumn"])),
    "count anew": (document, pick) => (pick(document.sections).pgNumType = pick([{ start: 5 }, { fmt: "upperRoman" }])),
    "add a section": (document, pick) => {
      const before = pick(document.sections);
      new SectionNode().append(newParagraph("раздел")).appendToTarget(before);
    },
    "write in the footer": (document, pick) =>
      nodesOf(document.sections[0]!.defaultFooter!, TextNode)[0]!.setValue(words(pick([1, 12]))),
    "change the defaults": (document, pick) => (document.styles.ownStyles.rPr!.sz = pick([9, 10, 12])),
    "show changes otherwise": (document, pick) =>
      (document.revisions.mode = pick(["all_markup", "final", "original"] as const)),
  };

  it.each([1, 55434, 110867, 221733])("has the same pages as a new layout after any edits (seed %i)", async (seed) => {
    // A Lehmer generator, which makes failures repeatable. The products stay below 2^53 and are
    // therefore exact. A seed of 0 would yield 0 forever. Seed 1 first becomes 48271, and 48271 %
    // 14 is 13, so its first edit is the last entry of `edits`.
    const pick: Pick = (choices) => choices[(seed = (seed * 48271) % 2147483647) % choices.length]!;
    const { document, layout } = await layOut(mixed, parts);
    onTestFinished(showRevisedTree(document));
    for (let step = 0; step < 60; step++) {
      const name = pick(Object.keys(edits));
      edits[name]!(document, pick);
      // About a quarter of the updates are abandoned at their first pause. They have already
      // detected the changes, but later pages are still the previous ones, so the next update must
      // recognise those as outdated by itself.
      if (pick([true, false, false, false])) {
        // The next edit is made before this update has finished.
        layout.update().next();
        continue;
      }
      runToEnd(layout.update());
      const fresh = new DocumentLayout(document);
      runToEnd(fresh.update());
      expect(describePages(layout), `step ${step}: ${name}`).toEqual(describePages(fresh));
    }
  });

  it("only lays out the pages from a change to the first unchanged page", async () => {
    const { document, layout, pages } = await layOut(
      repeat(6, () => repeat(5, () => paragraph("а")) + paragraph("\f")) + section(10, 4),
    );
    // Index 12 is in the third group. The new text has 17 characters and needs two lines instead
    // of one, but the page break that ends the group absorbs the extra line, so the fourth group
    // starts as before.
    nodesOf(document, TextNode)
      .filter(({ value }) => value)[12]!
      .setValue(words(4));
    expect(layout.isLayoutReadyThrough(0)).toBe(false);
    const pauses = [...layout.update()];
    expect(layout.pages.flatMap((page, index) => (page === pages[index] ? [] : index))).toEqual([4, 5]);
    expect(pauses).toHaveLength(2);
    expect(layout.isLayoutReadyThrough(pages.length - 1)).toBe(true);
  });

  it.each([
    ["words", words(20_000)],
    ["one word", "а".repeat(80_000)],
  ])("only measures the part of a huge paragraph of %s that fits on the page", async (_, text) => {
    const { document } = await layOut(paragraph(text) + section(60, 40));
    // The spy is installed after `layOut`, whose complete layout would be counted too. The single
    // `next` below stops after one page.
    const widthOf = vi.spyOn(LayoutTextMeasurer.prototype, "widthOf");
    onTestFinished(() => widthOf.mockRestore());
    new DocumentLayout(document).update().next();
    const measured = widthOf.mock.calls.map(([text]) => text);
    // A page of 60 by 40 characters holds about 2400. The first limit catches too many
    // measurements, the second a single one of the whole text.
    expect(measured.length).toBeLessThan(5000);
    expect(Math.max(...measured.map(({ length }) => length))).toBeLessThan(5000);
  });

  it("keeps the lines above an edit, except for one that a shortened word could move up to", async () => {
    const { document, layout, pages } = await layOut(paragraph("ааааааааа бббббб вввввв гг") + section(10, 4));
    // With 10 characters per line, the lines were "ааааааааа", "бббббб" and "вввввв гг". The
    // shortened "ввв" now fits exactly behind "бббббб" (6 + 1 + 3), so the line above the edit
    // changes too. The first line is followed by the same word as before and must remain the same
    // object.
    nodesOf(document, TextNode)[0]!.setValue("ааааааааа бббббб ввв ввв гг");
    runToEnd(layout.update());
    expect(textOfPage(layout.pages[0]!)).toBe("ааааааааа|бббббб ввв|ввв гг");
    expect(linesOf(layout.pages[0]!.columns[0])[0]).toBe(linesOf(pages[0]!.columns[0])[0]);
  });

  it("displays the paragraph that was added after a table once another one follows it", async () => {
    const table = `<w:tbl><w:tr><w:tc>${paragraph("а")}</w:tc></w:tr></w:tbl>`;
    const { document, layout } = await layOut(table + section(10, 6));
    nodesOf(document, SectionNode)[0]!.append(newParagraph("б"));
    const fresh = new DocumentLayout(document);
    for (const each of [layout, fresh]) runToEnd(each.update());
    expect(describePages(layout)).toEqual(describePages(fresh));
  });

  it("updates its pages after a font was loaded", async () => {
    const { layout } = await layOut(paragraph("аа бб вв") + section(10, 4));
    const arrive = () => (fontRuler as FileRuler).familyChanged.fire("Courier New");
    const measureWidth = vi.spyOn(FileRuler.prototype, "measureWidth").mockReturnValue(1);
    // The mock is removed before the event is fired again. In the opposite order, a new
    // measurement could still return 1.
    onTestFinished(() => {
      measureWidth.mockRestore();
      arrive();
    });
    arrive();
    runToEnd(layout.update());
    expect(textOfPage(layout.pages[0]!)).toBe("аа бб|вв");
  });

  it("displays revisions according to the current mode", async () => {
    // The deleted paragraph mark joins both paragraphs in "final", where "б" is also gone: "авг".
    // In "original" the mark and "б" remain, but the inserted "в" is missing: "аб|г". With all
    // markup, everything is displayed: "аб|вг".
    const body =
      paragraph(run("а") + deleted(1, "б"), `<w:rPr>${tracked("del", 2)}</w:rPr>`) +
      paragraph(tracked("ins", 3, run("в")) + run("г"));
    const { document, layout } = await layOut(body);
    onTestFinished(showRevisedTree(document));
    const displayed = (["final", "original", "all_markup"] as const).map((mode) => {
      document.revisions.mode = mode;
      runToEnd(layout.update());
      return textOfPage(layout.pages[0]!);
    });
    expect(displayed).toEqual(["авг", "аб|г", "аб|вг"]);
  });
});
