/*
 * Tests the styles of a document as a whole: which ones are in use, how added styles replace
 * built-in ones, how they are found by name, and how definitions become styles. Two further tests
 * cover the visibility of latent styles and the way of a styles part through reading, a JSON copy
 * and writing. Each test creates its own document or definitions, so they share no state apart
 * from the node types, which the last import registers for all of them.
 */
import { runToEnd, stopCounter } from "@zorvy/utils";
import type { Typed } from "@zorvy/xsd-types";
import { describe, expect, it } from "vitest";
import { readChunk } from "../../chunk/readChunk.ts";
import { writeChunk } from "../../chunk/writeChunk.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { buildStyleGraph, type StyleDefinition } from "./buildStyleGraph.ts";
import { ParagraphStyleClass, TextStyleClass } from "./styleClasses.ts";
import { readStylesPart, writeStylesPart } from "./stylesPart.ts";
// The module that registers all node types must be loaded before snapshots are read.
import "../../index.ts";

/**
 * Builds the style from a snapshot, so `data` can have any serialized member, for example
 * `aliases` as one string separated by commas.
 */
const paragraphStyle = (data: object) => ParagraphStyleClass.from({ _typeName: "ParagraphStyleClass", ...data });

describe("the styles of a document", () => {
  it("are in use while a paragraph or a run refers to them", () => {
    const document = new DocumentNode();
    // The run is a child of the paragraph, so both styles come into use when the paragraph is
    // added to the document, and Hyperlink goes out of use when its children are cleared.
    const link = { _typeName: "TextNode", value: "a", styles: { ownStyles: { rPr: { styleId: "Hyperlink" } } } };
    const paragraph = ParagraphNode.from({ styles: { ownStyles: { pPr: { styleId: "Title" } } }, children: [link] });
    document.append(new SectionNode().append(paragraph));
    expect([...document.styles.usedStyles]).toEqual(["Title", "Hyperlink"]);
    paragraph.clearChildren();
    expect([...document.styles.usedStyles]).toEqual(["Title"]);
  });

  it("replace built-in styles with the same names, and references to these", () => {
    const { styles } = new DocumentNode();
    // The name decides what is replaced, not the id: style "a" takes the place of the built-in
    // Normal, and Title, which was based on Normal, now names "a" as its base.
    styles.addClass(paragraphStyle({ styleId: "a", name: "Normal", default: true }));
    styles.addClass(paragraphStyle({ styleId: "h1", name: "Heading 1", aliases: "Глава,H1" }));
    expect([
      styles.getById("Normal"),
      styles.getById("Title")?.basedOn,
      styles.getDefault("paragraph")?.styleId,
    ]).toEqual([undefined, "a", "a"]);
    // "Heading 1" replaces the built-in "heading 1" although the case differs, so h1 stands here
    // instead of Heading1. Sorting keeps the check independent of the order in the set.
    expect([...styles.headingStyles].sort()).toEqual(["Heading2", "Heading3", "Title", "h1"]);
    // Lookups ignore case for the name and the aliases, including letters outside ASCII, while
    // `aliases` still returns the original spelling.
    for (const key of ["HEADING 1", "глава", "h1"]) expect(styles.find(key)?.styleId).toBe("h1");
    expect(styles.getById("h1")?.aliases).toBe("Глава,H1");
  });

  it("may have the same name, but there is only one default per kind", () => {
    const { styles } = new DocumentNode();
    const first = paragraphStyle({ styleId: "a", name: "Body", default: true });
    styles.addClass(first).addClass(paragraphStyle({ styleId: "b", name: "body", default: true }));
    // The style that was added first is the one found by the shared name. The second keeps its own
    // name but takes over the default, which clears the flag of the first.
    expect([styles.find("Body"), styles.getById("b")?.name, first.default]).toEqual([first, "body", undefined]);
    styles.addClass(TextStyleClass.new({ styleId: "c", name: "Body" }));
    // A kind narrows the search: the character style is found although a paragraph style has the
    // same name, and without a table style of that name there is no result.
    expect([styles.find("body", "character")?.styleId, styles.find("body", "table")]).toEqual(["c", undefined]);
    styles.removeClass("a").removeClass("b").removeClass("c");
    // Removing the default style leaves its kind without a default; the built-in Normal does not
    // get the role back.
    expect([styles.find("Body"), styles.getDefault("paragraph")]).toEqual([undefined, undefined]);
  });

  it("are created from definitions, each after the styles that it refers to", () => {
    const base: StyleDefinition = { styleId: "Base", name: "Base", type: "paragraph" };
    // Top comes before its base in the input to show the sorting, and names itself as `next` to
    // show that this is accepted.
    const built = buildStyleGraph([{ ...base, styleId: "Top", basedOn: "Base", next: "Top" }, base]);
    expect([...built.keys()]).toEqual(["Base", "Top"]);
    expect(() => buildStyleGraph([{ ...base, basedOn: "None" }])).toThrow("is not defined");
    // The base is offered under the key Base2 because the new definition has the id Base itself,
    // and a reference to its own id would be ignored instead of failing the check of the kind.
    expect(() =>
      buildStyleGraph([{ ...base, type: "character", basedOn: "Base2" }], new Map([["Base2", built.get("Base")!]])),
    ).toThrow("Base style must be text style");
  });
});

it("latent styles are shown once they or the headings before them are used", () => {
  const document = new DocumentNode();
  const { styles, latentStyles } = document;
  for (const level of [4, 5]) styles.addClass(paragraphStyle({ styleId: `H${level}`, name: `heading ${level}` }));
  // Everything is hidden by default here, and only heading 5 has `unhideWhenUsed`. The keys of the
  // collection are lowercase, whatever the case of the name.
  latentStyles.update({
    defaults: { ...latentStyles.defaults, semiHidden: true },
    collection: { "heading 5": { name: "Heading 5", unhideWhenUsed: true }, "heading 4": { name: "heading 4" } },
  });
  const visible = () => ["heading 4", "HEADING 5", "none"].map((name) => latentStyles.getVisibility(name));
  expect(visible()).toEqual([false, false, false]);
  const paragraph = ParagraphNode.from({ styles: { ownStyles: { pPr: { styleId: "H4" } } } });
  new SectionNode().appendTo(document).append(paragraph);
  // Using heading 4 shows heading 5, the next heading, because that one has `unhideWhenUsed`.
  // Heading 4 stays hidden although it is in use, because it lacks this flag.
  expect(visible()).toEqual([false, true, false]);
  // The exception for heading 5 sets neither value, so both come from the defaults.
  expect([latentStyles.getProp("Heading 5", "uiPriority"), latentStyles.getProp("Heading 5", "semiHidden")]).toEqual([
    99,
    true,
  ]);
});

it("styles are unchanged after going from a file through another process and back into a file", () => {
  const element = (tag: string, type: string, members: object) => ({ __tag: tag, __type: `w:CT_${type}`, ...members });
  const bold = element("rPr", "RPr", { children: [element("b", "OnOff", { val: true })] });
  const table = element("style", "Style", {
    type: "table",
    styleId: "Grid",
    name: element("name", "String", { val: "Сетка" }),
    rsid: element("rsid", "LongHexNumber", { val: "00A77B3E" }),
    children: [element("tblStylePr", "TblStylePr", { type: "firstRow", rPr: bold })],
  });
  // This style has neither id nor name, so reading drops it. The next one has no type and comes
  // back as a paragraph style.
  const nameless = element("style", "Style", { type: "paragraph" });
  const kindless = element("style", "Style", { styleId: "Old", rPr: bold });
  const latentStyles = element("latentStyles", "LatentStyles", {
    count: 376,
    children: [element("lsdException", "LsdException", { name: "List", locked: true })],
  });
  const docDefaults = element("docDefaults", "DocDefaults", {
    rPrDefault: element("rPrDefault", "RPrDefault", { rPr: bold }),
    pPrDefault: element("pPrDefault", "PPrDefault", {}),
  });
  // `rsid` and the empty `pPrDefault` have no property of their own in the model; they check that
  // such members survive as unsupported data.
  const part = element("styles", "Styles", { docDefaults, latentStyles, children: [table, nameless, kindless] });

  const document = new DocumentNode();
  runToEnd(readStylesPart(part as unknown as Typed<"w:CT_Styles">, document, stopCounter()));
  // Going through JSON text ensures that the snapshot holds plain data only, as it must to reach
  // another process.
  const copy = readChunk(JSON.parse(JSON.stringify(writeChunk(document)))) as DocumentNode;
  expect(copy.styles.getById("Grid")?.getCharStyle("b", 1)).toBe(true);
  const written = writeStylesPart(copy) as any;
  expect(written).toMatchObject({ docDefaults, latentStyles });
  const style = (id: string) => written.children.find(({ styleId }: any) => styleId === id);
  // The match allows additional members in the written elements. The expected type of "Old" is set
  // explicitly because writing adds the one that was missing.
  expect([style("Grid"), style("Old")]).toMatchObject([table, { ...kindless, type: "paragraph" }]);
});
