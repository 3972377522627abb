/*
 * Checks the order in which a visitor enters and leaves nodes, and what its handlers can control,
 * mostly by turning each visit into a short string of letters. The tests share one document that
 * is built when the module loads, so they mustn't change it. The test that removes nodes builds a
 * paragraph of its own.
 */
import { describe, expect, it } from "vitest";
import { ParagraphIdentity, TextIdentity } from "../common/identities.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { DocumentNode } from "../model/document/DocumentNode.ts";
import { TextNode } from "../model/inline/TextNode.ts";
import { ParagraphNode } from "../model/paragraphs/ParagraphNode.ts";
import { SectionNode } from "../model/sections/SectionNode.ts";
import { NodeRange } from "../ranges/NodeRange.ts";
import { RangeSet } from "../ranges/RangeSet.ts";
import { type VisitOptions, Visitor, type VisitTarget } from "./Visitor.ts";
import { VisitorKind } from "./VisitorKind.ts";

/** Two sections: "ab cd" and "ef". Each pair of letters is a paragraph with two text nodes. */
const document = new DocumentNode();
for (const paragraphs of [["ab", "cd"], ["ef"]]) {
  const section = new SectionNode();
  for (const letters of paragraphs) {
    const paragraph = new ParagraphNode();
    for (const value of letters) paragraph.append(TextNode.new({ value }));
    section.append(paragraph);
  }
  document.append(section);
}
/**
 * Each letter occurs once in the document, so its value is enough to find the node.
 */
const texts = new Map<string, ModelTreeNode>();
Visitor.new()
  .compose(VisitorKind.TextNode, (text) => void texts.set(text.value, text))
  .visit(document);
const at = (value: string) => texts.get(value)!;
const range = (from: string, to: string) => new NodeRange(at(from), at(to));

const letterOf = (node: ModelTreeNode) => {
  if (TextIdentity.is(node)) return node.value;
  if (ParagraphIdentity.is(node)) return "P";
  // Nodes of other types add nothing to the path.
  return { DocumentNode: "D", SectionNode: "S", ParagraphGlyphNode: "¶" }[node._typeName] ?? "";
};
/**
 * Returns the nodes in the order in which a visitor enters them, with a dot wherever it leaves a node that isn't a
 * leaf.
 */
function path(target: VisitTarget, options?: VisitOptions): string {
  let met = "";
  Visitor.new()
    .compose(VisitorKind.all, (node) => {
      met += letterOf(node);
      // The returned function runs after the children, so in "SPef¶..." the dots stand for leaving
      // the paragraph, the section and the document.
      return () => {
        if (!node.isLeaf) met += ".";
      };
    })
    .visit(target, options);
  return met;
}

describe("a visitor visits", () => {
  // With several ranges, "DSPab.." comes from the first. The second has the same section,
  // paragraph and "b", which aren't entered again, so it adds only "¶" and "Pc.". The third adds
  // "SPf..", and the last dot leaves the document, which stays open until all ranges are done.
  it.each<[string, VisitTarget, VisitOptions | undefined, string]>([
    ["everything", document, undefined, "DSPab¶.Pcd¶..SPef¶..."],
    ["everything backwards", document, { direction: "rtl" }, "DSP¶fe..SP¶dc.P¶ba..."],
    ["a range and its ancestors", range("b", "c"), undefined, "DSPb¶.Pc..."],
    ["only the range", range("b", "c"), { from: "commonParent" }, "SPb¶.Pc.."],
    ["a range backwards", range("b", "e"), { direction: "rtl" }, "DSPe..SP¶dc.P¶b..."],
    ["a single node", at("d"), { from: "commonParent" }, "d"],
    ["a single node and its ancestors", at("d"), undefined, "DSPd..."],
    [
      "each node of several ranges once",
      new RangeSet([range("a", "b"), range("b", "c"), range("f", "f")]),
      undefined,
      "DSPab..¶Pc.SPf...",
    ],
    ["nothing without a range", new RangeSet(), undefined, ""],
  ])("%s", (_, target, options, met) => {
    expect(path(target, options)).toBe(met);
  });
});

it("lets handlers skip children, stop and add other handlers", () => {
  const met: string[] = [];
  const note = (prefix: string) => (node: ModelTreeNode) => void met.push(prefix + letterOf(node));
  // The first handler stops itself after "a". The second skips the children of paragraphs, for
  // itself only, so it meets no text. The third attaches a handler in the last section, which
  // notes "e". At "f", the fourth stops everything before the attached handler is called.
  const visitor = Visitor.new()
    .compose(VisitorKind.TextNode, (text, { stop }) => {
      note("first ")(text);
      stop();
    })
    .compose(VisitorKind.all, (node, { stopPropagation }) => {
      if (ParagraphIdentity.is(node)) stopPropagation();
      if (TextIdentity.is(node)) note("never ")(node);
    })
    .compose(VisitorKind.SectionNode, (section, { attach }) => {
      if (section.isLast) attach(VisitorKind.ParagraphChild, note("last "));
    })
    .compose(VisitorKind.TextNode, (text, { stopAll }) => {
      if (text.value === "f") stopAll();
    });
  visitor.visit(document);
  expect(met).toEqual(["first a", "last e"]);
  // Empties the same array, because `note` keeps writing to it.
  met.length = 0;
  // Without `clear`, the handlers from above would run here too.
  visitor.clear().compose(VisitorKind.all, note("")).visitUp(at("c"));
  expect(met.join("")).toBe("cPSD");
});

it("removes an attached handler after the node where it was attached", () => {
  let met = "";
  Visitor.new()
    .compose(VisitorKind.SectionNode, (section, { attach }) => {
      // Attached in the first section only, so "e" and "f" would appear if the handler outlived
      // that section.
      if (!section.isLast) attach(VisitorKind.TextNode, (text) => void (met += text.value));
    })
    .visit(document);
  expect(met).toBe("abcd");
});

it("continues after a handler has removed the current node", () => {
  const paragraph = new ParagraphNode();
  for (const value of "abc") paragraph.append(TextNode.new({ value }));
  const visitor = Visitor.new().compose(VisitorKind.TextNode, (text) => void text.removeSelf());
  visitor.visit(paragraph);
  // An empty paragraph shows that the walk reached all three texts, although each was removed
  // during its own visit. The count shows that the handler stays registered afterwards.
  expect([paragraph.hasContent, visitor.visitorsCount]).toEqual([false, 1]);
});
