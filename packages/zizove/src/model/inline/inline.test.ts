/*
 * Checks the inline nodes through their public members: symbol codes, bookmark names, breaks,
 * spelling errors and paragraph marks. Most tests build single nodes. The last two need real
 * parents and siblings, because their results depend on the neighbours of a node.
 */
import { describe, expect, it, test } from "vitest";
import type { DataOf } from "../../common/DataOf.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { BookmarkNode } from "./BookmarkNode.ts";
import { BreakNode } from "./BreakNode.ts";
import { readBreak, writeBreak } from "./breakTransforms.ts";
import { SpecialCharacterNode } from "./SpecialCharacterNode.ts";
import type { SpellingError } from "./SpellingError.ts";
import { TextNode } from "./TextNode.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

const text = (value: string) => TextNode.new({ value });

// F0B7 is 61623, and the remainder after division by F000 (61440) is 183, which is B7. 0041 is
// below F000 and stays 65, the letter A. "-1" parses as a number but is rejected for being
// negative.
it.each([
  ["F0B7", "\u00B7"],
  ["0041", "A"],
  ["what", ""],
  ["-1", ""],
  [undefined, ""],
])("a symbol with the code %s is %j", (char, value) => {
  const node = SpecialCharacterNode.new({ char });
  expect([node.value, node.length]).toEqual([value, value.length]);
});

it("recognises the bookmarks of headings and hidden bookmarks by their names", () => {
  // Digits must follow `_Toc` up to the end of the name for a heading, while the underscore alone
  // is enough to hide a bookmark.
  const kinds = ["_Toc123", "_Toc", "_Toc12a", "_Int_1", "Intro"].map((name) => {
    const { isHidden, isTocHeading } = BookmarkNode.new({ name });
    return [isHidden, isTocHeading];
  });
  expect(kinds).toEqual([
    [true, true],
    [true, false],
    [true, false],
    [true, false],
    [false, false],
  ]);
});

describe("a break", () => {
  // `clear` counts only for text wrapping breaks, which is also the type when none is given.
  it.each<[DataOf<BreakNode>, string, string | undefined]>([
    [{ type: "page", clear: "all" }, "page", undefined],
    [{ type: "textWrapping", clear: "left" }, "textWrapping", "left"],
    [{ clear: "all" }, "textWrapping", "all"],
    [{}, "textWrapping", "none"],
  ])("has the right type and clearing for %j", (data, type, clear) => {
    expect(BreakNode.new(data).settings).toEqual({ type, clear });
  });

  it("is saved with its unknown attributes", () => {
    const element = { __type: "w:CT_Br" as const, __tag: "br", type: "column", "x:y": "1" };
    expect(writeBreak(readBreak(element))).toEqual(element);
    // `toEqual` ignores properties that are `undefined`, so the missing type, clearing and id
    // don't matter here.
    expect(writeBreak(readBreak({ __tag: "cr" }))).toEqual({ __type: "w:CT_Br", __tag: "br" });
  });
});

test("spelling errors are outdated after changes of adjacent text", () => {
  const [left, bookmark, right, far] = [text("wor"), new BookmarkNode(), text("ld"), text("x")];
  const paragraph = new ParagraphNode();
  for (const node of [left, bookmark, right, far]) paragraph.append(node);
  const entry = { from: { node: left, index: 0 }, to: { node: right, index: 1 }, word: "world" };
  const error: SpellingError = { entry, nodes: new Set(), invalidated: false, ignored: false };
  for (const node of [left, right]) node.addSpellingError(error);
  // The setter first takes the error off `left`, then skips the empty bookmark and reaches
  // `right`, which still holds the shared error and marks it as outdated.
  left.value = "w";
  expect([left.hasSpellingErrors, [...error.nodes], error.invalidated]).toEqual([false, [right], true]);
  right.restoreSpellingError(error);
  // No text changes here. Losing a neighbour is enough for `right` to invalidate its errors.
  far.removeSelf();
  expect(error.invalidated).toBe(true);
});

test("a paragraph mark can separate paragraphs or sections", () => {
  const paragraphs = ["a", "b", "c"].map((value) => new ParagraphNode().append(text(value)));
  const [a, b, c] = paragraphs.map((node) => node.glyphNode);
  new DocumentNode()
    .append(new SectionNode().append(paragraphs[0]!).append(paragraphs[1]!))
    .append(new SectionNode().append(paragraphs[2]!));
  // The mark of `a` has another paragraph after it in its section, `b` ends a section that another
  // one follows, and `c` ends the document, so it separates nothing.
  const roles = [a!, b!, c!].map((mark) => [mark.isParagraphSplitter(), mark.isSectionSplitter()]);
  expect(roles).toEqual([
    [true, false],
    [false, true],
    [false, false],
  ]);
  expect([TextNodeBase.is(a), TextNode.is(a), TextNodeBase.is(paragraphs[0])]).toEqual([true, false, false]);
});
