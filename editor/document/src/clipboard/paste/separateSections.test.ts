// @vitest-environment happy-dom
import { beforeEach, describe, expect, test } from "vitest";
import { allSections } from "../../pageSetup/sections.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { StoryText } from "../../testApi/StoryText.ts";
import { openEditor, type TestEditor } from "../../testing/openEditor.ts";
import { p } from "../../testing/xml.ts";
import { revisionMode, setTracking } from "../../tracking/RevisionMode.ts";
import { resolveAllRevisions } from "../../tracking/resolveRevisions.ts";
import { copyContentOf } from "../copy/copyContentOf.ts";
import { copyRangesToModelFragment } from "../copy/copyRanges.ts";
import { toHtml } from "../copy/toHtml.ts";
import { cutRanges } from "../cutRanges.ts";
import { moveTextRange } from "../drag/moveTextRange.ts";
import type { Fragment } from "../Fragment.ts";
import { htmlToFragment } from "../html/htmlToFragment.ts";
import { pasteFragment } from "./pasteFragment.ts";

const header = (id: string) => `<w:headerReference w:type="default" r:id="${id}"/>`;
const portrait = '<w:pgSz w:w="9000" w:h="12000"/>';
/**
 * Section properties inside a paragraph end the section with that paragraph, so a2 and b2 close
 * the first two sections, and the last properties apply to c1 and c2. The third section names no
 * header and therefore shows the second one.
 */
const body =
  p("a1") +
  p("a2", `<w:sectPr>${header("header1")}${portrait}<w:pgNumType w:start="5"/><w:titlePg/></w:sectPr>`) +
  p("b1") +
  p(
    "b2",
    `<w:sectPr>${header("header2")}<w:pgSz w:w="12000" w:h="9000"/><w:pgNumType w:fmt="lowerRoman"/></w:sectPr>`,
  ) +
  p("c1") +
  p("c2") +
  `<w:sectPr>${portrait}<w:cols w:num="2"/></w:sectPr>`;
const headers = { header1: `<w:hdr>${p("1")}</w:hdr>`, header2: `<w:hdr>${p("2")}</w:hdr>` };

/**
 * Describes each section as "A1t5:text": "L" for landscape or the number of its columns, its header, "t" for a
 * different first page, "i" for Roman page numbers, and its first page number.
 */
function sketch(): string {
  return allSections()
    .map((section) => {
      const { w, h } = section.getPgSz();
      // A width above the height gives "L" and hides the number of columns; without a number, one
      // column is assumed.
      const pages = w > h ? "L" : (section.getCols().num ?? 1);
      const { fmt, start = "" } = section.getPgNumType() ?? {};
      const beginning = (section.getTitlePg() ? "t" : "") + (fmt === "lowerRoman" ? "i" : "") + start;
      return `${pages}${new StoryText(section.defaultHeader!).plain[0]}${beginning}:${new StoryText(section).plain}`;
    })
    .join(" ");
}

let editor: TestEditor;
beforeEach(async () => {
  editor = await openEditor(body, headers);
});

/**
 * The source has to be read before the target is selected, since both readers use the current
 * selection.
 */
const paste = (source: string, target: string, read: () => Fragment) => {
  editor.select(source);
  const fragment = read();
  editor.select(target).run(() => pasteFragment(fragment));
};
const copy = () => copyRangesToModelFragment(editorSelection.ranges)!;
const copyAsHtml = () => htmlToFragment(toHtml(copyContentOf(editorSelection.ranges))({}));

/**
 * Takes the ranges of the source before the second selection replaces them.
 */
function drag(source: string, target: string): void {
  const { ranges } = editor.select(source) && editorSelection;
  const { from } = editor.select(target) && editorSelection.first;
  editor.run(() => moveTextRange(from, ranges));
}

/**
 * In "11t5", the digits stand for one column and header 1, followed by a different first page and
 * page number 5. "22" means two columns and the inherited header 2.
 */
const [a, b, c] = ["11t5:a1¶a2¶", "L2i:b1¶b2¶", "22:c1¶c2¶"];

describe("a copied section", () => {
  // A copy of the first section shows "11t" without 5 when it lands after c1, because its start
  // number isn't repeated. In the last case, the pasted c joins the rest of a1; that text keeps
  // one column and header 1, while "t5" stays with the section that now comes first.
  test.each([
    ["[b1¶b2¶]", "|c1", `${a} ${b} ${b} ${c}`],
    ["[b1¶b2¶]", "c|1", `${a} ${b} 22:c¶ ${b} 22:1¶c2¶`],
    ["[b1¶b2¶]", "c1|", `${a} ${b} 22:c1¶ ${b} 22:c2¶`],
    ["[b1¶b2¶]", "c2|", `${a} ${b} ${c} ${b}`],
    ["[b1¶b2¶]", "|a1", `${b} ${a} ${b} ${c}`],
    ["[b1¶b2¶]", "a2|", `${a} ${b} ${b} ${c}`],
    ["[a1¶a2¶b1¶b2¶]", "c1|", `${a} ${b} 22:c1¶ 11t:a1¶a2¶ ${b} 22:c2¶`],
    ["a[2¶b1¶b2¶c]1", "a|1", `11t5:a2¶ ${b} 11:c1¶a2¶ ${b} ${c}`],
  ])('"%s" keeps its page setup at "%s", and so does the text around it', (source, target, expected) => {
    paste(source, target, copy);
    expect(sketch()).toBe(expected);
  });

  // HTML carries the landscape layout but not the Roman page numbers, hence "L2" instead of "L2i".
  // Header 2 is the one that the section before it shows.
  test("keeps its page setup as HTML", () => {
    paste("[b1¶b2¶]", "c1|", copyAsHtml);
    expect(sketch()).toBe(`${a} ${b} 22:c1¶ L2:b1¶b2¶ 22:c2¶`);
  });

  // The targets cover the start, middle and end of sections, where different breaks are inserted.
  // Rejecting them must restore all three sections exactly.
  test.each(["|c1", "c|1", "c2|", "|a1", "a2|"])('leaves no trace at "%s" if its insertion is rejected', (target) => {
    void revisionMode.isTracking;
    setTracking(true);
    paste("[b1¶b2¶]", target, copy);
    resolveAllRevisions("reject");
    expect(sketch()).toBe(`${a} ${b} ${c}`);
  });
});

test.each([
  ["[b1¶b2¶]", "c|1", `${a} 22:c¶ ${b} 22:1¶c2¶`],
  ["[b1¶b2¶]", "|a1", `${b} ${a} ${c}`],
  ["[b2¶]", "c2|", `${a} L2i:b1¶ ${c} L2i:b2¶`],
])(`moving "%s" to "%s" doesn't change the page setup of other text`, (source, target, expected) => {
  drag(source, target);
  expect(sketch()).toBe(expected);
});

// Cutting from the end of a2 up to the end of b2 leaves the paragraph mark of b2, yet a2 must keep
// the setup of its own section. Cutting only the mark of b2 joins the sections: the result has the
// two columns of the last one and still the Roman numbers.
test.each([
  ["[a1¶a2¶]", `${b} ${c}`],
  ["[a2¶]", `11t5:a1¶ ${b} ${c}`],
  ["a2[¶b1¶b2]", `${a} ${c}`],
  ["b2[¶]", `${a} 22i:b1¶b2c1¶c2¶`],
])('cutting "%s" results in %s', (source, expected) => {
  editor.select(source).run(() => cutRanges(editorSelection.ranges));
  expect(sketch()).toBe(expected);
});
