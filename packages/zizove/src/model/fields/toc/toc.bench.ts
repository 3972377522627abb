/*
 * Measures how long it takes to evaluate a table of contents in a long document where few
 * paragraphs are headings. `prepare` builds the document and `evaluate` requests the result from
 * it.
 */
import { assert } from "@zorvy/utils";
import type { Benchmark } from "../../../../../../scripts/build/benchmark.ts";
import { DocumentNode } from "../../document/DocumentNode.ts";
import { TextNode } from "../../inline/TextNode.ts";
import { ParagraphNode } from "../../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../../sections/SectionNode.ts";
import { TocNode } from "../TocNode.ts";

/** A table of contents in a document with 10,000 paragraphs, 200 of which are headings. */
function prepare(): TocNode {
  const toc = TocNode.fromInstrText('TOC \\o "1-3" \\h \\z \\u');
  const section = new SectionNode();
  new DocumentNode().append(section.append(new ParagraphNode().append(toc).append(toc.end)));
  for (let index = 0; index < 10_000; index++) {
    // Multiples of 50 become headings. Index 0 gets Heading1, 50 gets Heading3 and 100 gets
    // Heading2, all within the range "1-3".
    const styleId = index % 50 ? "Normal" : `Heading${1 + (index % 3)}`;
    const paragraph = ParagraphNode.new({ styles: { ownStyles: { pPr: { styleId } } } });
    section.append(paragraph.append(TextNode.new({ value: `Paragraph ${index}` })));
  }
  return toc;
}

function evaluate(toc: TocNode): void {
  const evaluation = toc.getFieldEvaluation({}, "apply");
  // The count ensures that a failed or incomplete evaluation isn't measured as a fast one.
  assert(evaluation.status === "success" && evaluation.result.nodes.length === 200);
}

export default [
  { name: "fields: contents of 200 headings", limit: 1000, prepare, run: evaluate },
] satisfies Benchmark<any>[];
