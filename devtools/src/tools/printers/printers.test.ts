/*
 * Checks the printers and the node builders against real model nodes. The printer tests open a
 * document from WordprocessingML and select by a pattern in which brackets or a bar mark the ends;
 * the builder tests create nodes without an editor. Console methods are replaced by spies where
 * the output itself is under test.
 */
import "@zorvy/mapper/testing";
import { editorSelection } from "@zorvy/document-editor/diagnostics";
import { openEditor } from "@zorvy/document-editor/testing";
import { DocumentNode, ParagraphNode, SectionNode, TextNode } from "@zorvy/zizove";
import { expect, test, vi } from "vitest";
import { applyProps } from "./applyProps.ts";
import { createTable } from "./createTable.ts";
import { printCursor, printRange } from "./printCursor.ts";

// The rows cover a range within one text, a collapsed selection, where both marks meet, and a
// range over two paragraphs, which takes the form with two lines.
test.each([
  ["t[w]o", "LTR range\n| t^w|o\n"],
  ["tw|o", "RTL range\n| tw^|o\n"],
  ["t[wo¶n]ext", "LTR range\n| Anchor: t^wo¶\n| Head: n|ext¶\n"],
])("the selection %s is printed with marks at its ends", async (pattern, printed) => {
  const editor = await openEditor("<w:p><w:r><w:t>two</w:t></w:r></w:p><w:p><w:r><w:t>next</w:t></w:r></w:p>");
  editor.select(pattern);
  expect(printRange(editorSelection.first, "string")).toBe(printed);
});

test("a cursor outside a text is printed with its node and index", async () => {
  const log = vi.spyOn(console, "log").mockReturnValue();
  const editor = await openEditor("<w:p><w:r><w:t>two</w:t></w:r></w:p>");
  // A document node is neither text nor a sign, so the header is what comes back.
  expect(printCursor({ node: editor.document, index: 0 }, "|", "string")).toBe(
    "Cursor: { index: 0, node: DocumentNode, direction: no }\n",
  );
  editor.select("two|");
  printCursor(editorSelection.first.head);
  // Header and text have to arrive in a single `log` call. The cursor after "two" sits on the
  // paragraph glyph, hence the index 0.
  expect(log).toHaveBeenCalledWith("Cursor: { index: 0, node: ParagraphGlyphNode, direction: left }\ntwo|¶");
});

test("a table is created with the shortcuts converted to properties of the model", () => {
  const table = createTable(
    {
      props: { width: 5000, indent: 100, grid: [60, 40] },
      rows: [["one", { text: "two", props: { vAlign: "center" } }]],
    },
    { withDefaultBorders: true },
  );
  const { tblPr } = table.styles.ownStyles;
  // The grid is kept on the table itself, so it is checked apart from `tblPr`.
  expect(table.grid).toEqual([60, 40]);
  expect(tblPr).toMatchObject({ tblW: { w: 5000, type: "dxa" }, tblInd: { w: 100, type: "dxa" } });
  expect(tblPr!.tblBorders!.insideV).toMatchObject({ val: "single", sz: 1 });
  // The shortcuts must be taken out before the rest is applied, or they would end up in the model
  // as properties.
  expect(tblPr).not.toHaveProperty("width");
});

test("properties are set on the objects in which a node keeps them", () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  const [section, paragraph, text] = [new SectionNode(), new ParagraphNode(), TextNode.new({ value: "a" })];
  applyProps(section, { pgSz: { w: 300 }, titlePg: true });
  applyProps(paragraph, { jc: "center", rPr: { b: true } });
  applyProps(text, { i: true });
  expect([section.pgSz.w, section.titlePg, paragraph.jc]).toEqual([300, true, "center"]);
  // Paragraph and text both get character properties, but by different routes: the paragraph's
  // were nested in `rPr`, the text's were given directly.
  expect([paragraph.styles.ownStyles.getOwnCharStyle("b"), text.styles.ownStyles.getOwnCharStyle("i")]).toEqual([
    true,
    true,
  ]);
  // This has to precede the call with the document node, which is meant to warn.
  expect(warn).not.toHaveBeenCalled();
  applyProps(new DocumentNode(), { i: true });
  expect(warn).toHaveBeenCalledWith("There is no props apply strategy for DocumentNode! Properties weren't applied!");
});
