/*
 * Checks what paragraphs derive from their formatting, siblings and children: tab stops, shared
 * frames, bookmarks, and the headings and styles that a document lists. Most cases build a small
 * tree and then read getters. Some change the tree or a style afterwards and read again, which
 * would fail if an earlier result were kept.
 */
import { describe, expect, it, test } from "vitest";
import { DocumentNode } from "../document/DocumentNode.ts";
import { BookmarkNode } from "../inline/BookmarkNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { ParagraphNode } from "./ParagraphNode.ts";

const paragraph = (pPr = {}) => ParagraphNode.new({ styles: { ownStyles: { pPr } } });
const stop = (pos: number, val = "start") => ({ val, pos });

describe("default tab stops", () => {
  it.each([
    [0, 48, -0],
    [47.9, 48, 0],
    [48, 96, 0],
    [49, 96, 48],
    [100, 144, 96],
  ])("around position %d are at %d and %d", (x, next, previous) => {
    const node = new ParagraphNode();
    // From 48 the next stop is 96, not 48 itself: 48 + 48 less a remainder of 0.000001, rounded to
    // hundredths.
    expect(node.getNextTabStop(x).pos).toBe(next);
    // `toBe` would tell 0 from -0, which makes no difference for a position.
    expect(node.getPrevTabStop(x).pos).toBeCloseTo(previous);
  });

  it("are replaced by tab stops of the paragraph and its styles, except for cleared ones", () => {
    const style = {
      _typeName: "ParagraphStyleClass",
      styleId: "T",
      ownStyles: { pPr: { tabs: [stop(96), stop(48)] } },
    };
    // The "clear" entry removes the inherited stop at 48, while the one at 96 is still inherited.
    const node = paragraph({ styleId: "T", tabs: [stop(48, "clear"), stop(10)] });
    const document = new DocumentNode().append(new SectionNode().append(node)) as DocumentNode;
    document.styles.update({ collection: { T: style } });
    expect(node.sortedTabStops).toEqual([stop(10), stop(96)]);
    // No custom stop lies after 96, so the last lookup falls back to the default grid.
    expect([node.getNextTabStop(5), node.getPrevTabStop(96), node.getNextTabStop(96)].map(({ pos }) => pos)).toEqual([
      10, 10, 144,
    ]);
    // Clearing affects custom stops only, so the default one at 48 is still found.
    expect(node.getNextTabStop(5, true).pos).toBe(48);
  });
});

test("adjacent paragraphs with the same frame settings share a frame", () => {
  const framePr = { x: 10, w: 200, hSpace: 1 };
  const nodes = [
    paragraph({ framePr }),
    paragraph({ framePr: { ...framePr, hSpace: 2 } }),
    paragraph({ framePr: { x: 10 } }),
  ];
  const section = new SectionNode();
  for (const node of nodes) section.append(node);
  // `hSpace` isn't compared, so the first two match. The third lacks `w` and stands alone.
  expect([nodes[0]!.nextFrameParagraph, nodes[1]!.nextFrameParagraph, nodes[2]!.prevFrameParagraph]).toEqual([
    nodes[1],
    undefined,
    undefined,
  ]);
});

test("a paragraph finds its bookmarks for tables of contents and links", () => {
  const node = new ParagraphNode();
  expect([node.hasContent, node.isTocHeading]).toEqual([false, false]);
  const [named, toc, link, late] = ["Intro", "_Toc12", "_Int1", "_Int2"].map((name) => BookmarkNode.new({ name }));
  for (const child of [named!, toc!, TextNode.new({ value: "a" }), late!]) node.append(child);
  // "_Int2" comes after the text, where the search for link bookmarks has already stopped.
  expect([node.tocBookmarkNode, node.internalLinkBookmarkNode]).toEqual([toc, undefined]);
  node.prepend(link!);
  expect([node.internalLinkBookmarkNode, node.hasContent]).toEqual([link, true]);
});

test("a document lists its headings and used styles", () => {
  const document = new DocumentNode();
  const [heading, plain, outlined] = [paragraph({ styleId: "Heading1" }), paragraph(), paragraph({ outlineLvl: 2 })];
  document.append(new SectionNode().append(heading!).append(plain!).append(outlined!));
  expect(document.paragraphs.headings).toEqual([heading, outlined]);
  expect([...document.paragraphs.usedStyles]).toEqual(["Heading1", "Normal"]);
  // Without its own style the paragraph falls back to the default one and has no outline level
  // left.
  heading!.styles.ownStyles.pPr!.styleId = undefined;
  expect(document.paragraphs.headings).toEqual([outlined]);
  expect([...document.paragraphs.usedStyles]).toEqual(["Normal"]);
});
