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

/** Two sections: "ab cd" and "ef", each pair of letters a paragraph of two texts. */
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
const texts = new Map<string, ModelTreeNode>();
Visitor.new()
  .compose(VisitorKind.TextNode, (text) => void texts.set(text.value, text))
  .visit(document);
const at = (value: string) => texts.get(value)!;
const range = (from: string, to: string) => new NodeRange(at(from), at(to));

const letterOf = (node: ModelTreeNode) => {
  if (TextIdentity.is(node)) return node.value;
  if (ParagraphIdentity.is(node)) return "P";
  return { DocumentNode: "D", SectionNode: "S", ParagraphGlyphNode: "¶" }[node._typeName] ?? "";
};
/** The nodes that a visitor meets; a point where it leaves a node that it had to come back from. */
function path(target: VisitTarget, options?: VisitOptions): string {
  let met = "";
  Visitor.new()
    .compose(VisitorKind.all, (node) => {
      met += letterOf(node);
      return () => {
        if (!node.isLeaf) met += ".";
      };
    })
    .visit(target, options);
  return met;
}

describe("a visitor meets", () => {
  it.each<[string, VisitTarget, VisitOptions | undefined, string]>([
    ["everything", document, undefined, "DSPab¶.Pcd¶..SPef¶..."],
    ["everything from behind", document, { direction: "rtl" }, "DSP¶fe..SP¶dc.P¶ba..."],
    ["a range with all above it", range("b", "c"), undefined, "DSPb¶.Pc..."],
    ["only the range", range("b", "c"), { from: "commonParent" }, "SPb¶.Pc.."],
    ["a range from behind", range("b", "e"), { direction: "rtl" }, "DSPe..SP¶dc.P¶b..."],
    ["one node", at("d"), { from: "commonParent" }, "d"],
    ["one node with all above it", at("d"), undefined, "DSPd..."],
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

it("lets handlers skip, end and add", () => {
  const met: string[] = [];
  const note = (prefix: string) => (node: ModelTreeNode) => void met.push(prefix + letterOf(node));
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
  met.length = 0;
  visitor.clear().compose(VisitorKind.all, note("")).visitUp(at("c"));
  expect(met.join("")).toBe("cPSD");
});

it("ends an attached handler with the node that it was attached at", () => {
  let met = "";
  Visitor.new()
    .compose(VisitorKind.SectionNode, (section, { attach }) => {
      if (!section.isLast) attach(VisitorKind.TextNode, (text) => void (met += text.value));
    })
    .visit(document);
  expect(met).toBe("abcd");
});

it("goes on when a handler takes the node away", () => {
  const paragraph = new ParagraphNode();
  for (const value of "abc") paragraph.append(TextNode.new({ value }));
  const visitor = Visitor.new().compose(VisitorKind.TextNode, (text) => void text.removeSelf());
  visitor.visit(paragraph);
  expect([paragraph.hasContent, visitor.visitorsCount]).toEqual([false, 1]);
});
