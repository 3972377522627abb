import "@zorvy/mapper/testing";
import type { FlowLayout } from "@zorvy/mapper";
import { expect, test } from "vitest";
import { allSections } from "../pageSetup/sections.ts";
import { currentPages } from "../testing/currentPages.ts";
import { openEditor, TestEditor } from "../testing/openEditor.ts";
import { p } from "../testing/xml.ts";
import { setOddAndEvenPages } from "./headerFooterParts.ts";
import { insertPageNumbers, type PageNumberOptions } from "./insertPageNumbers.ts";

const usual: PageNumberOptions = { place: "footer", alignment: "start", isOnFirstPage: true, start: undefined };
const number = (options: Partial<PageNumberOptions>, sections = allSections()) =>
  insertPageNumbers(sections, { ...usual, ...options });

/** Two sections of two pages each. Only the second has a footer. */
const open = () => {
  const page = p("text", "<w:pageBreakBefore/>");
  const body = `${p("title")}${page}${p("", "<w:sectPr/>")}${p("part")}${page}
    <w:sectPr><w:footerReference w:type="default" r:id="footer"/></w:sectPr>`;
  return openEditor(body, { footer: `<w:ftr>${p("Co")}</w:ftr>` });
};

/** The lines of each page's footer, with ">" before one that stands to the right. */
function footers(): string[] {
  const linesOf = (story: FlowLayout | undefined) =>
    (story?.blocks ?? []).flatMap((block) => (block.kind === "paragraph" ? block.lines : []));
  return currentPages().map(({ footer }) =>
    linesOf(footer)
      .map(
        ({ x, pieces }) => (x ? ">" : "") + pieces.map((piece) => (piece.kind === "text" ? piece.text : "")).join(""),
      )
      .join("/"),
  );
}

test("all pages get one number, below what their footer has, and keep it in the file", async () => {
  const editor = await open();
  editor.run(() => number({}));
  expect(footers()).toEqual(["1", "2", "Co/3", "Co/4"]);
  editor.run(() => number({ alignment: "end", isOnFirstPage: false, start: 0 }));
  expect(footers()).toEqual(["", ">1", "Co/>2", "Co/>3"]);
  new TestEditor(editor.save());
  expect(footers()).toEqual(["", ">1", "Co/>2", "Co/>3"]);
});

test("a section is numbered without the pages before it", async () => {
  const editor = await open();
  editor.run(() => number({ place: "header" }, allSections().slice(1)));
  expect(currentPages().map(({ header }) => header !== undefined)).toEqual([false, false, true, true]);
});

test("first and even pages that have footers of their own are numbered too, and a section can count anew", async () => {
  const editor = await open();
  editor.run(() => setOddAndEvenPages(true));
  editor.run(() => number({ isOnFirstPage: false }));
  editor.run(() => number({}));
  expect(footers()).toEqual(["1", "2", "Co/3", "4"]);
  editor.run(() => number({ isOnFirstPage: false }));
  editor.run(() => number({ start: 11 }, allSections().slice(1)));
  expect(footers()).toEqual(["", "2", "Co/11", "12"]);
});
