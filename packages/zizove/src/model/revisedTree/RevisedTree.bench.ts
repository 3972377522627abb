/*
 * Measures switching a large document to the final text and walking through everything that is
 * then displayed. The document is built once in the preparation step, and the run leaves it in the
 * mode in which it started.
 */
import type { Benchmark } from "../../../../../scripts/build/benchmark.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { showRevisedTree } from "./showRevisedTree.ts";

/** 300 pages in which every fifth run and every fifth paragraph mark is deleted. */
function build(): DocumentNode {
  const document = new DocumentNode();
  const section = new SectionNode();
  document.append(section);
  for (let i = 0; i < 10_000; i++) {
    const paragraph = new ParagraphNode();
    section.append(paragraph);
    // `k % 5` is 0 for 0 and 5, so two of the ten runs are deleted.
    for (let k = 0; k < 10; k++) paragraph.append(TextNode.new({ value: "word", del: k % 5 ? undefined : {} }));
    if (i % 5 === 0) paragraph.glyphNode.update({ del: {} });
  }
  showRevisedTree(document);
  return document;
}

function countDisplayed(node: ModelTreeNode): number {
  let count = 1;
  for (let child = node.effectiveFirstChild; child; child = child.effectiveNextSibling) count += countDisplayed(child);
  return count;
}

export default [
  {
    name: "model: show 300 pages as if all tracked changes were accepted",
    limit: 500,
    prepare: build,
    run: (document: DocumentNode) => {
      document.revisions.mode = "final";
      // 8 of 10 runs remain in 10,000 paragraphs, which makes 80,000. The 2,000 deleted marks join
      // paragraphs, leaving 8,000 paragraphs with a mark each. The other 4 nodes include the
      // document and the section.
      if (countDisplayed(document) !== 96_004) throw new Error("Another number of nodes is displayed");
      // Without this, a repeated run would start in the final mode and have nothing to switch.
      document.revisions.mode = "all_markup";
    },
  },
] satisfies Benchmark<DocumentNode>[];
