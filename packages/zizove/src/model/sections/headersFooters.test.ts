/*
 * Runs small document bodies through opening, an optional change to the model and saving, then
 * compares the resulting parts as text. The bodies come from `sectionEnd`, whose references all
 * point to the same relationship id, `header`, so that reuse within and across sections can be
 * tested.
 */
import { expect, it } from "vitest";
import { listIgnorablePrefixes } from "../../elements/listIgnorablePrefixes.ts";
import { openAndSave } from "../../testing/openAndSave.ts";
import { paragraph } from "../../testing/textXml.ts";
import type { TextNode } from "../inline/TextNode.ts";
import type { SectionHeaderNode } from "./SectionHeaderNode.ts";

const sectionEnd = (...types: string[]) => {
  const references = types.map((type) => `<w:headerReference w:type="${type}" r:id="header"/>`);
  return `<w:p><w:pPr><w:sectPr>${references.join("")}</w:sectPr></w:pPr></w:p>`;
};

const table = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="100"/></w:tblGrid><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl>`;
/**
 * The table comes last on purpose: reading appends a paragraph after it, and the exact comparisons
 * below fail if that paragraph is saved.
 */
const header = `<w:hdr>${paragraph("Глава")}${table}</w:hdr>`;
const textIn = (root: SectionHeaderNode | undefined) => root!.firstChild!.firstChild as TextNode;

it("each use of a header can be edited separately, without changing the file otherwise", async () => {
  const body = `${sectionEnd("default", "first")}${sectionEnd("default")}${paragraph("end")}<w:sectPr/>`;
  const { part } = await openAndSave(body, {
    parts: { header },
    change({ sections: [first, second] }) {
      // The second section repeats the default header, so it inherits the same node. The first
      // page header of the first section is a second use of the part and gets a copy.
      expect(second!.defaultHeader).toBe(first!.defaultHeader);
      expect(textIn(second!.firstPageHeader).value).toBe("Глава");
      textIn(first!.defaultHeader).value = "Раздел";
    },
  });
  expect(part("header.xml")).toBe(header.replace("Глава", "Раздел"));
  // The copy has a generated target that starts with `header-`, which tells it apart from
  // `header.xml`.
  const [, copy] = /Target="(header-[^"]+)"/.exec(part("_rels/document.xml.rels")!)!;
  expect(part(copy!)).toBe(header);
});

it("a removed header is deleted from the file", async () => {
  const { part } = await openAndSave(`${sectionEnd("default")}<w:p/><w:sectPr/>`, {
    parts: { header },
    change({ rels, sections: [section] }) {
      rels.remove(section!.header.defaultId);
      section!.header.defaultId = undefined;
    },
  });
  expect(part("header.xml")).toBeUndefined();
  expect(part("_rels/document.xml.rels")).not.toContain("header");
});

it("our namespaces are declared as ignorable, in addition to existing ones", () => {
  // `w14` is already declared in the second case, so just `qix` is added.
  expect([undefined, "w14 wp14"].map(listIgnorablePrefixes)).toEqual(["qix w14", "w14 wp14 qix"]);
});
