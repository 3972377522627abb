/*
 * Builds documents from words with signs for tracked changes and compares the text displayed in
 * each revision mode. The stored nodes stay where they are; only the `effective` members show
 * joined paragraphs and hidden content. `show` has to come after the content is built, and `lines`
 * then reads the result, also after later edits.
 */
import { afterEach, expect, test } from "vitest";
import { displayedTree, setDisplayedTree } from "../../common/displayedTree.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { showRevisedTree } from "./showRevisedTree.ts";

/** Marks a node as inserted for "+", or as deleted for "-". */
function marked<T extends ModelTreeNode>(node: T, sign = ""): T {
  if (sign === "+") node.update({ ins: {} });
  if (sign === "-") node.update({ del: {} });
  return node;
}

/**
 * Creates a paragraph with a text node for each word. "+" and "-" before a word mark it as inserted or deleted, and the
 * last argument marks the paragraph mark.
 */
function paragraph(...words: string[]): ParagraphNode {
  const node = new ParagraphNode();
  // `pop` also takes the sign of the paragraph mark off the list, so the loop below sees only
  // words. The last argument is therefore required, even if it is empty.
  marked(node.glyphNode, words.pop());
  // For a word without a sign, `word[0]` is its first letter, which `marked` ignores.
  for (const word of words) node.append(marked(TextNode.new({ value: word.replace(/^[+-]/, "") }), word[0]));
  return node;
}

function show(...sections: ParagraphNode[][]) {
  const document = new DocumentNode();
  for (const paragraphs of sections) {
    const section = new SectionNode();
    for (const node of paragraphs) section.append(node);
    document.append(section);
  }
  showRevisedTree(document);
  return document;
}

/** Returns the displayed text of each paragraph. Checks that forward and backward traversal give the same result. */
function lines(document: DocumentNode): string[] {
  const seen: string[] = [];
  for (let section = document.effectiveFirstChild; section; section = next(section)) {
    for (let node = section.effectiveFirstChild; node; node = next(node)) {
      const texts: string[] = [];
      // Children are read backwards while sections and paragraphs are read forwards, so wrong
      // links in either direction change the result.
      for (let child = node.effectiveLastChild; child; child = child.effectivePrevSibling) {
        if (child.effectiveParent !== node) throw new Error("The displayed parent is another one");
        if (!child.isSentinel) texts.unshift((child as TextNode).value);
      }
      // The paragraph mark is a displayed child too, but has no text, hence the 1.
      expect(node.effectiveChildrenCount).toBe(texts.length + 1);
      seen.push(texts.join("|"));
    }
  }
  return seen;
}

function next(node: ModelTreeNode): ModelTreeNode | undefined {
  const { effectiveNextSibling } = node;
  // The node that ends a list of siblings is a sentinel and not content, so the traversal stops
  // there.
  return effectiveNextSibling?.isSentinel ? undefined : effectiveNextSibling;
}

// The displayed tree is shared by the whole module, so one left over from a test would affect the
// next.
afterEach(() => setDisplayedTree(undefined));

test("paragraphs that are joined by a deleted paragraph mark are displayed as one, but separately with all markup", () => {
  const [first, second, third] = [paragraph("-a", "-"), paragraph("b", ""), paragraph("+c", "")];
  const document = show([first, second, third]);
  expect(lines(document)).toEqual(["a", "b", "c"]);
  // With all markup the stored tree is displayed as it is, so no separate one exists.
  expect(displayedTree()).toBeUndefined();

  document.revisions.mode = "final";
  expect(lines(document)).toEqual(["b", "c"]);
  // The joined paragraph ends with the mark of the last paragraph in it, because its own mark is
  // deleted.
  expect(first.effectiveTail).toBe(second.glyphNode);
  expect([second.effectiveParent, [...second.effectiveChildren]]).toEqual([undefined, []]);
  // The first paragraph has no displayed content, so the properties of the second one apply.
  expect(displayedTree()!.paragraphStyleSourceOf(first)).toBe(second);

  document.revisions.mode = "original";
  // The inserted "c" is hidden, but its paragraph mark isn't inserted, so an empty paragraph
  // remains.
  expect(lines(document)).toEqual(["a", "b", ""]);
  document.revisions.mode = "all_markup";
  expect(lines(document)).toEqual(["a", "b", "c"]);
});

test("the displayed tree is updated after changes of the stored tree", () => {
  const [first, second, third] = [paragraph("a", "-"), paragraph("b", "-"), paragraph("c", "")];
  const document = show([first, second, third]);
  document.revisions.mode = "final";
  // Two deleted marks in a row join all three paragraphs into the first.
  expect(lines(document)).toEqual(["a|b|c"]);
  second.append(TextNode.new({ value: "d" }));
  expect(lines(document)).toEqual(["a|b|d|c"]);
  second.glyphNode.del = undefined;
  // Restoring the second mark splits the text after "d", and the first paragraph still includes
  // the second.
  expect(lines(document)).toEqual(["a|b|d", "c"]);
  third.firstChild!.update({ del: {} });
  expect(lines(document)).toEqual(["a|b|d", ""]);
  second.removeSelf();
  // Without the second paragraph, the deleted mark of the first joins it with the third, whose
  // only word is deleted.
  expect(lines(document)).toEqual(["a"]);
  first.glyphNode.del = undefined;
  third.removeSelf();
  // The last deletions are gone, so the tree is dropped even though the mode is still "final".
  expect([displayedTree(), document.revisions.deletionsCount]).toEqual([undefined, 0]);
});

test("a section with a deleted section break is joined with the next one", () => {
  // `flat` puts "a" and "b" into one section, and "c" gets a section of its own.
  const document = show([[paragraph("a", "")], [paragraph("b", "")]].flat(), [paragraph("c", "")]);
  const [section, following] = document.sections;
  section!.tail!.update({ del: {} });
  document.revisions.mode = "final";
  expect(lines(document)).toEqual(["a", "b", "c"]);
  // The first section takes over the paragraph of the following one, which is then no longer
  // displayed and has no displayed parent.
  expect([section!.effectiveChildrenCount, following!.effectiveParent]).toEqual([3, undefined]);
});
