/*
 * Checks which edits change the digests of a model tree, and how a tree is printed. The tests
 * build small documents with `bold` and `documentOf`, then compare digests taken before and after
 * an edit. They rely on the hasher being ready, which the `beforeAll` hook ensures.
 */
import { beforeAll, expect, test, vi } from "vitest";
import { modelHasher } from "../../common/ModelHasher.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { InsRevisionNode } from "../revisions/revisionNodes.ts";
import { SectionHeaderNode } from "../sections/SectionHeaderNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { DocumentNode } from "./DocumentNode.ts";

beforeAll(() => modelHasher.waitInitialized());

const bold = (value: string) => TextNode.new({ value, styles: { ownStyles: { rPr: { b: true } } } });

/**
 * Returns the paragraph along with the document, so that a test can move texts inside it and watch
 * the effect on the whole document.
 */
function documentOf(...texts: TextNode[]) {
  const paragraph = new ParagraphNode();
  for (const text of texts) paragraph.append(text);
  return { paragraph, document: new DocumentNode().append(new SectionNode().append(paragraph)) as DocumentNode };
}

test("a digest of data changes with any node in it, and is the same for equal data", () => {
  const text = bold("a");
  const { document } = documentOf(text);
  // A function, so that each call takes fresh digests: index 0 ignores revisions, index 1 includes
  // them.
  const digests = () => [document.snapHash(), document.snapHashWithRevisions()];
  const [plain, withRevisions] = digests();
  document.update({ fromLater: 1 });
  expect(digests()).toEqual([plain, withRevisions]);

  // Only the second digest may react to a revision.
  text.ins = new InsRevisionNode();
  expect(digests()[0]).toBe(plain);
  expect(digests()[1]).not.toBe(withRevisions);

  text.value = "b";
  expect(digests()[0]).not.toBe(plain);
  // Going from "a" to "b" and back restores the first digest, so it depends on the current data
  // and not on the edits made. The revision is still set here.
  text.setProp("value", "a");
  expect(digests()[0]).toBe(plain);
  expect(text.snap({ withHash: true })!._hash).toBe(text.snapHash());
});

// Unlike `snapHash`, `hash` leaves out the text itself: bold "a" equals bold "b", but differs from
// "a" without formatting.
test("text nodes with the same formatting have the same hash", () => {
  expect(bold("a").hash).toBe(bold("b").hash);
  expect(bold("a").hash).not.toBe(TextNode.new({ value: "a" }).hash);
});

test("a positional digest changes only if nodes are added or moved, also in headers", () => {
  const [a, b] = [bold("a"), bold("b")];
  const { document, paragraph } = documentOf(a, b);
  const before = document.localRootsPositionalHash();
  a.styles.update({ ownStyles: { rPr: { b: false } } });
  expect(document.localRootsPositionalHash()).toBe(before);
  // Appending a node that is already a child moves it: a, b becomes b, a. The `prepend` below
  // restores the order and with it the digest.
  paragraph.append(a);
  expect(document.localRootsPositionalHash()).not.toBe(before);
  paragraph.prepend(a);
  expect(document.localRootsPositionalHash()).toBe(before);
  document.localRoots.add(new SectionHeaderNode());
  expect(document.localRootsPositionalHash()).not.toBe(before);
});

test("a tree is printed with one line per node", () => {
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  const { paragraph } = documentOf(bold("a"));
  paragraph.print({ withIndices: true });
  // Removes colour codes and `qix:` runs, and the next step cuts the index values, so that only
  // the tree's shape and labels are compared.
  const [printed] = log.mock.calls[0]!.map((text: string) => text.replace(/\x1b\[\d+m|qix:[\w/]+/g, ""));
  expect(printed.replace(/index \S+/g, "index")).toBe(
    "\nParagraphNode () index\n├── H () index\n├── TextNode () [a] index\n└── ParagraphGlyphNode () index\n",
  );
});
